// Runs what a tap asks of the service: one request at a time, with a `busy` state and one place for its failure.
//
//   const { run: save, busy } = useAction(
//     async (note: Note) => {
//       await addNote(note);
//       void toast('保存成功');
//     },
//     { failed: '保存失败，请稍后再试', loading: '保存中' },
//   );
//
// Validate the input before calling `run`, and do not await a toast inside the action: it would stay busy meanwhile.
import { computed, shallowReactive } from 'vue';
import { collisionText, isFinalRefusal, mayHaveArrived } from '@/api/refusal';
import { showLoading, toast, type ToastOptions } from '@/platform/dialogs';
import { tellFailure } from './checkLogin';

export const unconfirmedText = '网络异常，操作结果未确认，请稍后查看';

export interface ActionOptions<Args extends unknown[] = []> {
  /** The toast for a request that was refused or never sent. After an ended login the sign-in is offered instead. */
  failed: string | ((failure: unknown) => string);
  /** The icon of that toast. */
  icon?: ToastOptions['icon'];
  /** The title of a loading indicator that masks the page while the action runs, until the student leaves. */
  loading?: string;
  /** The toast for a write that got no response, in place of `unconfirmedText`. */
  unconfirmed?: string;
  /**
   * Reloads what the action concerns, after a write that got no response and after a refusal that no retry can help: the
   * record is gone, or was changed by somebody else. The action stays busy meanwhile.
   */
  recheck?: () => unknown;
  /** The action changes nothing on the server, so a missing response is an ordinary failure. */
  readOnly?: boolean;
  /** For an action on the rows of a list: runs with different keys may overlap. */
  key?: (...args: Args) => PropertyKey;
}

/** `tellFailure` for a write outside `useAction`: one that may have arrived is reported as unconfirmed. */
export function tellWriteFailure(failure: unknown, words: string): void {
  tellFailure(failure, mayHaveArrived(failure) ? unconfirmedText : words);
}

/** For a student who leaves while her write is still running. */
export const tellUnconfirmed = (): void => void toast('操作结果未确认，请稍后查看');

export function useAction<Args extends unknown[], Result>(
  send: (...args: Args) => Promise<Result>,
  {
    failed,
    icon,
    loading,
    unconfirmed = unconfirmedText,
    recheck,
    readOnly = false,
    key,
  }: NoInfer<ActionOptions<Args>>,
) {
  /** The functions that hide the loading indicators of the present runs. */
  const running = shallowReactive(new Map<PropertyKey | undefined, () => void>());

  function showWaiting(name: PropertyKey | undefined): void {
    running.get(name)?.();
    function onLeft(from: 'user' | 'code'): void {
      if (from === 'user' && !readOnly) tellUnconfirmed();
    }
    running.set(name, loading ? showLoading(loading, { mask: true, onLeft }) : () => undefined);
  }

  /** Resolves with the result of `send`, or with undefined when it failed or the action was still busy. */
  async function run(...args: Args): Promise<Result | undefined> {
    const name = key?.(...args);
    const isBusy = running.has(name);
    // A tap during a run that shows nothing, because the app has begun it or the student has left meanwhile, shows it.
    showWaiting(name);
    if (isBusy) return undefined;
    try {
      return await send(...args);
    } catch (failure) {
      await report(failure);
      return undefined;
    } finally {
      running.get(name)?.();
      running.delete(name);
    }
  }

  async function report(failure: unknown): Promise<void> {
    const isUnconfirmed = !readOnly && mayHaveArrived(failure);
    if (isUnconfirmed) tellFailure(failure, unconfirmed);
    else
      tellFailure(
        failure,
        collisionText(failure) ?? (typeof failed === 'string' ? failed : failed(failure)),
        icon,
      );
    if (isUnconfirmed || isFinalRefusal(failure)) await recheck?.();
  }

  return { run, busy: computed(() => running.size > 0) };
}
