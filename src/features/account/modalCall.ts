// Runs a request behind a loading indicator. A response after the student has left comes to nothing.
import { mayHaveArrived } from '@/api/refusal';
import { showLoading, toast } from '@/platform/dialogs';
import { ref } from 'vue';

export const tell = (text: string): Promise<void> => toast(text, { duration: 2000 });

/** Every one of these requests may be repeated as it is. */
const unconfirmed = '网络异常，结果未确认，请再试一次';

export type Ask = <Reply>(
  title: string,
  call: () => Promise<Reply>,
  failure: string,
) => Promise<Reply | undefined>;

export function useModalCall() {
  const isWaiting = ref(false);

  /** Resolves with undefined if the request failed, which a toast reports, or if the student has left. */
  const ask: Ask = async (title, call, failure) => {
    if (isWaiting.value) return undefined;
    isWaiting.value = true;
    let hide = () => {};
    const left = new Promise<undefined>((resolve) => {
      hide = showLoading(title, { mask: true, onLeft: () => resolve(undefined) });
    });
    try {
      return await Promise.race([call(), left]);
    } catch (error) {
      console.info(`${title}: no reply came.`, error);
      void tell(mayHaveArrived(error) ? unconfirmed : failure);
      return undefined;
    } finally {
      isWaiting.value = false;
      hide();
    }
  };

  return { ask, isWaiting };
}
