// What the two order pages share: the checks before a teacher takes a job, the request, and the cool-down between taps.
import { useLoaded } from '@/api/loaded';
import { currentOwner } from '@/api/user';
import { checkLogin } from '@/components/actions/checkLogin';
import { useSafeAction } from '@/components/actions/safeAction';
import { fetchTeacher } from '@/features/essays/essayApi';
import type { JobType } from '@/features/essays/job';
import { noRights, quotaOf, quotaRefusal, rightsRefusal, type OpenJobQuota } from '@/features/essays/orders';
import { toast } from '@/platform/dialogs';
import { onLoad } from '@/shell';
import { fetchQuota, type TakeOutcome } from './ordersApi';

export const listFailedText = '网络异常，请稍后重试';

const loading = '接单中...';
const tell = (words: string) => void toast(words, { duration: 2000 });

/** `silentRefresh` reloads the page's list after each take, also after one whose outcome is not known. */
export function useOrderTaking(type: JobType, silentRefresh: () => Promise<unknown>) {
  const { actionPending, safeAction } = useSafeAction();
  const rights = useLoaded(async () => (await fetchTeacher(currentOwner())) ?? noRights);
  const grapInfo = useLoaded(() => fetchQuota(currentOwner()));

  onLoad(() => Promise.all([rights.load(), grapInfo.load()]));

  /** Requests the teacher record again when it has not arrived, and says so when that fails too. */
  async function reloadRights(): Promise<void> {
    if ((await safeAction('teacher', rights.load, { cooldown: 0, loading })) === false && checkLogin())
      tell('教师信息加载失败，请检查网络后重试');
  }

  /** While the rights or the quota are unknown, there is no objection, and the service decides. */
  function objection(): string | undefined {
    const quota = grapInfo.value.value;
    return (rights.value.value && rightsRefusal(rights.value.value, type)) ?? (quota && quotaRefusal(quota));
  }

  async function canGrab(): Promise<boolean> {
    if (!rights.value.value) await reloadRights();
    if (!rights.value.value) return false;
    // The teacher may have finished a job elsewhere, and staff may have changed the rights.
    if (objection()) await Promise.all([rights.load(), grapInfo.load()]);
    const refusal = objection();
    if (refusal) tell(refusal);
    return !refusal;
  }

  function markGrabbed(quota: OpenJobQuota): OpenJobQuota {
    const count = type === 'fine' ? 'JobNum' : 'simpleJobNum';
    return quotaOf({ ...quota, [count]: quota[count] + 1 });
  }

  async function take(send: () => Promise<TakeOutcome>): Promise<void> {
    if (!(await canGrab())) return;
    const outcome = await safeAction('grab', send, {
      loading,
      cooldown: 400,
      unconfirmed: '接单结果未确认，请到“我的批改”中查看',
      recheck: () => Promise.all([silentRefresh(), grapInfo.load()]),
    });
    if (!outcome) return;
    if (outcome.isWon) {
      grapInfo.change(markGrabbed);
      void toast(outcome.words, { icon: 'success' });
    } else tell(outcome.words);
    await silentRefresh();
  }

  return { actionPending, safeAction, take };
}
