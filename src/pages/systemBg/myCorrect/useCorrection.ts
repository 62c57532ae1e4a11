// The teacher's texts and score on a correction page, and the two buttons that send them.
import { refusalText } from '@/api/refusal';
import { useAction } from '@/components/actions/useAction';
import { isScore, typeNames, type EssayJob, type JobType } from '@/features/essays/job';
import { notifyFinished } from '@/features/essays/notices';
import { useKeptEdits } from '@/features/essays/useKeptEdits';
import { toast } from '@/platform/dialogs';
import { finishJob, saveJob, type Correction } from './deskApi';

export const transferredText = (type: JobType): string =>
  `该篇${typeNames[type]}作业已转给其他老师，如有疑问，请联系教务处理！`;

const scoreText = (score: number) => (score > 0 ? String(score) : '');

export function useCorrection(type: JobType, job: EssayJob, onFinished: () => void) {
  const name = `${typeNames[type]}作业`;
  const { apprContext, updatedContext, apprReview } = job;
  const { edits, markSent, markSaved } = useKeptEdits(['correction', type, job.id], {
    apprContext,
    updatedContext,
    apprReview,
    apprScore: scoreText(job.apprScore),
  });
  let savedScore = job.apprScore;

  /** Resolves with whether the service has stored the correction. */
  async function send(request: typeof saveJob): Promise<boolean> {
    const correction: Correction = { ...edits, apprScore: edits.apprScore.trim() };
    const score = correction.apprScore ? Number(correction.apprScore) : savedScore;
    const stored = { ...correction, apprScore: scoreText(score) };
    markSent(stored);
    if (!(await request(type, { ...job, apprScore: savedScore }, correction))) {
      void toast(transferredText(type), { duration: 3000 });
      return false;
    }
    savedScore = score;
    markSaved(stored);
    return true;
  }

  const failed = (what: string) => refusalText(`网络有点问题，${name}${what}失败，请稍后再试！`);

  const save = useAction(
    async () => {
      if (await send(saveJob)) void toast(`${name}保存成功`, { icon: 'success' });
    },
    { loading: '保存中...', failed: failed('保存'), unconfirmed: '保存结果未确认，请再保存一次' },
  );

  const finish = useAction(
    async () => {
      if (!(await send(finishJob))) return;
      void toast(`${name}批改成功`);
      void notifyFinished(type, job);
      onFinished();
    },
    { loading: '提交中...', failed: failed('批改'), unconfirmed: '提交结果未确认，请再点一次“批改完成”' },
  );

  /** Both buttons share one lock, because a save that overtook a finish would try to undo it. */
  async function start(action: typeof save, needsScore: boolean): Promise<void> {
    if (save.busy.value || finish.busy.value) return;
    const score = edits.apprScore.trim();
    if (!score && needsScore) void toast('请输入分数~');
    else if (score && !isScore(score)) void toast('分数应为0到100之间的数字');
    else await action.run();
  }

  return {
    edits,
    saving: save.busy,
    submitting: finish.busy,
    saveJobs: () => start(save, false),
    changeSubmit: () => start(finish, true),
  };
}
