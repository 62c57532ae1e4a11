// Defines a question of the interview round or a certificate, with the student's answer. There are nine types, and
// some have sub-questions.
import { flag, isRecord, list, listOf, number, record, shape, text, type Json } from '@/api/read';
import { nested } from '@/utils/json';
import type { Photographed } from '../answers/answerImages';
import type { Period } from '../bank/timing';

/** The types in the order of the report. `key` is the name of the type's list on an answer card. */
export const reexamineTypes = [
  { title: '单选题', key: 'singleQue' },
  { title: '多选题', key: 'doubleQue' },
  { title: '判断题', key: 'judgeQue' },
  { title: '不定项选择题', key: 'multipleQue' },
  { title: '名词解释题', key: 'mcjsQue' },
  { title: '论述题', key: 'lsQue' },
  { title: '计算分析题', key: 'jsfxQue' },
  { title: '简答题', key: 'jdQue' },
  { title: '综合题', key: 'zhQue' },
] as const;

export type ReexamineType = (typeof reexamineTypes)[number]['title'];

const among =
  (...types: ReexamineType[]) =>
  ({ queType }: { queType: string }): boolean =>
    types.some((type) => type === queType);

export const isObjectiveQuestion = among('单选题', '多选题', '判断题', '不定项选择题');
export const takesSeveralLetters = among('多选题', '不定项选择题');
/** The answers to these types are lists with one entry for each sub-question. */
export const isListAnswered = among('不定项选择题', '计算分析题', '简答题', '综合题');

/** All texts are HTML. The reference answer to a written sub-question is in `analysis`. */
const readAsked = shape({
  question: text,
  selectA: text,
  selectB: text,
  selectC: text,
  selectD: text,
  selectE: text,
  rightAnswer: text,
  analysis: text,
});
export type Asked = ReturnType<typeof readAsked>;

interface SubAnswer {
  /** The written words or the chosen letters. */
  answerText: string;
  /** The address of the first photo. */
  answerImage: string;
  answerImages?: string[];
  rightAnswer?: string;
}

type ReexamineAnswer = string | SubAnswer[];

export interface ReexamineQuestion extends Asked {
  id: number | string;
  queType: string;
  subject: string;
  courseType: string;
  chapter: string;
  section: string;
  examPoints: string;
  subproblem: Asked[];
  /** The schools' papers in which the question was asked. */
  schoolYearInfo: { school: string; year: string }[];
  /** The address of the explanation video, or an empty text. */
  videoParse: string;
  userCollectQue: boolean;
  /** How often the student has answered the question wrongly. */
  errorNum: number;

  userAnswer: ReexamineAnswer;
  /** The photos of each sub-question. The addresses of the uploaded ones are also in `userAnswer`. */
  photos: Photographed[];
  /** The index of the sub-question that was shown last. */
  tab: number;
  elapsedMs: number;
  studied?: Period[];
  /** The value is false while only the question's id and type are known. */
  isLoaded?: boolean;
  loadError?: string;
}

const idOf = ({ id, queId }: { id?: unknown; queId?: unknown }): number | string => {
  const given = id ?? queId;
  return typeof given === 'number' ? given : text(given);
};

/** Returns the key of a question. It includes the type, because ids repeat between types. */
export const reexamineQuestionKey = (entry: { queType?: unknown; id?: unknown; queId?: unknown }): string =>
  `${text(entry.queType)}:${idOf(entry)}`;

const readAbout = shape({
  queType: text,
  subject: text,
  courseType: text,
  chapter: text,
  section: text,
  examPoints: text,
  subproblem: (value) => list(nested(value)).map(readAsked),
  schoolYearInfo: (value) => listOf(shape({ school: text, year: text }))(nested(value)),
  videoParse: text,
  userCollectQue: flag,
  errorNum: number,
});

export function readReexamineQuestion(value: unknown): ReexamineQuestion {
  const raw = record(value);
  const question = { ...readAsked(raw), ...readAbout(raw), id: idOf(raw), tab: 0, elapsedMs: 0 };
  return { ...question, ...answered(question, raw.userAnswer) };
}

/** Converts a stored answer into the format of its question's type. */
export function answered(
  question: Pick<ReexamineQuestion, 'queType' | 'subproblem'>,
  stored: unknown,
): Pick<ReexamineQuestion, 'userAnswer' | 'photos'> {
  const entries = nested(stored);
  if (question.subproblem.length === 0) {
    // An answer that was typed because the question had no sub-questions is kept as text.
    const isList = isListAnswered(question) && (Array.isArray(entries) || text(stored) === '');
    return { userAnswer: isList ? [] : text(stored), photos: [] };
  }
  const userAnswer = question.subproblem.map(({ rightAnswer }, child): SubAnswer => {
    const entry = record(list(entries)[child]);
    return {
      ...entry,
      ...(rightAnswer && { rightAnswer }),
      answerText: text(entry.answerText),
      answerImage: text(entry.answerImage),
    };
  });
  const photosOf = (entry: SubAnswer): Photographed => ({
    attachments: answerImages(entry).map((url) => ({ id: url, path: '', url, status: 'done' })),
  });
  return { userAnswer, photos: userAnswer.map(photosOf) };
}

/** Reads questions together with the answers that they contain. */
export function normalizeReexamineQuestions(value: unknown): ReexamineQuestion[] {
  const questions = nested(value);
  if (!Array.isArray(questions)) throw new Error('题目数据异常');
  if (!questions.every(isRecord)) throw new Error('题目数据不完整');
  return questions.map(readReexamineQuestion);
}

/** Reads questions without any answers. */
export const createReexaminePractice = (value: unknown): ReexamineQuestion[] =>
  normalizeReexamineQuestions(value).map((question) => ({ ...question, ...answered(question, '') }));

/**
 * Returns one question for each record in `records`. Questions that are not in `loaded` have only their id and type.
 */
export function mergeReexaminePreload(records: unknown[], loaded: unknown): ReexamineQuestion[] {
  const known = new Map(createReexaminePractice(loaded).map((one) => [reexamineQuestionKey(one), one]));
  return records.map(record).map(({ queId, queType, errorNum }) => {
    const question = known.get(reexamineQuestionKey({ queId, queType }));
    const entry = question ?? readReexamineQuestion({ queId, queType });
    return { ...entry, errorNum: number(errorNum), isLoaded: question !== undefined };
  });
}

const savedEntries = (saved: unknown): Json[] =>
  list(nested(saved))
    .filter(isRecord)
    .filter(({ queId }) => text(queId) !== '');

const savedKey = ({ queType, queId }: Json) => reexamineQuestionKey({ queType, queId });

/**
 * Joins the questions with saved answers. An answer that was saved without its question type is used only if its id is
 * unique.
 */
export function alignReexamineAnswers(questions: ReexamineQuestion[], saved: unknown): ReexamineQuestion[] {
  const entries = savedEntries(saved);
  const byIdAlone = (id: string) => {
    const [entry, another] = entries.filter(({ queId }) => text(queId) === id);
    const isUnique = !another && questions.filter((question) => text(question.id) === id).length === 1;
    return isUnique && !entry?.queType ? entry : undefined;
  };
  return questions.map((question) => {
    const key = reexamineQuestionKey(question);
    const entry = entries.find((one) => savedKey(one) === key) ?? byIdAlone(text(question.id));
    return { ...question, ...answered(question, entry?.userAnswer) };
  });
}

/** Whether the saved answers belong to exactly these questions, in any order. */
export function sameReexamineQuestions(
  saved: unknown,
  questions: Parameters<typeof reexamineQuestionKey>[0][],
): boolean {
  const keys = new Set(savedEntries(saved).map(savedKey));
  return (
    list(nested(saved)).length === questions.length &&
    keys.size === questions.length &&
    questions.every((question) => keys.has(reexamineQuestionKey(question)))
  );
}

/** Returns the addresses of the photos in the answer to a sub-question. */
export function answerImages(entry: unknown): string[] {
  const { answerImages: all, answerImage: first } = record(entry);
  return [...new Set([...list(all), first].map((url) => text(url).trim()))].filter(Boolean);
}

/** Whether an answer, the answer to a sub-question, or any answer in a list has words, letters or photos. */
export function hasReexamineAnswer(answer: unknown): boolean {
  if (Array.isArray(answer)) return answer.some(hasReexamineAnswer);
  if (isRecord(answer)) return hasReexamineAnswer(answer.answerText) || answerImages(answer).length > 0;
  return text(answer).trim() !== '';
}

/** Returns the letters in their normal form, such as "AC" for "c,a". */
export const answerLetters = (answer: unknown): string =>
  [...new Set(text(answer).toUpperCase().match(/[A-E]/g))].sort().join('');

export const correctReexamineAnswer = (given: unknown, right: unknown): boolean =>
  answerLetters(given) !== '' && answerLetters(given) === answerLetters(right);

/** A part of a question that takes one answer. This is a sub-question or, if there are none, the question itself. */
export interface Part {
  asked: Asked;
  /** The written words or the chosen letters. */
  given: string;
  images: string[];
  /** The right letters, if the question is objective. */
  right: string;
}

export function partOf(question: ReexamineQuestion, child: number): Part {
  const { userAnswer } = question;
  const asked = question.subproblem[child] ?? question;
  const entry = typeof userAnswer === 'string' ? undefined : userAnswer[child];
  return {
    asked,
    given: entry?.answerText ?? text(userAnswer),
    images: answerImages(entry),
    right: answerLetters(asked.rightAnswer || entry?.rightAnswer),
  };
}

/** Returns the parts of a question. There is always at least one. */
export const partsOf = (question: ReexamineQuestion): Part[] =>
  Array.from({ length: question.subproblem.length || 1 }, (_, child) => partOf(question, child));

/** Replaces the words or letters of one part. */
export function writePart(question: ReexamineQuestion, child: number, value: string): void {
  const entry = typeof question.userAnswer === 'string' ? undefined : question.userAnswer[child];
  if (entry) entry.answerText = value;
  else if (question.subproblem.length === 0) question.userAnswer = value;
}

/** Writes the addresses of the uploaded photos into the answer, in the order in which they were chosen. */
export function commitReexamImages({ userAnswer, photos }: ReexamineQuestion): void {
  if (typeof userAnswer === 'string') return;
  for (const [child, entry] of userAnswer.entries()) {
    const uploaded = photos[child]?.attachments.filter(({ status }) => status === 'done') ?? [];
    const urls = [...new Set(uploaded.map(({ url }) => url))];
    if (urls.join() !== answerImages(entry).join())
      Object.assign(entry, { answerImages: urls, answerImage: urls[0] ?? '' });
  }
}
