// A mock exam that the student has begun on this phone and not handed in: its clock goes on, wherever the student is.
import { list, record } from '@/api/read';
import { currentOwner } from '@/api/user';
import { storage } from '@/platform/storage';
import { forgetImages } from '@/questions/answers/answerImages';
import { examDraftKey, readExamQuestion, type ExamPaper } from '@/questions/papers/examPaper';
import { onShow } from '@/shell';
import { computed, ref, shallowRef, type ComputedRef } from 'vue';
import { examTime, isDraftOf } from './examDraft';
import { useNow } from '@/components/time/useNow';

/** What there is to say of it; empty without one. */
export function begunExam(draft: unknown, owner: string, paper: Pick<ExamPaper, 'id'>, now: number): string {
  if (!isDraftOf(draft, owner, paper)) return '';
  if (draft.pendingSubmission) return '交卷尚未确认，请进入重试';
  const { remaining, text } = examTime(Number(draft.startedAt), Number(draft.deadline), now);
  return remaining > 0 ? `考试进行中，还剩 ${text}` : '考试时间已到，请进入交卷';
}

const keyOf = ({ id }: Pick<ExamPaper, 'id'>) => examDraftKey(currentOwner(), id);
const storedDraft = (paper: Pick<ExamPaper, 'id'>) => storage.get(keyOf(paper));

/** Whether the exam was handed in and no answer came: the service may have it, and only another try tells. */
export const isUnconfirmed = (paper: Pick<ExamPaper, 'id'>): boolean =>
  Boolean(record(storedDraft(paper)).pendingSubmission);

/** For an exam that the service has: answers and photos take up room here, unless a day task still waits for the result. */
export function forgetBegun(paper: Pick<ExamPaper, 'id'>): void {
  const { taskInfo, questions } = record(storedDraft(paper));
  if (taskInfo) return;
  forgetImages(list(questions).map(readExamQuestion));
  storage.remove(keyOf(paper));
}

export function useBegunExam(paper: () => Pick<ExamPaper, 'id'>): ComputedRef<string> {
  const draft = shallowRef<unknown>();
  const owner = ref('');
  const now = useNow(1000);

  onShow(() => {
    owner.value = currentOwner();
    draft.value = storedDraft(paper());
  });

  return computed(() => begunExam(draft.value, owner.value, paper(), now.value));
}
