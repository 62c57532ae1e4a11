// Runs a request behind a loading indicator that blocks taps. The back key stops waiting for the response.
import { mayHaveArrived } from '@/api/refusal';
import { showLoading, toast } from '@/platform/dialogs';
import { onBackPress, onUnload } from '@/shell';

export const tell = (text: string): Promise<void> => toast(text, { duration: 2000 });

/** Every one of these requests may be repeated as it is. */
const unconfirmed = '网络异常，结果未确认，请再试一次';

export type Ask = <Reply>(
  title: string,
  call: () => Promise<Reply>,
  failure: string,
) => Promise<Reply | undefined>;

export function useModalCall() {
  let giveUp: (() => void) | undefined;
  const isWaiting = () => giveUp !== undefined;

  onBackPress(() => {
    const waited = isWaiting();
    giveUp?.();
    return waited;
  });
  onUnload(() => giveUp?.());

  /** Resolves with undefined if the request failed, which a toast reports, or if the student stopped waiting. */
  const ask: Ask = async (title, call, failure) => {
    if (isWaiting()) return undefined;
    const hide = showLoading(title, { mask: true });
    const givenUp = new Promise<undefined>((resolve) => (giveUp = () => resolve(undefined)));
    try {
      return await Promise.race([call(), givenUp]);
    } catch (error) {
      console.info(`${title}: no reply came.`, error);
      void tell(mayHaveArrived(error) ? unconfirmed : failure);
      return undefined;
    } finally {
      giveUp = undefined;
      hide();
    }
  };

  return { ask, isWaiting };
}
