// The button "上传作业": checks the form, sends it, and tells the teacher.
import { failureText, isRefusedForGood, Refusal, storedBefore } from '@/api/refusal';
import { readUser } from '@/api/user';
import { useAction } from '@/components/actions/useAction';
import { isUploadPending } from '@/components/photos/photos';
import { creditFor, NO_CREDIT, type CreditName } from '@/features/essays/credits';
import { jobTime } from '@/features/essays/job';
import { notifyHandedIn } from '@/features/essays/notices';
import { modal, toast, withdrawToast } from '@/platform/dialogs';
import { storage } from '@/platform/storage';
import { jobFrom, missingInput, noCreditText, type Objection } from './essayForm';
import { addJob } from './studentApi';
import type { EssayDraft } from './useEssayDraft';

/** The code of the refusal for a student without a credit. Only the service knows that: staff can give her one at any time. */
const UNPAID = 402;

/** What a student can do for an essay that is already stored, without paying for it again. */
const corrections = {
  fine: '如需更正，请在“查看作业”中修改提交，不扣次数。',
  simple: '老师接单前，可在“查看作业”中撤销，次数会退回。',
};

const unconfirmed = '上传结果未确认，请再点一次“上传作业”，不会重复扣次数';

const explain = (title: string, content: string) =>
  modal({ title, content, showCancel: false, confirmText: '我知道了' });

/** `changed` is called when the credits may have changed, with the one that was spent if that is known. */
export function useHandIn(
  { form, clear }: EssayDraft,
  changed: (spent?: CreditName) => unknown,
): () => Promise<void> {
  const { fields } = form;

  function unfinishedPhotos(): Objection | undefined {
    if (fields.photos.some(isUploadPending)) return { content: '图片上传中，请稍候' };
    return fields.photos.some(({ url }) => !url) ? { content: '有图片上传失败，请重试或删除' } : undefined;
  }

  async function sendForm(): Promise<void> {
    const { nickName, userOpenid } = readUser();
    const now = Date.now();
    await form.add(async ({ sessionId, corrects, ...essay }) => {
      const id = await addJob(essay.mode, {
        nickName,
        userOpenid,
        ...jobFrom(essay),
        createTime: jobTime(now),
        upTimestamp: now,
        ...(essay.mode === 'fine' && { stuCid: storage.get('clientid') ?? '' }),
        sessionId,
        corrects,
      });
      if (id === NO_CREDIT) throw new Refusal(noCreditText(essay), { code: UNPAID });
    }, '另外新增会再扣一次批改次数。');
  }

  async function handIn(): Promise<void> {
    const { mode, apprType, tchOpenid } = fields;
    // The first try may have spent the credit, and the counts may show that already.
    const spent = form.isMaybeStored ? undefined : creditFor(mode, apprType);
    await sendForm();
    void toast('上传成功', { icon: 'success' });
    changed(spent);
    clear();
    if (mode === 'fine')
      void notifyHandedIn({ nickName: readUser().nickName, apprType, tchOpenid }, '上传了新的');
  }

  /** The first try has stored an essay that this form may no longer change, so the form can only become another job. */
  function storedText(failure: unknown): string {
    const because = failureText(failure, '这篇作文已上传成功');
    const costs = '在这里再次上传会作为新的作业，并扣除一次批改次数。';
    return `${because}。${corrections[fields.mode]}${costs}`;
  }

  function explainRefusal(failure: unknown): void {
    const isUnpaid = failure instanceof Refusal && failure.code === UNPAID;
    // While the attempt goes on, the next tap can still correct the stored essay.
    const isOver = isRefusedForGood(failure) && !form.isMaybeStored;
    if (!isUnpaid && !isOver) throw failure;
    changed();
    // The next tap can cost a credit, so a dialog keeps it back until the student has read this.
    withdrawToast(unconfirmed);
    void explain(
      '提示',
      storedBefore(failure) === undefined ? failureText(failure, '') : storedText(failure),
    );
  }

  const { run } = useAction(() => handIn().catch(explainRefusal), {
    loading: '上传作业中',
    failed: (failure) => failureText(failure, '上传失败，请重新上传！'),
    unconfirmed,
    recheck: () => changed(),
  });

  form.repeatWith(run);

  return async () => {
    const found = missingInput(fields) ?? unfinishedPhotos();
    if (!found) await run();
    else if (found.title) await explain(found.title, found.content);
    else void toast(found.content);
  };
}
