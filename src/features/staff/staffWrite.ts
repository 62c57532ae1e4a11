// The writes of the staff's lists, which all report their outcome in the same words.
import { failureText, storedBefore } from '@/api/refusal';
import { useAction } from '@/components/actions/useAction';
import type { KeptForm } from '@/components/form/useKeptForm';
import { modal, toast } from '@/platform/dialogs';

interface Aftermath<Args extends unknown[]> {
  /** The form of the dialog. If staff have typed on meanwhile, it stays open, because that text has not been sent. */
  form?: Pick<KeptForm, 'hasEdits'>;
  /** Runs with the write's arguments after a success, usually to close the dialog and reload the list. */
  done: (...args: Args) => unknown;
  /** Reloads the list after a write that got no response, and after a refusal that no retry can help. */
  recheck: () => unknown;
}

/**
 * A write of a staff page, whose toasts are made from its verb: "修改" gives "修改成功" and "修改失败，请稍后再试". A refusal
 * is shown in the service's words.
 */
export function useStaffWrite<Args extends unknown[]>(
  verb: string,
  send: (...args: Args) => Promise<unknown>,
  { form, done, recheck }: NoInfer<Aftermath<Args>>,
) {
  return useAction(
    async (...args: Args) => {
      await send(...args);
      if (form?.hasEdits) return void recheck();
      void toast(`${verb}成功`, { icon: 'success', duration: 2000 });
      void done(...args);
    },
    { failed: (failure) => failureText(failure, `${verb}失败，请稍后再试`), recheck },
  );
}

/**
 * Closes the dialog of a new record when an earlier try was stored and somebody has changed its record since. It can then
 * only be corrected in the list. Another tap in the dialog would add a second one.
 */
export const closeOverStored =
  (close: () => void) =>
  (failure: unknown): never => {
    if (storedBefore(failure) !== undefined) close();
    throw failure;
  };

/** The deletion of a student's record from the dialog with its form. `run` asks for a confirmation first. */
export function useStaffRemoval(
  send: () => Promise<unknown>,
  form: Pick<KeptForm, 'discard'>,
  closeAndReload: () => unknown,
) {
  const { run, busy } = useStaffWrite(
    '删除',
    async () => {
      await send();
      form.discard();
    },
    { done: closeAndReload, recheck: closeAndReload },
  );
  async function confirmAndRun(): Promise<void> {
    if (await modal({ title: '提示', content: '确认删除该用户吗！' })) await run();
  }
  return { run: confirmAndRun, busy };
}
