// The mock exams. There are two series with one paper a week each. At any time, two papers are running, two are about
// to start, and the others are over. Everything about a paper is calculated from its id: its time, its questions, and
// the other candidates.
import { chinaDate, formatNumber, inChina } from '@/utils/dateUtils';
import { logicBank, mathBank, writingBank, type Question } from '../../exam/banks/banks';
import { timeText } from '../../time';
import { chance } from '../../chance';
import { essays, weakArguments } from './papersWriting';
import { sufficiency } from '../questions/question';

export interface PaperQuestion extends Question {
  /** The question's table in the bank and its id, such as "exam_que_select_math:123". */
  key: string;
  score: number;
}

export interface Paper {
  id: number;
  name: string;
  version: number;
  /** The duration in minutes. */
  totalTime: number;
  totalScore: number;
  /** The value is 1 if the questions come from the new bank. */
  examTag: 0 | 1;
  /** The value "compact-v1" asks for the short format of the hand-in. */
  submitFormat: string;
  category: string;
  subject: string;
  major: string;
  introduce: string;
  tips: string;
  paperDate: string;
  /** The time at which students who have booked the paper are reminded. */
  timeStamp: number;
  starts: Date;
  /** After this time, it is a past paper, which can still be taken. */
  ends: Date;
  questions: PaperQuestion[];
}

interface Form extends Pick<Paper, 'totalTime' | 'submitFormat' | 'category' | 'subject' | 'introduce'> {
  title: string;
  choose: (paperId: number) => PaperQuestion[];
}

const asked = (questions: Question[], table: string, score: number) =>
  questions.map((question) => ({ ...question, key: `${table}:${question.id}`, score }));

/** Chooses questions from the pool. The same paper always gets the same ones. */
export const some = (pool: Question[], count: number, paperId: number) =>
  pool.toSorted((one, other) => chance(one.id, paperId) - chance(other.id, paperId)).slice(0, count);

export const asksForConditions = ({ selectA }: Question) => selectA === sufficiency[0];

/** The problems come first, followed by the questions about sufficient conditions. */
const math = (solve: number, conditions: number, paperId: number) => {
  const solving = mathBank.questions.filter((question) => !asksForConditions(question));
  const judging = mathBank.questions.filter(asksForConditions);
  const questions = [...some(solving, solve, paperId), ...some(judging, conditions, paperId)];
  return asked(questions, 'exam_que_select_math', 3);
};

const logic = (count: number, paperId: number) =>
  asked(some(logicBank.questions, count, paperId), 'exam_que_select_logic', 2);

/** Returns one writing task of each kind. The tasks change every week. */
function writing(week: number) {
  const task = (first: number, count: number, score: number) => {
    const at = first + (week % count);
    return asked(writingBank.questions.slice(at, at + 1), 'exam_que_write_logic', score);
  };
  return [...task(0, weakArguments.length, 30), ...task(weakArguments.length, essays.length, 35)];
}

const fullMock: Form = {
  title: '管综全真模考',
  totalTime: 180,
  submitFormat: '',
  category: '模考',
  subject: '管综综合',
  introduce: '数学25题、逻辑30题、写作2题，题型与分值同正式考试',
  choose: (paperId) => [...math(15, 10, paperId), ...logic(30, paperId), ...writing(weekOf(paperId))],
};

const weeklyTests: Form[] = [
  {
    title: '管综数学周测',
    totalTime: 60,
    submitFormat: '',
    category: '周测',
    subject: '管综数学',
    introduce: '问题求解15题，条件充分性判断10题',
    choose: (paperId) => math(15, 10, paperId),
  },
  {
    title: '管综逻辑周测',
    totalTime: 55,
    submitFormat: 'compact-v1',
    category: '周测',
    subject: '管综逻辑',
    introduce: '逻辑推理30题',
    choose: (paperId) => logic(30, paperId),
  },
  {
    title: '管综阶段测试',
    totalTime: 120,
    submitFormat: 'compact-v1',
    category: '阶段测试',
    subject: '管综综合',
    introduce: '数学25题，逻辑30题，检验一个阶段的复习',
    choose: (paperId) => [...math(15, 10, paperId), ...logic(30, paperId)],
  },
];

/** The full exams start on Saturday mornings, and the tests on Wednesday evenings. */
const series = [
  { day: 5, hours: 8, minutes: 30, formOf: () => fullMock },
  { day: 2, hours: 19, minutes: 0, formOf: (week: number) => weeklyTests[week % 3] },
];

const idOf = (week: number, which: number) => week * 10 + which + 1;
const weekOf = (paperId: number) => Math.floor(paperId / 10);

/** The weeks are counted from the first Monday of 2024. */
const startOf = (week: number, which: number) => {
  const { day, hours, minutes } = series[which] ?? { day: 0, hours: 0, minutes: 0 };
  return chinaDate(2024, 1, 1 + 7 * week + day, hours, minutes);
};

const ordinal = (date: Date) =>
  1 + Math.floor((date.getTime() - chinaDate(inChina(date).year, 1, 1).getTime()) / (7 * 86_400_000));

const quarter = 15 * 60_000;

const composed = new Map<number, Paper>();

export function paperOf(id: number): Paper | undefined {
  const paper = composed.get(id) ?? compose(id);
  if (paper) composed.set(id, paper);
  return paper;
}

/** The last week whose papers are announced. */
const lastWeek = (now: Date) => 2 + Math.floor((now.getTime() - startOf(0, 0).getTime()) / (7 * 86_400_000));

/**
 * Returns the paper with an id from a request. Papers of the distant future are refused, because each composed paper
 * stays in memory.
 */
export const announcedPaper = (id: number, now: Date): Paper | undefined =>
  weekOf(id) <= lastWeek(now) ? paperOf(id) : undefined;

function compose(id: number): Paper | undefined {
  const week = weekOf(id);
  const which = (id % 10) - 1;
  const form = week > 0 ? series[which]?.formOf(week) : undefined;
  if (!form) return undefined;
  const { title, choose, ...others } = form;
  const questions = choose(id);
  const starts = startOf(week, which);
  return {
    ...others,
    id,
    name: `${title}第${formatNumber(ordinal(starts))}场`,
    version: 1,
    totalScore: questions.reduce((sum, { score }) => sum + score, 0),
    examTag: 1,
    major: '会计、审计、图书情报、工商管理',
    tips: `请准备好草稿纸，一次做完，中途计时不会暂停。${
      questions.some(({ queType }) => queType === '写作题') ? '写作请写在纸上，拍照上传。' : ''
    }交卷后立即出选择题成绩。`,
    paperDate: timeText(starts),
    timeStamp: starts.getTime() - quarter,
    starts,
    ends: startOf(week + 1, which),
    questions,
  };
}

/** Returns, for each series, the next paper, the running one, and those of the `back` weeks before it. */
export function papersAround(now: Date, back: number): Paper[] {
  const around = Array.from({ length: back + 4 }, (_, ago) => lastWeek(now) - ago);
  return series.flatMap((_, which) => {
    const papers = around.flatMap((week) => paperOf(idOf(week, which)) ?? []);
    const running = papers.findIndex(({ starts }) => starts <= now);
    return papers.slice(Math.max(0, running - 1), running + 1 + back);
  });
}

export interface Candidate {
  /** The score in the choice questions. */
  selectScore: number;
  paperScore: number;
}

interface Other extends Candidate {
  /** The candidate's number in the paper. */
  sample: number;
}

const others = new Map<number, Other[]>();

/** Returns the scores of the paper's other candidates, who have no accounts. */
export function othersIn(paper: Paper): Other[] {
  const known = others.get(paper.id) ?? inventOthers(paper);
  others.set(paper.id, known);
  return known;
}

function inventOthers({ id, questions }: Paper): Other[] {
  const points = (written: boolean) =>
    questions
      .filter(({ queType }) => (queType === '写作题') === written)
      .reduce((sum, { score }) => sum + score, 0);
  return Array.from({ length: 400 + Math.floor(900 * chance(id)) }, (_, index) => {
    const ability = (chance(id + index, 1) + chance(id + index, 2) + chance(id + index, 3)) / 3;
    const selectScore = Math.round(points(false) * (0.3 + 0.68 * ability));
    const written = Math.round(points(true) * (0.4 + 0.35 * chance(id + index, 4)));
    return { sample: index, selectScore, paperScore: selectScore + written };
  });
}

const familyNames = '王李张刘陈杨黄赵吴周徐孙马朱胡郭何高罗郑梁谢宋唐许韩冯邓曹彭曾肖田董袁潘于';
const givenNames =
  '子墨 雨桐 浩然 欣怡 一诺 思远 嘉宁 可 明轩 若曦 书瑶 景行 悦 安然 博文 清越 亦辰 诗涵 航 语嫣 泽宇 晓棠 沐阳'.split(
    ' ',
  );

/** Returns the name and the picture of another candidate. */
export const candidateOf = (index: number) => ({
  userNickName: `${familyNames.charAt(index % familyNames.length)}${givenNames[index % givenNames.length] ?? ''}`,
  avatar: index % 8 === 7 ? '' : `/static/sample/avatar-${index % 8}.svg`,
});
