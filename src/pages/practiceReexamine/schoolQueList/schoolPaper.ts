// A school's past paper, and how far the student has come with it.
import { finite, isRecord, record, text, type Json } from '@/api/read';
import { storage } from '@/platform/storage';
import { reexamineDraftKey } from '@/questions/bank/practiceDrafts';

/** The answering page gets it as it came. */
export type SchoolPaper = Json;

export const paperKey = ({ id, school, year, paperName }: SchoolPaper): string =>
  text(id) || JSON.stringify([school, year, paperName]);

export const paperPlace = (paper: SchoolPaper): string[] => ['school', paperKey(paper)];

export const recordOf = (paper: SchoolPaper): Json => record(paper.doqueRecordReexaminationDao);

/** Undefined for a record that is neither a draft nor handed in. */
export type PaperState = 'notPracticed' | 'incomplete' | 'completed' | undefined;

/** As the service knows it. */
export function optionTypeOf(paper: SchoolPaper): PaperState {
  if (!isRecord(paper.doqueRecordReexaminationDao)) return 'notPracticed';
  const isFinish = finite(recordOf(paper).isFinish);
  return isFinish === 1 ? 'incomplete' : isFinish === 2 ? 'completed' : undefined;
}

/**
 * The phone may know more: answers that never reached the service, or a hand-in whose reply was lost. That one is
 * confirmed even where it has arrived, since the writes that follow it go out only then.
 */
export function stateOf(paper: SchoolPaper, owner: string): PaperState {
  const known = optionTypeOf(paper);
  const draft = storage.get(reexamineDraftKey(owner, paperPlace(paper)));
  const goesOn = known === 'completed' ? record(draft).pendingSubmission : known && draft;
  return goesOn ? 'incomplete' : known;
}

/** Answers that the service did not take, such as those that another phone's hand-in does not include. */
export const hasAnswersOnPhone = (paper: SchoolPaper, owner: string): boolean =>
  storage.keys().some((key) => key.startsWith(reexamineDraftKey(owner, paperPlace(paper))));
