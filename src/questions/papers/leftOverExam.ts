// Finds the answers on this phone to a mock exam that was handed in on another phone.
import { list } from '@/api/read';
import { storage } from '@/platform/storage';
import { isUploaded, photographedAnswers } from '../answers/answerForms';
import { forgetImages } from '../answers/answerImages';
import { examDraftKey, readExamQuestion, type ExamQuestion } from './examPaper';

/**
 * Whether this phone has answers that differ from the `recorded` ones. If they are the same, this phone's copy is
 * removed.
 */
export function hasLeftOver(owner: string, paperId: number, recorded: string[]): boolean {
  const key = examDraftKey(owner, paperId);
  const questions = list(storage.get(key)?.questions).map(readExamQuestion);
  if (questions.length === 0) return false;
  const isRecorded = (question: ExamQuestion, place: number) =>
    question.attachments.every(isUploaded) && photographedAnswers.stored(question) === recorded[place];
  if (!questions.every(isRecorded)) return true;
  storage.remove(key);
  forgetImages(questions);
  return false;
}
