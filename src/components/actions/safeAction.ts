// Guards the actions of one page against repeated taps: each runs once at a time and has a cool-down afterwards. A tap
// that needs no cool-down uses `useAction`.
//
//   const { actionPending, safeAction } = useSafeAction();
//   const order = await safeAction('grab', () => grabJob(job), { loading: '接单中...', cooldown: 400, recheck: reload });
import { ref } from 'vue';
import { toast } from '@/platform/dialogs';
import { useAction, type ActionOptions } from './useAction';

interface SafeActionOptions extends Pick<ActionOptions, 'loading' | 'unconfirmed' | 'recheck'> {
  /** The time in ms after a run during which the next run is refused; 0 turns this off. */
  cooldown?: number;
  cooldownToast?: string;
}

export function useSafeAction() {
  /** One flag for the whole page: the start of any action sets it, and the end of any action clears it. */
  const actionPending = ref(false);
  const running = new Set<string>();
  const lastEnds = new Map<string, number>();

  /** Resolves with the action's result, or with undefined if it was refused or has failed. The student is told why. */
  async function safeAction<Result>(
    key: string,
    action: () => Result | Promise<Result>,
    { cooldown = 1000, cooldownToast = '操作太频繁啦，慢一点哦~', ...options }: SafeActionOptions = {},
  ): Promise<Result | undefined> {
    if (running.has(key)) {
      console.info('[safeAction] 请求进行中，已拦截：', key);
      return undefined;
    }
    const rested = Date.now() - (lastEnds.get(key) ?? 0);
    // A negative time means that the phone's clock was set back, which must not lock the button.
    if (rested >= 0 && rested < cooldown) {
      console.info('[safeAction] 冷却期内，已拦截：', key);
      void toast(cooldownToast);
      return undefined;
    }

    async function logged(): Promise<Result> {
      try {
        return await action();
      } catch (error) {
        console.warn('[safeAction] 请求异常：', key, error);
        throw error;
      }
    }

    running.add(key);
    actionPending.value = true;
    try {
      return await useAction(logged, { ...options, failed: '网络异常，请稍后重试' }).run();
    } finally {
      running.delete(key);
      lastEnds.set(key, Date.now());
      actionPending.value = false;
    }
  }

  return { actionPending, safeAction };
}
