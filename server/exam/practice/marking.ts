// Marks a practice that was handed in, and builds its records: one for the practice, and one for each answer.
import type { PracticeReportData } from '@/questions/bank/report';
import { courseMarking, isPartRight, scoreOf } from '@/questions/reexamine/marking';
import { partsOf, readReexamineQuestion } from '@/questions/reexamine/question';
import { durationText } from '@/utils/durations';
import { grouped, sum } from '@/utils/lists';
import type { Stored } from '../../records';
import { cappedSeconds } from '../../limits';
import { timeText } from '../../time';
import { bankOfQuestion, type Bank, type Question } from '../banks/banks';

export interface Practice extends Stored {
  userOpenid: string;
  /** The app chooses this id, and sends the same one with a retry. */
  sessionId: string;
  bank: string;
  recordName: string;
  /**
   * For the interview round and the certificates: 0 or absent for a chapter, 1 for a scanned sheet, 2 for a school's
   * paper.
   */
  type?: number;
  schoolExamId?: number;
  seconds: number;
  /** The mean score from 0 to 1, in thousandths; absent if nobody has judged an answer. */
  rate?: number;
  reply: { report: PracticeReportData; answers: { queId: number; rightAnswer: string }[] };
  createTime: string;
}

export interface Answer extends Stored {
  userOpenid: string;
  /** The id of the practice. It is absent for an answer that was given elsewhere, such as in an exam. */
  practice?: number;
  bank: string;
  queId: number;
  /** The answer: one or several letters, free text, or the sub-answers as JSON text. */
  letter: string;
  /** It is absent for a free-text answer, which nobody has judged. */
  right?: boolean;
  /** The share that a partly right answer has earned, from 0 to 1. */
  credit?: number;
  seconds: number;
  /** When it was given: 2026-03-09 */
  day: string;
  /** The day on which it was handed in. A phone without a network does that later. */
  arrivedOn: string;
  /** It was given in a practice of a chapter, and counts as progress in the chapter tree. */
  movesTree?: true;
}

/** What a student gave as an answer, and how long it took. */
export interface Given {
  question: Question;
  letter: string;
  seconds: number;
}

type Answered = Pick<Given, 'question' | 'letter'>;

/** `right` is absent for a free-text answer, and `credit` unless the answer is partly right. */
function judge({ question, letter }: Answered): Pick<Answer, 'right' | 'credit'> {
  const answered = readReexamineQuestion({ ...question, userAnswer: letter });
  const score = scoreOf(answered, courseMarking.rule(answered));
  if (score === undefined) return {};
  return score === 1 ? { right: true } : { right: false, credit: score || undefined };
}

export const isRight = (answered: Answered): boolean | undefined => judge(answered).right;

/** Judges each sub-question by itself. A question without any has one part. */
export function judgeParts(
  question: Question,
  answer: Pick<Answer, 'letter' | 'right'>,
): Pick<Answer, 'right'>[] {
  if (!question.subproblem) return [answer];
  const answered = readReexamineQuestion({ ...question, userAnswer: answer.letter });
  return partsOf(answered).map((part) => ({ right: isPartRight(part) }));
}

/** The share of the judged answers that are fully right; undefined when none was judged. */
export function rightRate(answers: Pick<Answer, 'right'>[]): number | undefined {
  const judged = answers.filter(({ right }) => right !== undefined);
  return judged.length > 0 ? judged.filter(({ right }) => right).length / judged.length : undefined;
}

/** The mean score from 0 to 1, as a report shows it: a partly right answer counts with its share. */
export function scoreRate(answers: Pick<Answer, 'right' | 'credit'>[]): number | undefined {
  const scores = answers.flatMap(({ right, credit = 0 }) => (right === undefined ? [] : right ? 1 : credit));
  return scores.length > 0 ? sum(scores) / scores.length : undefined;
}

/** Logic is taught by exam point, everything else by section. */
const topicOf = ({ question }: Given) =>
  (question.subject === '逻辑' ? question.examPoints : question.section) || '未分类';

function reportOf(given: Given[], seconds: number): PracticeReportData {
  const count = (those: Given[]) => ({
    allQueNum: those.length,
    rightNum: those.filter(isRight).length,
  });
  const share = (those: Given[]) => rightRate(those.map((one) => ({ right: isRight(one) }))) ?? 0;
  const judged = given.filter((one) => isRight(one) !== undefined);
  const subjectiveNum = given.length - judged.length;
  return {
    ...count(given),
    ...(subjectiveNum > 0 && { objectiveNum: judged.length, subjectiveNum }),
    rightRate: share(given),
    useTime: durationText(seconds),
    sectionList: grouped(judged, topicOf).map(([section, those]) => ({
      section,
      ...count(those),
      rightRate: (100 * share(those)).toFixed(1),
    })),
  };
}

/** A name such as 数列（等差数列）. A practice of several sections is named by its chapter alone. */
function nameOf(given: Given[]): string {
  const [chapter = ''] = given.map(({ question }) => question.chapter);
  const [section, another] = new Set(given.map(({ question }) => question.section));
  return section && another === undefined ? `${chapter}（${section}）` : chapter;
}

/** The record of a practice that is handed in now. */
export function practiceOf(
  userOpenid: string,
  sessionId: string,
  bank: Bank,
  given: Given[],
  now: Date,
): Omit<Practice, 'id'> {
  const seconds = sum(given.map((one) => cappedSeconds(one.seconds)));
  const rate = scoreRate(given.map(judge));
  return {
    userOpenid,
    sessionId,
    bank: bank.name,
    recordName: nameOf(given),
    seconds,
    rate: rate === undefined ? undefined : Math.round(1000 * rate) / 1000,
    reply: {
      report: reportOf(given, seconds),
      answers: given.map(({ question }) => ({ queId: question.id, rightAnswer: question.rightAnswer })),
    },
    createTime: timeText(now),
  };
}

/**
 * Papers and scanned sheets have a `type`. They use the chapters' questions too, but do not count as progress in the
 * tree.
 */
const movesTree = ({ type = 0 }: Pick<Practice, 'type'>) => type === 0;

export const answerOf = (
  one: Given,
  userOpenid: string,
  day: string,
  practice?: Pick<Practice, 'id' | 'type'>,
): Omit<Answer, 'id'> => ({
  userOpenid,
  practice: practice?.id,
  bank: bankOfQuestion(one.question.id)?.name ?? '',
  queId: one.question.id,
  letter: one.letter,
  ...judge(one),
  seconds: cappedSeconds(one.seconds),
  day,
  arrivedOn: day,
  ...(practice && movesTree(practice) && { movesTree: true }),
});
