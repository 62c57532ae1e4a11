// A question as every answering screen keeps it: what the bank sent, and what the student did with it on this phone.
import { flag, isRecord, list, number, record, text } from '@/api/read';
import type { Photo } from '@/components/photos/photos';

export type OptionLetter = 'A' | 'B' | 'C' | 'D' | 'E';

export const optionLetters: readonly OptionLetter[] = ['A', 'B', 'C', 'D', 'E'];

export const isOptionLetter = (value: unknown): value is OptionLetter =>
  optionLetters.some((letter) => letter === value);

/** One answer image of a subjective question. */
export type ExamAttachment = Photo;

export interface BankQuestion {
  id: number | string;
  subject: string;
  courseType: string;
  chapter: string;
  section: string;
  examPoints: string;
  queType: string;
  /** The stem, HTML like the options and the analysis. */
  question: string;
  selectA: string;
  selectB: string;
  selectC: string;
  selectD: string;
  selectE: string;
  /** One letter for an objective question, else a reference text. */
  rightAnswer: string;
  analysis: string;
  /** The paper that the question comes from. */
  timuType: string;
  userCollectQue: boolean;

  /** The chosen letter; empty while unanswered. Subjective questions may keep free text. */
  userAnswer: string;
  /** 1 once the question was answered on this phone. */
  ifanswer: 0 | 1;
  /** How long the question was on the screen. */
  elapsedMs: number;
  attachments?: ExamAttachment[];
  /** A subjective question that was answered with photos. */
  hasAttachment?: boolean;
  /** False: only its id is known so far, and it is fetched when the student comes near. */
  isLoaded?: boolean;
  /** Why it could not be fetched. */
  loadError?: string;
  /** Which entry of a stored practice this is. */
  historyKey?: string;
  /** The stored verdict of a practice that is looked at again. */
  recordCorrect?: boolean;
}

/** Reads a question of the service or of a draft; fields that are not listed above are kept as they are. */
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
  };
}

export type Options = Record<`select${OptionLetter}`, string>;

export const optionOf = (question: Options, letter: OptionLetter): string => question[`select${letter}`];

/** Answered in words or photos; the letter alone does not tell whether it is right. */
export const isSubjective = ({ queType }: Pick<BankQuestion, 'queType'>): boolean =>
  queType === '综合题' || queType === '写作题';

/** What tells one question from another; empty without a question. */
export function questionKey(
  question: Pick<BankQuestion, 'id' | 'subject' | 'historyKey'> | undefined,
): string {
  if (!question) return '';
  return question.historyKey || `${question.subject}:${question.id}`;
}

/** A fresh batch: questions without an id and repeated ones are left out, and nothing is answered yet. */
export function normalizeQuestions(batch: unknown[]): BankQuestion[] {
  const byKey = new Map<string, BankQuestion>();
  for (const raw of batch) {
    if ((record(raw).id ?? null) === null) continue;
    const question: BankQuestion = { ...readQuestion(raw), userAnswer: '', ifanswer: 0, elapsedMs: 0 };
    const key = questionKey(question);
    if (!byKey.has(key)) byKey.set(key, question);
  }
  return [...byKey.values()];
}

/** Whether anything in this list is worth keeping: a written or chosen answer, or a photo. */
export function hasAnswerContent(questions: unknown): boolean {
  return list(questions)
    .filter(isRecord)
    .some(
      ({ userAnswer, attachments }) =>
        (typeof userAnswer === 'string' && userAnswer.trim() !== '') ||
        list(attachments).some((image) => Boolean(record(image).path) || Boolean(record(image).url)),
    );
}
