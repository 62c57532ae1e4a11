// Closes a page a moment after its work was accepted, so that the toast can be read there.
import { leave, onHide, onShow, onUnload } from '@/shell';
import { computed, ref } from 'vue';

/**
 * Only the page in front closes: a covered page waits until it shows again, and a closed one does nothing. After a
 * reload there is no page below, so the home tab opens.
 */
export function useLeaveLater(close: () => Promise<unknown> = leave) {
  const delay = ref<number>();
  let isInFront = true;
  let timer: ReturnType<typeof setTimeout> | undefined;

  function follow(inFront: boolean): void {
    isInFront = inFront;
    clearTimeout(timer);
    if (inFront && delay.value !== undefined) timer = setTimeout(() => void close(), delay.value);
  }

  onShow(() => follow(true));
  onHide(() => follow(false));
  onUnload(() => follow(false));

  return {
    isLeaving: computed(() => delay.value !== undefined),
    leaveIn: (ms: number): void => {
      delay.value = ms;
      follow(isInFront);
    },
  };
}
