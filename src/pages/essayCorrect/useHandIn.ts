// The button "上传作业": checks the form, sends it, and tells the teacher.
import { failureText } from '@/api/refusal';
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

export function useHandIn(draft: EssayDraft, credits: CreditsOfTab): () => Promise<void> {
  const { form, photoList, pictures, unanswered } = draft;

  const content = () => JSON.stringify(jobFrom(form.value, pictures.value));
  const isRetry = () => unanswered.value?.content === content();

  function unfinishedPhotos(): Objection | undefined {
    if (photoList.some(isUploadPending)) return { content: '图片上传中，请稍候' };
    return photoList.some(({ url }) => !url) ? { content: '有图片上传失败，请重试或删除' } : undefined;
  }

  function objection(): Objection | undefined {
    // An unanswered hand-in may have spent the last credit itself.
    const counts = isRetry() ? undefined : credits.counts();
    return (
      missingInput(form.value, photoList.length) ??
      unfinishedPhotos() ??
      (counts && missingCredit(form.value, counts))
    );
  }

  async function send(): Promise<void> {
    // A retry carries the time of the first attempt, so the service gets the same body and counts it once.
    const at = (isRetry() && unanswered.value?.at) || Date.now();
    unanswered.value = { content: content(), at };
    const { nickName, userOpenid } = readUser();
    const { mode, apprType, tchOpenid } = form.value;
    const id = await addJob(mode, {
      nickName,
      userOpenid,
      ...jobFrom(form.value, pictures.value),
      createTime: jobTime(at),
      upTimestamp: at,
      ...(mode === 'fine' && { stuCid: storage.get('clientid') ?? '' }),
    });
    unanswered.value = undefined;
    if (id === NO_CREDIT) {
      credits.changed();
      return void toast('次数不够，请先充值');
    }
    void toast('上传成功', { icon: 'success' });
    credits.changed(creditFor(mode, apprType));
    draft.clear();
    if (mode === 'fine') void notifyHandedIn({ nickName, apprType, tchOpenid }, '上传了新的');
  }

  const { run } = useAction(send, {
    loading: '上传作业中',
    failed: (failure) => failureText(failure, '上传失败，请重新上传！'),
    unconfirmed: '上传结果未确认，请再点一次“上传作业”，不会重复扣次数',
  });

  return async () => {
    const found = objection();
    if (!found) await run();
    else if (found.title) await modal({ ...found, showCancel: false, confirmText: '我知道了' });
    else void toast(found.content);
  };
}
