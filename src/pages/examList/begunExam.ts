// Finds the mock exams that the student has begun on this phone and not handed in yet. Their clocks keep running while
// the student is elsewhere.
import { record } from '@/api/read';
import { currentOwner } from '@/api/user';
import { storage } from '@/platform/storage';
import { examDraftKey, isExamKey, type ExamPaper } from '@/questions/papers/examPaper';
import { onShow } from '@/shell';
import { computed, ref, shallowRef, type ComputedRef } from 'vue';
import { examTime, isDraftOf } from './examDraft';
import { useNow } from '@/components/time/useNow';
import { readListedPaper, type ListedPaper } from './papersApi';

/** Says how far a begun exam is. The text is empty if the paper has not been begun. */
export function begunExam(draft: unknown, owner: string, paper: Pick<ExamPaper, 'id'>, now: number): string {
  if (!isDraftOf(draft, owner, paper)) return '';
  if (draft.pendingSubmission) return '交卷尚未确认，请进入重试';
  const { remaining, text } = examTime(Number(draft.startedAt), Number(draft.deadline), now);
  return remaining > 0 ? `考试进行中，还剩 ${text}` : '考试时间已到，请进入交卷';
}

/** Returns the papers of all exams that were begun on this phone, even if the service no longer lists them. */
export function useBegunPapers() {
  const papers = shallowRef<ListedPaper[]>([]);
  onShow(() => {
    const owner = currentOwner();
    const drafts = storage
      .keys()
      .filter(isExamKey)
      .map((key) => record(storage.get(key)));
    papers.value = drafts
      .map(({ paper }) => readListedPaper(paper))
      .filter(({ id }) => owner && isDraftOf(storage.get(examDraftKey(owner, id)), owner, { id }));
  });
  return papers;
}

export function useBegunExam(paper: () => Pick<ExamPaper, 'id'>): ComputedRef<string> {
  const draft = shallowRef<unknown>();
  const owner = ref('');
  const now = useNow(1000);

  onShow(() => {
    owner.value = currentOwner();
    draft.value = storage.get(examDraftKey(owner.value, paper().id));
  });

  return computed(() => begunExam(draft.value, owner.value, paper(), now.value));
}
