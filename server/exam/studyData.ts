// What students did: one record a practice that was handed in, and one a question in it. All progress, statistics and
// rankings follow from these two. A question counts once, with its latest answer.
import type { OptionLetter } from '@/questions/question';
import type { PracticeReportData } from '@/questions/report';
import { formatNumber } from '@/utils/dateUtils';
import { kind, type Stored } from '../records';
import { timeText } from '../time';
import type { Bank, Question } from './banks';

export interface Practice extends Stored {
  userOpenid: string;
  /** Chosen by the phone: sent again, it is the same practice. */
  sessionId: string;
  bank: string;
  seconds: number;
  reply: { report: PracticeReportData; answers: { queId: number; rightAnswer: string }[] };
  createTime: string;
}

export interface Answer extends Stored {
  userOpenid: string;
  practice: number;
  bank: string;
  queId: number;
  letter: string;
  right: boolean;
  seconds: number;
  /** 2026-03-09 */
  day: string;
}

export const practices = kind<Practice>('practice', undefined, ['userOpenid']);
export const answers = kind<Answer>('answer', undefined, ['userOpenid', 'practice', 'day']);

/** What a student gave as an answer, and how long it took. */
export interface Given {
  question: Question;
  letter: OptionLetter;
  seconds: number;
}

const isRight = ({ question, letter }: Given) => letter === question.rightAnswer;

/** The items under their common names, in the order in which those first occur. */
export function grouped<Item>(
  items: Item[],
  nameOf: (item: Item) => string,
): [name: string, items: Item[]][] {
  const groups = new Map<string, Item[]>();
  for (const item of items) {
    const name = nameOf(item);
    const group = groups.get(name);
    if (group) group.push(item);
    else groups.set(name, [item]);
  }
  return [...groups];
}

/** Logic is taught by exam point, everything else by section. */
const topicOf = ({ question }: Given) =>
  (question.subject === '逻辑' ? question.examPoints : question.section) || '未分类';

function reportOf(given: Given[], seconds: number): PracticeReportData {
  const rightNum = given.filter(isRight).length;
  return {
    rightNum,
    allQueNum: given.length,
    rightRate: rightNum / given.length,
    useTime: `${Math.floor(seconds / 60)}分${formatNumber(seconds % 60)}秒`,
    sectionList: grouped(given, topicOf).map(([section, those]) => {
      const right = those.filter(isRight).length;
      return {
        section,
        allQueNum: those.length,
        rightNum: right,
        rightRate: ((100 * right) / those.length).toFixed(1),
      };
    }),
  };
}

/** The record of a practice that is handed in now. */
export function practiceOf(
  userOpenid: string,
  sessionId: string,
  bank: Bank,
  given: Given[],
  now: Date,
): Omit<Practice, 'id'> {
  const seconds = given.reduce((total, one) => total + one.seconds, 0);
  return {
    userOpenid,
    sessionId,
    bank: bank.name,
    seconds,
    reply: {
      report: reportOf(given, seconds),
      answers: given.map(({ question }) => ({ queId: question.id, rightAnswer: question.rightAnswer })),
    },
    createTime: timeText(now),
  };
}

export const answersOf = (practice: Practice, given: Given[]): Omit<Answer, 'id'>[] =>
  given.map((one) => ({
    userOpenid: practice.userOpenid,
    practice: practice.id,
    bank: practice.bank,
    queId: one.question.id,
    letter: one.letter,
    right: isRight(one),
    seconds: one.seconds,
    day: practice.createTime.slice(0, 10),
  }));

/** The latest answer to each question; the answers come with the newest first. */
export const latestOf = (given: Answer[]) =>
  new Map(given.toReversed().map((answer) => [answer.queId, answer]));

/** right ÷ answered; undefined without an answer. */
export const rightRate = (given: Answer[]) =>
  given.length > 0 ? given.filter(({ right }) => right).length / given.length : undefined;
