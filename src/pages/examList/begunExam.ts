// A mock exam that the student has begun on this phone and not handed in: its clock goes on, wherever the student is.
import { record } from '@/api/read';
import { readUser } from '@/api/user';
import { storage } from '@/platform/storage';
import { examDraftKey, type ExamPaper } from '@/questions/examPaper';
import { onHide, onShow } from '@/shell';
import { computed, onBeforeUnmount, ref, shallowRef, type ComputedRef } from 'vue';
import { examTime, isDraftOf } from './examDraft';

/** What there is to say of it; empty without one. */
export function begunExam(draft: unknown, owner: string, paper: Pick<ExamPaper, 'id'>, now: number): string {
  if (!isDraftOf(draft, owner, paper)) return '';
  if (draft.pendingSubmission) return '交卷尚未确认，请进入重试';
  const { remaining, text } = examTime(Number(draft.startedAt), Number(draft.deadline), now);
  return remaining > 0 ? `考试进行中，还剩 ${text}` : '考试时间已到，请进入交卷';
}

const storedDraft = ({ id }: Pick<ExamPaper, 'id'>) => storage.get(examDraftKey(readUser().userOpenid, id));

/** Whether the exam was handed in and no answer came: the service may have it, and only another try tells. */
export const isUnconfirmed = (paper: Pick<ExamPaper, 'id'>): boolean =>
  Boolean(record(storedDraft(paper)).pendingSubmission);

export function useBegunExam(paper: () => Pick<ExamPaper, 'id'>): ComputedRef<string> {
  const draft = shallowRef<unknown>();
  const owner = ref('');
  const now = ref(Date.now());
  let ticking: ReturnType<typeof setInterval> | undefined;
  const rest = () => clearInterval(ticking);

  onShow(() => {
    rest();
    owner.value = readUser().userOpenid;
    draft.value = storedDraft(paper());
    now.value = Date.now();
    if (draft.value) ticking = setInterval(() => (now.value = Date.now()), 1000);
  });
  onHide(rest);
  onBeforeUnmount(rest);

  return computed(() => begunExam(draft.value, owner.value, paper(), now.value));
}
