// A mock exam's paper as every screen about exams reads it, and the names under which this phone keeps what a student has
// done with it. Stored exams outlive versions of the app: the names and forms stay as they are.
import { finite, list, record, text, type Json } from '@/api/read';
import { formatNumber } from '@/utils/dateUtils';
import { ownedKey } from '@/utils/ownedKey';
import type { AnswerCardGroup } from '../answers/answerStates';
import { isSubjective, readQuestion, type BankQuestion, type ExamAttachment } from '../bank/question';

/** What else the service says of a paper is kept with it. */
export interface ExamPaper {
  id: number | string;
  name: string;
  /** Whatever names this content: another one makes the answers to this one worthless. */
  version?: unknown;
  /** Minutes. */
  totalTime?: number;
  totalScore?: number;
  /** 0: its questions come from the legacy bank. */
  examTag?: number;
  /** "compact-v1" asks for the short form of the hand-in. */
  submitFormat: string;
  /** The analyses as a PDF; empty until they are published. */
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

/** What a paper may hold back until it was handed in. */
const solutions = ['rightAnswer', 'analysis'] as const;
type Solution = (typeof solutions)[number];

export interface ExamQuestion extends BankQuestion {
  /** Names the question within its paper, on the phone and at the service. */
  key: string;
  attachments: ExamAttachment[];
  withheld: Solution[];
}

function examQuestionKey({ key, subject, queType, id }: Json): string {
  return text(key) || [subject, queType, id].map(text).join(':');
}

/** Reads a question with what the student has done with it. */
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

/** An upload that was cut off can be tried again. */
export function readAttachment(value: unknown): ExamAttachment {
  const { id, path, url, status } = record(value);
  return { id: text(id), path: text(path), url: text(url), status: status === 'done' ? 'done' : 'error' };
}

const untouched = { userAnswer: '', ifanswer: 0, elapsedMs: 0, attachments: [], withheld: [] };

/** The questions of a paper, none of them answered yet. */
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

/** Runs of questions of one kind; a kind that comes back later in the paper opens a group of its own. */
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

/** Where an exam lies that was begun. */
export const examDraftKey = (ownerId: string, paperId: number | string): ExamKey =>
  ownedKey('exam:v1', ownerId, [String(paperId)]);

/** Where the result of an exam lies that a day task asked for, until that task knows of it. */
export const examResultKey = (ownerId: string, paperId: number | string): ExamKey =>
  `${examDraftKey(ownerId, paperId)}:task-result`;

/** "65:05" never: an hour is written as one, "01:05:05". */
export function formatExamDuration(seconds: unknown): string {
  const whole = Math.max(0, Math.floor(finite(seconds) ?? 0));
  const parts = [Math.floor(whole / 3600), Math.floor(whole / 60) % 60, whole % 60];
  return (parts[0] ? parts : parts.slice(1)).map(formatNumber).join(':');
}
