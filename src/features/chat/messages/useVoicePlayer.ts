// The one audio player of a chat page. It stops when the page is covered or left.
import { toast } from '@/platform/dialogs';
import { playAudio } from '@/platform/media/audio';
import { onHide, onUnload } from '@/shell';
import { ref } from 'vue';

export function useVoicePlayer() {
  /** The address of the recording that is playing. */
  const playing = ref<string>();
  let stopAudio: (() => void) | undefined;

  function stop(): void {
    stopAudio?.();
    playing.value = stopAudio = undefined;
  }

  /** Plays this recording in place of any other, or stops it when it is the one that is playing. */
  function toggle(url: string): void {
    const wasPlaying = playing.value === url;
    stop();
    if (wasPlaying) return;
    playing.value = url;
    stopAudio = playAudio(url, (outcome) => {
      stop();
      if (outcome === 'failed') void toast('语音播放失败，请重试');
    });
  }

  onHide(stop);
  onUnload(stop);

  return { playing, toggle, stop };
}
