// Defines a question as all answering screens use it: the fields from the bank, and the student's answer on this
// phone.
import { flag, isRecord, list, number, record, text } from '@/api/read';
import type { Photo } from '@/components/photos/photos';
import { readPeriods, type Period } from './timing';

export type OptionLetter = 'A' | 'B' | 'C' | 'D' | 'E';

export const optionLetters: readonly OptionLetter[] = ['A', 'B', 'C', 'D', 'E'];

export const isOptionLetter = (value: unknown): value is OptionLetter =>
  optionLetters.some((letter) => letter === value);

/** A photo with which a written question is answered. */
export type ExamAttachment = Photo;

export interface BankQuestion {
  id: number | string;
  subject: string;
  courseType: string;
  chapter: string;
  section: string;
  examPoints: string;
  queType: string;
  /** The stem as HTML. The options and the analysis are HTML, too. */
  question: string;
  selectA: string;
  selectB: string;
  selectC: string;
  selectD: string;
  selectE: string;
  /** The right letter or, for a written question, a reference answer. */
  rightAnswer: string;
  analysis: string;
  /** The name of the paper from which the question comes. */
  timuType: string;
  userCollectQue: boolean;

  /** The chosen letter, or an empty text. Written questions may have words here. */
  userAnswer: string;
  /** The value is 1 once the question was answered on this phone. */
  ifanswer: 0 | 1;
  /** The time for which the question was on screen. */
  elapsedMs: number;
  /** When that was. */
  studied?: Period[];
  attachments?: ExamAttachment[];
  /** Whether a written question was answered with photos. */
  hasAttachment?: boolean;
  /**
   * The value is false while only the question's id is known. The rest is fetched when the student gets close to the
   * question.
   */
  isLoaded?: boolean;
  /** The reason why the question could not be fetched. */
  loadError?: string;
  /** The key of the answer's entry in a stored practice. */
  historyKey?: string;
  /** The stored verdict in a review. */
  recordCorrect?: boolean;
}

/** Reads a question from the service or from a draft. Unknown fields are kept. */
export function readQuestion(value: unknown): BankQuestion {
  const raw = record(value);
  return {
    ...raw,
    id: typeof raw.id === 'number' ? raw.id : text(raw.id),
    subject: text(raw.subject),
    courseType: text(raw.courseType),
    chapter: text(raw.chapter),
    section: text(raw.section),
    examPoints: text(raw.examPoints),
    queType: text(raw.queType),
    question: text(raw.question),
    selectA: text(raw.selectA),
    selectB: text(raw.selectB),
    selectC: text(raw.selectC),
    selectD: text(raw.selectD),
    selectE: text(raw.selectE),
    rightAnswer: text(raw.rightAnswer),
    analysis: text(raw.analysis),
    timuType: text(raw.timuType),
    userCollectQue: flag(raw.userCollectQue),
    userAnswer: text(raw.userAnswer),
    ifanswer: flag(raw.ifanswer) ? 1 : 0,
    elapsedMs: Math.max(0, number(raw.elapsedMs)),
    studied: readPeriods(raw.studied),
  };
}

export type Options = Record<`select${OptionLetter}`, string>;

export const optionOf = (question: Options, letter: OptionLetter): string => question[`select${letter}`];

/** Whether a question is answered with words or photos, which can't be compared with the right answer. */
export const isSubjective = ({ queType }: Pick<BankQuestion, 'queType'>): boolean =>
  queType === '综合题' || queType === '写作题';

/** Returns a key that is unique within a practice, or an empty text if there is no question. */
export function questionKey(
  question: Pick<BankQuestion, 'id' | 'subject' | 'historyKey'> | undefined,
): string {
  if (!question) return '';
  return question.historyKey || `${question.subject}:${question.id}`;
}

/** Prepares a new batch. Questions without an id and repeated questions are left out, and all answers are empty. */
export function normalizeQuestions(batch: unknown[]): BankQuestion[] {
  const byKey = new Map<string, BankQuestion>();
  for (const raw of batch) {
    if ((record(raw).id ?? null) === null) continue;
    const question: BankQuestion = {
      ...readQuestion(raw),
      userAnswer: '',
      ifanswer: 0,
      elapsedMs: 0,
      studied: [],
    };
    const key = questionKey(question);
    if (!byKey.has(key)) byKey.set(key, question);
  }
  return [...byKey.values()];
}

/** Whether the list holds anything worth keeping: a letter, words or a photo. */
export function hasAnswerContent(questions: unknown): boolean {
  return list(questions)
    .filter(isRecord)
    .some(
      ({ userAnswer, attachments }) =>
        (typeof userAnswer === 'string' && userAnswer.trim() !== '') ||
        list(attachments).some((image) => Boolean(record(image).path) || Boolean(record(image).url)),
    );
}
