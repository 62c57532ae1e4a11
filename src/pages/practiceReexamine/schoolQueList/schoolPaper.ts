// Determines how far the student has come with a school's past paper.
import { finite, isRecord, record, text, type Json } from '@/api/read';
import { storage } from '@/platform/storage';
import { reexamineDraftKey } from '@/questions/bank/practiceDrafts';

/** A paper from the list. All its fields are passed to the answering page unchanged. */
export type SchoolPaper = Json;

export const paperKey = ({ id, school, year, paperName }: SchoolPaper): string =>
  text(id) || JSON.stringify([school, year, paperName]);

export const paperPlace = (paper: SchoolPaper): string[] => ['school', paperKey(paper)];

export const recordOf = (paper: SchoolPaper): Json => record(paper.doqueRecordReexaminationDao);

/** The state is undefined if the service sends an unknown value. */
export type PaperState = 'notPracticed' | 'incomplete' | 'completed' | undefined;

/** Returns the state that the service knows. */
export function optionTypeOf(paper: SchoolPaper): PaperState {
  if (!isRecord(paper.doqueRecordReexaminationDao)) return 'notPracticed';
  const isFinish = finite(recordOf(paper).isFinish);
  return isFinish === 1 ? 'incomplete' : isFinish === 2 ? 'completed' : undefined;
}

/**
 * Returns the state including the work on this phone. Answers may not have reached the service, and a hand-in may have
 * lost its response. Such a hand-in must be confirmed even if it has arrived, because the requests that follow it are
 * sent only then.
 */
export function stateOf(paper: SchoolPaper, owner: string): PaperState {
  const known = optionTypeOf(paper);
  const draft = storage.get(reexamineDraftKey(owner, paperPlace(paper)));
  const goesOn = known === 'completed' ? record(draft).pendingSubmission : known && draft;
  return goesOn ? 'incomplete' : known;
}

/**
 * Whether this phone has answers that the service did not take. These include answers that differ from another phone's
 * hand-in.
 */
export const hasAnswersOnPhone = (paper: SchoolPaper, owner: string): boolean =>
  storage.keys().some((key) => key.startsWith(reexamineDraftKey(owner, paperPlace(paper))));
