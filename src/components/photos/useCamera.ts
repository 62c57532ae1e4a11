// A page's camera. It runs while the page is in front, and stops when it is covered or closed. The flash setting is
// kept.
import { openCamera, type Camera } from '@/platform/capture/camera';
import { toast } from '@/platform/dialogs';
import { onHide, onShow, onUnload } from '@/shell';
import { computed, ref, shallowRef, type Ref } from 'vue';

type State = { phase: 'off' | 'opening' | 'failed' } | { phase: 'on'; camera: Camera };

/** `video` is the element in which the page plays `stream`. Photos are taken from it. */
export function useCamera(video: Readonly<Ref<HTMLVideoElement | null>>) {
  const state = shallowRef<State>({ phase: 'off' });
  const camera = computed(() => (state.value.phase === 'on' ? state.value.camera : undefined));
  const flashStatus = ref(false);
  let isShooting = false;

  function close(): void {
    camera.value?.close();
    state.value = { phase: 'off' };
  }

  async function open(): Promise<void> {
    close();
    const opening: State = { phase: 'opening' };
    state.value = opening;
    const opened = await openCamera().catch((failure: unknown) =>
      console.info('The camera did not open.', failure),
    );
    // The student may have left while the browser asked for the permission.
    if (state.value !== opening) return opened?.close();
    state.value = opened ? { phase: 'on', camera: opened } : { phase: 'failed' };
    if (flashStatus.value) await opened?.light(true).catch(() => (flashStatus.value = false));
  }

  /** Resolves with the photo's path, or with undefined if it failed or the student has left meanwhile. */
  async function takePhoto(): Promise<string | undefined> {
    const used = camera.value;
    if (!used || !video.value || isShooting) return undefined;
    isShooting = true;
    const path = await used.shoot(video.value).catch(() => undefined);
    isShooting = false;
    if (camera.value !== used) return undefined;
    void toast(path ? '~ 拍照成功 ~' : '拍照失败，请稍后再试', { duration: path ? 800 : 1500 });
    return path;
  }

  async function switchFlash(): Promise<void> {
    const on = !flashStatus.value;
    try {
      await camera.value?.light(on);
      flashStatus.value = on;
      void toast(on ? '闪光灯已打开' : '闪光灯已关闭');
    } catch {
      void toast('这个相机没有可用的闪光灯');
    }
  }

  onShow(open);
  onHide(close);
  onUnload(close);

  return {
    phase: computed(() => state.value.phase),
    /** The stream to play in a <video> while the camera is on. */
    stream: computed(() => camera.value?.stream),
    flashStatus,
    reopen: open,
    takePhoto,
    switchFlash,
  };
}
