// The error books hold one entry for each question that a student got wrong, in any bank. A right answer marks the
// entry as corrected, and only the student removes it.
import { isOptionLetter } from '@/questions/bank/question';
import { kind, type Records, type RecordStore, type Stored } from '../../records';
import { sampleErrors } from '../../samples/practice/reexamineBooks';
import { bankOfQuestion } from '../banks/banks';
import { ownQuestions, type OwnQuestion } from './ownQuestionRecords';
import { paperRecords } from '../papers/paperRecords';
import { studyRecords } from '../study/studyData';

export interface ErrorEntry extends Stored {
  userOpenid: string;
  bank: string;
  queId: number;
  /** 1 for a question that the student has photographed. Those are numbered from 1, far below the banks' questions. */
  isUserInput?: 1;
  /** The last wrong answer, and when it was given. */
  myAnswer: string;
  errorTime: string;
  /** How often it was answered wrongly. */
  errorNum: number;
  /** 1 when the latest answer was right. */
  isCorrect: 0 | 1;
  /** When the latest answer was given. */
  answeredAt: string;
  /** A wrong answer that a hand-in has recorded, and that the app is expected to report once more. */
  toldAgain?: string;
}

interface Verdict extends Pick<ErrorEntry, 'userOpenid' | 'queId'> {
  letter: string;
  /** Undefined where nobody has judged the answer. */
  right?: boolean;
  time: string;
  /** The app is expected to report the answer once more, if it is wrong. */
  isToldAgain?: boolean;
}

export const errorEntries = kind<ErrorEntry>('errorEntry', entriesOfEarlierWork, [
  ['userOpenid', 'queId'],
  ['userOpenid', 'bank'],
]);

/** An answer that arrives after a newer one is counted, but changes nothing else. */
function entryAfter(
  { userOpenid, queId, letter, right, time, isToldAgain }: Verdict,
  before: Omit<ErrorEntry, 'id'> | undefined,
): Omit<ErrorEntry, 'id'> | undefined {
  if (right === undefined) return before;
  const isLate = before !== undefined && time < before.answeredAt;
  if (right)
    return before && !isLate ? { ...before, isCorrect: 1, answeredAt: time, toldAgain: undefined } : before;
  const counted = { errorNum: (before?.errorNum ?? 0) + 1, toldAgain: isToldAgain ? letter : undefined };
  if (isLate) return { ...before, ...counted };
  const bank = before?.bank ?? bankOfQuestion(queId)?.name ?? '';
  const missed = { myAnswer: letter, errorTime: time, answeredAt: time, isCorrect: 0 as const };
  return { ...before, userOpenid, bank, queId, ...counted, ...missed };
}

export function fileVerdict(book: Records<ErrorEntry>, verdict: Verdict): void {
  const before = book.find({ userOpenid: verdict.userOpenid, queId: verdict.queId });
  const entry = entryAfter(verdict, before);
  if (entry && before) book.change(before.id, entry);
  else if (entry) book.add(entry);
}

/** Records an answer that the app reports. One that only repeats what a hand-in has recorded is not counted again. */
export function fileToldVerdict(book: Records<ErrorEntry>, verdict: Verdict): void {
  const { userOpenid, queId, letter } = verdict;
  const filed = book.find({ userOpenid, queId, toldAgain: letter });
  if (filed) book.change(filed.id, { toldAgain: undefined });
  else fileVerdict(book, verdict);
}

type Photographed = Pick<OwnQuestion, 'id' | 'userOpenid' | 'subject'>;

/** A photographed question starts with one error, because the student got it wrong on paper. */
const ownEntry = ({ id, userOpenid, subject }: Photographed, time: string): Omit<ErrorEntry, 'id'> => ({
  userOpenid,
  bank: subject,
  queId: id,
  isUserInput: 1,
  myAnswer: '',
  errorTime: time,
  errorNum: 1,
  isCorrect: 0,
  answeredAt: time,
});

export function fileOwnQuestion(book: Records<ErrorEntry>, question: Photographed, time: string): void {
  book.add(ownEntry(question, time));
}

/** Moves the question's entry to the subject that it has now. One that was removed from the book is not added again. */
export function moveOwnQuestion(book: Records<ErrorEntry>, { id, userOpenid, subject }: Photographed): void {
  const entry = book.find({ userOpenid, queId: id, isUserInput: 1 });
  if (entry && entry.bank !== subject) book.change(entry.id, { bank: subject });
}

/** The sample entries are derived from the practices, exams and photographed questions that are already stored. */
function entriesOfEarlierWork(now: Date, store: RecordStore): ErrorEntry[] {
  const verdicts = [...sampleErrors(now), ...practised(store), ...examined(store)];
  const entries = new Map<string, Omit<ErrorEntry, 'id'>>();
  for (const verdict of verdicts.sort((one, other) => one.time.localeCompare(other.time))) {
    const key = `${verdict.userOpenid} ${verdict.queId}`;
    const entry = entryAfter(verdict, entries.get(key));
    if (entry) entries.set(key, entry);
  }
  const photographed = store.of(ownQuestions).where().reverse();
  return [...entries.values(), ...photographed.map((own) => ownEntry(own, own.createTime))].map(
    (entry, index) => ({ ...entry, id: index + 1 }),
  );
}

function practised(store: RecordStore): Verdict[] {
  const { practices, answers } = studyRecords({ store });
  const times = new Map<number | undefined, string>(
    practices.where().map(({ id, createTime }) => [id, createTime]),
  );
  const oldestFirst = answers.where().reverse();
  return oldestFirst.map((answer) => ({ ...answer, time: times.get(answer.practice) ?? answer.day }));
}

function examined(store: RecordStore): Verdict[] {
  const mocks = store.of(paperRecords).where({ examType: 3 });
  return mocks.flatMap(({ userOpenid, userAns, createTime: time }) =>
    userAns
      .filter(({ userAnswer }) => isOptionLetter(userAnswer))
      .map(({ queId, userAnswer, score }) => ({
        userOpenid,
        queId,
        letter: userAnswer,
        right: score > 0,
        time,
      })),
  );
}
