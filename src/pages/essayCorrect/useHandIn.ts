// The button "上传作业": checks the form, sends it, and tells the teacher.
import { failureText, Refusal, storedBefore } from '@/api/refusal';
import { readUser } from '@/api/user';
import { useAction } from '@/components/actions/useAction';
import { isUploadPending } from '@/components/photos/photos';
import { creditFor, NO_CREDIT, type CreditCounts, type CreditName } from '@/features/essays/credits';
import { jobTime } from '@/features/essays/job';
import { notifyHandedIn } from '@/features/essays/notices';
import { modal, toast } from '@/platform/dialogs';
import { storage } from '@/platform/storage';
import { jobFrom, missingCredit, missingInput, type Objection } from './essayForm';
import { addJob } from './studentApi';
import type { EssayDraft } from './useEssayDraft';

interface CreditsOfTab {
  /** Undefined while the counts are unknown. The service then decides alone. */
  counts: () => CreditCounts | undefined;
  /** Called when the counts may have changed, with the one that was spent if that is known. */
  changed: (spent?: CreditName) => unknown;
}

/** What a student can do for an essay that is already stored, without paying for it again. */
const corrections = {
  fine: '如需更正，请在“查看作业”中修改提交，不扣次数。',
  simple: '老师接单前，可在“查看作业”中撤销，次数会退回。',
};

const explain = (title: string, content: string) =>
  modal({ title, content, showCancel: false, confirmText: '我知道了' });

export function useHandIn({ form, clear }: EssayDraft, credits: CreditsOfTab): () => Promise<void> {
  const { fields } = form;

  function unfinishedPhotos(): Objection | undefined {
    if (fields.photos.some(isUploadPending)) return { content: '图片上传中，请稍候' };
    return fields.photos.some(({ url }) => !url) ? { content: '有图片上传失败，请重试或删除' } : undefined;
  }

  function objection(): Objection | undefined {
    // A hand-in without a response may have spent the last credit itself.
    const counts = form.isUnconfirmed ? undefined : credits.counts();
    return missingInput(fields) ?? unfinishedPhotos() ?? (counts && missingCredit(fields, counts));
  }

  async function sendForm(): Promise<void> {
    const { nickName, userOpenid } = readUser();
    const now = Date.now();
    await form.add(async ({ sessionId, ...essay }) => {
      const id = await addJob(essay.mode, {
        nickName,
        userOpenid,
        ...jobFrom(essay),
        createTime: jobTime(now),
        upTimestamp: now,
        ...(essay.mode === 'fine' && { stuCid: storage.get('clientid') ?? '' }),
        sessionId,
      });
      if (id === NO_CREDIT) throw new Refusal('次数不够，请先充值', { code: 409 });
    });
  }

  async function handIn(): Promise<void> {
    const { mode, apprType, tchOpenid } = fields;
    // The first try may have spent the credit, and the counts may show that already.
    const spent = form.isUnconfirmed ? undefined : creditFor(mode, apprType);
    await sendForm();
    void toast('上传成功', { icon: 'success' });
    credits.changed(spent);
    clear();
    if (mode === 'fine')
      void notifyHandedIn({ nickName: readUser().nickName, apprType, tchOpenid }, '上传了新的');
  }

  /** The first try has stored an essay that this form may no longer change, so the form can only become another job. */
  function explainStored(failure: unknown): void {
    if (storedBefore(failure) === undefined) throw failure;
    credits.changed();
    const because = failureText(failure, '这篇作文已上传成功');
    const costs = '在这里再次上传会作为新的作业，并扣除一次批改次数。';
    void explain('提示', `${because}。${corrections[fields.mode]}${costs}`);
  }

  const { run } = useAction(() => handIn().catch(explainStored), {
    loading: '上传作业中',
    failed: (failure) => failureText(failure, '上传失败，请重新上传！'),
    unconfirmed: '上传结果未确认，请再点一次“上传作业”，不会重复扣次数',
    recheck: () => credits.changed(),
  });

  form.repeatWith(run);

  return async () => {
    const found = objection();
    if (!found) await run();
    else if (found.title) await explain(found.title, found.content);
    else void toast(found.content);
  };
}
