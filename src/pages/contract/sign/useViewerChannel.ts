// The signing page's end of the message channel to the contract viewer.
import type { ToViewer } from '@/features/contracts/viewerMessage';
import { onHide, onShow, onUnload } from '@/shell';
import { nextTick, ref } from 'vue';

/** How long the viewer may take to report after its web view has loaded, in ms. */
const START_WITHIN = 2000;

export function useViewerChannel(post: (message: ToViewer) => void) {
  /** "failed" means that the web view has loaded something else, such as the browser's error page. */
  const phase = ref<'loading' | 'ready' | 'failed'>('loading');
  const queue: ToViewer[] = [];
  let isInFront = true;
  let timer: ReturnType<typeof setTimeout> | undefined;

  // The viewer of a covered page has no layout and could not scroll, so its messages wait until it shows again.
  function flush(): void {
    if (phase.value === 'ready' && isInFront) queue.splice(0).forEach(post);
  }

  onShow(async () => {
    isInFront = true;
    await nextTick();
    flush();
  });
  onHide(() => (isInFront = false));
  onUnload(() => clearTimeout(timer));

  return {
    phase,
    send(message: ToViewer): void {
      queue.push(message);
      flush();
    },
    webViewLoaded(): void {
      if (phase.value === 'loading') timer = setTimeout(() => (phase.value = 'failed'), START_WITHIN);
    },
    viewerStarted(): void {
      clearTimeout(timer);
      phase.value = 'ready';
      flush();
    },
    retry(): void {
      phase.value = 'loading';
    },
  };
}
