// The teacher's texts and score on a correction page, and the two buttons that send them.
import { shape, text } from '@/api/read';
import { Refusal, refusalText } from '@/api/refusal';
import { useAction } from '@/components/actions/useAction';
import { useKeptForm } from '@/components/form/useKeptForm';
import { isScore, typeNames, type EssayJob, type JobType } from '@/features/essays/job';
import { notifyFinished } from '@/features/essays/notices';
import { toast } from '@/platform/dialogs';
import { finishJob, saveJob } from './deskApi';

export const transferredText = (type: JobType): string =>
  `该篇${typeNames[type]}作业已转给其他老师，如有疑问，请联系教务处理！`;

/** What the correction pages call the fields. */
export const labels = {
  apprContext: '作业内容',
  updatedContext: '修改后的文章',
  apprReview: '文章评价',
  apprScore: '得分',
};

export const readCorrection = shape({
  apprContext: text,
  updatedContext: text,
  apprReview: text,
  /** The service's 0 stands for a job without a score. A typed "0" is a text, and stays. */
  apprScore: (value) => (value === 0 ? '' : text(value)),
});

interface Page {
  job: () => EssayJob;
  /** Loads the job again, after a save that was refused or not confirmed. */
  reload: () => Promise<unknown>;
  finished: () => void;
}

export function useCorrection(type: JobType, { job, reload, finished }: Page) {
  const name = `${typeNames[type]}作业`;
  const form = useKeptForm(['correction', type, job().id, job().apprUpNum], readCorrection, job());

  const send = (request: typeof saveJob) =>
    form.send(async (correction) => {
      const isStored = await request(type, job(), correction);
      if (!isStored) throw new Refusal(transferredText(type), { code: 409 });
    });

  const failed = (what: string) => refusalText(`网络有点问题，${name}${what}失败，请稍后再试！`);

  const save = useAction(
    async () => {
      await send(saveJob);
      void toast(`${name}保存成功`, { icon: 'success' });
    },
    {
      loading: '保存中...',
      failed: failed('保存'),
      unconfirmed: '保存结果未确认，请再保存一次',
      recheck: reload,
    },
  );

  const finish = useAction(
    async () => {
      await send(finishJob);
      void toast(`${name}批改成功`);
      void notifyFinished(type, job());
      finished();
    },
    {
      loading: '提交中...',
      failed: failed('批改'),
      unconfirmed: '提交结果未确认，请再点一次“批改完成”',
      recheck: reload,
    },
  );

  /** Both buttons share one lock, because a save that overtook a finish would try to undo it. */
  async function start(action: typeof save, needsScore: boolean): Promise<void> {
    if (save.busy.value || finish.busy.value) return;
    const score = form.fields.apprScore.trim();
    if (!score && needsScore) void toast('请输入分数~');
    else if (score && !isScore(score)) void toast('分数应为0到100之间的数字');
    else await action.run();
  }

  return {
    form,
    saving: save.busy,
    submitting: finish.busy,
    saveJobs: () => start(save, false),
    changeSubmit: () => start(finish, true),
  };
}
