// Reads the papers of mock exams, and defines the storage keys of their drafts and results. Stored exams outlive
// versions of the app, so the keys and the formats must not change.
import { finite, list, record, text, type Json } from '@/api/read';
import { formatNumber } from '@/utils/dateUtils';
import { ownedKey } from '@/utils/ownedKey';
import type { AnswerCardGroup } from '../answers/answerStates';
import { isSubjective, readQuestion, type BankQuestion, type ExamAttachment } from '../bank/question';

/** A paper's unknown fields are kept. */
export interface ExamPaper {
  id: number | string;
  name: string;
  /** The version of the paper's content. Answers to another version can't be used. */
  version?: unknown;
  /** The duration in minutes. */
  totalTime?: number;
  totalScore?: number;
  /** The value is 0 if the questions belong to the legacy bank. */
  examTag?: number;
  /** The value "compact-v1" asks for the short format of the hand-in. */
  submitFormat: string;
  /** The address of the PDF with the analyses. It is empty until they are published. */
  ansPdf: string;
}

export function readPaper(value: unknown): ExamPaper {
  const { id, name, totalTime, totalScore, examTag, submitFormat, ansPdf, ...others } = record(value);
  const numbers = Object.entries({ totalTime, totalScore, examTag }).flatMap(
    ([member, given]): [string, number][] => {
      const read = finite(given);
      return read === undefined ? [] : [[member, read]];
    },
  );
  return {
    ...others,
    ...Object.fromEntries(numbers),
    id: typeof id === 'number' ? id : text(id),
    name: text(name),
    submitFormat: text(submitFormat),
    ansPdf: text(ansPdf),
  };
}

/** The fields that a paper may leave out until it was handed in. */
const solutions = ['rightAnswer', 'analysis'] as const;
type Solution = (typeof solutions)[number];

export interface ExamQuestion extends BankQuestion {
  /** The key of the question within its paper, which the service uses as well. */
  key: string;
  attachments: ExamAttachment[];
  withheld: Solution[];
}

function examQuestionKey({ key, subject, queType, id }: Json): string {
  return text(key) || [subject, queType, id].map(text).join(':');
}

/** Reads a question together with the student's answer. */
export function readExamQuestion(value: unknown): ExamQuestion {
  const raw = record(value);
  return {
    ...readQuestion(raw),
    key: examQuestionKey(raw),
    attachments: list(raw.attachments).map(readAttachment),
    withheld: solutions.filter(
      (solution) => (raw[solution] ?? null) === null || list(raw.withheld).includes(solution),
    ),
  };
}

/** An upload that was interrupted counts as failed, so that it can be tried again. */
export function readAttachment(value: unknown): ExamAttachment {
  const { id, path, url, status } = record(value);
  return { id: text(id), path: text(path), url: text(url), status: status === 'done' ? 'done' : 'error' };
}

const untouched = { userAnswer: '', ifanswer: 0, elapsedMs: 0, attachments: [], withheld: [] };

/** Reads the questions of a paper without any answers. */
export function normalizeExamQuestions(questions: unknown[]): ExamQuestion[] {
  const keys = new Set<string>();
  return questions.map((raw) => {
    const question = readExamQuestion({ ...record(raw), ...untouched });
    if (!question.id || keys.has(question.key)) throw new Error(invalidQuestions);
    keys.add(question.key);
    return question;
  });
}

export const invalidQuestions = '试卷题目标识无效，请重新加载';

/** Groups consecutive questions of the same kind. If a kind appears again later, it gets a second group. */
export function examGroups(questions: ExamQuestion[]): AnswerCardGroup[] {
  const groups: AnswerCardGroup[] = [];
  questions.forEach((question, index) => {
    const { subject, queType } = question;
    const title = isSubjective(question) ? queType : `${subject} · ${queType || '选择题'}`;
    const last = groups.at(-1);
    if (last?.title === title) last.indexes.push(index);
    else groups.push({ title, indexes: [index] });
  });
  return groups;
}

type ExamKey = `qrv:exam:v1:${string}`;

export const isExamKey = (key: string): key is ExamKey => key.startsWith('qrv:exam:v1:');

/** Returns the storage key of a begun exam. */
export const examDraftKey = (ownerId: string, paperId: number | string): ExamKey =>
  ownedKey('exam:v1', ownerId, [String(paperId)]);

/** Returns the storage key of a result that has to be reported to a day task. */
export const examResultKey = (ownerId: string, paperId: number | string): ExamKey =>
  `${examDraftKey(ownerId, paperId)}:task-result`;

/** Formats a duration. From one hour on, the hours are shown separately, as in "01:05:05". */
export function formatExamDuration(seconds: unknown): string {
  const whole = Math.max(0, Math.floor(finite(seconds) ?? 0));
  const parts = [Math.floor(whole / 3600), Math.floor(whole / 60) % 60, whole % 60];
  return (parts[0] ? parts : parts.slice(1)).map(formatNumber).join(':');
}
