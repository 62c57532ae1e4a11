// Sends a form again by itself after a write that got no response: shortly afterwards, when the network is back, and when
// the form is opened the next time.
import { isReachable } from '@/api/reachable';
import { isSignedIn } from '@/api/user';
import { whileInFront } from '@/components/sheets/inFront';
import { onNetworkBack } from '@/platform/device';
import { storage, takeTurn } from '@/platform/storage';
import { watch, type Ref } from 'vue';

/** In ms. The second pause is ten times as long, and so on. */
const firstPause = 1000;

/**
 * Calls `send` until the outcome is known or the fields are changed, which ends `isUnanswered`. It waits until the page is
 * in front, the student is signed in, no other window is sending the form and the service can be reached.
 */
export function repeatUnanswered(
  keyOf: () => string,
  isUnanswered: Readonly<Ref<boolean>>,
  isSending: () => boolean,
  send: () => void,
): void {
  let pause = firstPause;
  watch(isUnanswered, () => (pause = firstPause));

  function keepTrying(): () => void {
    let timer: ReturnType<typeof setTimeout> | undefined;
    let isOver = false;
    function tryLater(): void {
      clearTimeout(timer);
      timer = setTimeout(() => void tryNow(), pause);
    }
    async function tryNow(): Promise<void> {
      pause *= 10;
      await takeTurn(keyOf(), () => undefined);
      const canArrive = await isReachable();
      // The other window may have told the outcome meanwhile.
      await storage.settled();
      if (isOver) return;
      tryLater();
      if (canArrive) send();
    }
    tryLater();
    const stopListening = onNetworkBack(() => void tryNow());
    return () => {
      isOver = true;
      clearTimeout(timer);
      stopListening();
    };
  }

  whileInFront(() => isUnanswered.value && !isSending() && isSignedIn(), keepTrying);
}
