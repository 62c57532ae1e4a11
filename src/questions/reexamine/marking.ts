// The one judge of the interview round and the certificates: hand-in, answer card, report, review and the local service
// all ask it. Letters are compared as sets.
import { formatNumber } from '@/utils/dateUtils';
import { grouped, sum } from '@/utils/lists';
import {
  answerLetters,
  correctReexamineAnswer,
  isObjectiveQuestion,
  partsOf,
  takesSeveralLetters,
  type Part,
  type ReexamineQuestion,
} from './question';

/** "whole": all or nothing. "shares": some of the right letters, and no wrong one, earn their share. */
type Rule = 'whole' | 'shares';

/** How a page judges, and by what its report names the weak points. */
export interface Marking {
  rule: (question: ReexamineQuestion) => Rule;
  groupOf: (question: ReexamineQuestion) => string;
}

export const interviewMarking: Marking = { rule: () => 'whole', groupOf: ({ section }) => section };
export const certificateMarking: Marking = { rule: () => 'shares', groupOf: ({ examPoints }) => examPoints };

const markingOf = ({ courseType }: ReexamineQuestion) =>
  courseType === '管理类联考' ? interviewMarking : certificateMarking;

/** For questions of either kind: each is judged as its own course does. */
export const courseMarking: Marking = {
  rule: (question) => markingOf(question).rule(question),
  groupOf: (question) => markingOf(question).groupOf(question),
};

export interface MarkedQuestion<Question = ReexamineQuestion> {
  question: Question;
  /** From 0 to 1; undefined where only a teacher could tell. */
  score: number | undefined;
}

export type ScoredQuestion<Question = ReexamineQuestion> = MarkedQuestion<Question> & { score: number };

export const isPartRight = ({ given, right }: Part): boolean => correctReexamineAnswer(given, right);

/** Under either rule. One that was not answered is wrong; a subjective one never is. */
export const reexamineQuestionWrong = (question: ReexamineQuestion): boolean =>
  isObjectiveQuestion(question) && !partsOf(question).every(isPartRight);

export const hundredths = (value: number): number => Math.round(value * 100) / 100;

function shareOf({ given, right }: Part): number {
  const chosen = answerLetters(given).split('');
  return right && chosen.every((letter) => right.includes(letter)) ? chosen.length / right.length : 0;
}

export function scoreOf(question: ReexamineQuestion, rule: Rule): number | undefined {
  if (!isObjectiveQuestion(question)) return undefined;
  if (!reexamineQuestionWrong(question)) return 1;
  if (rule === 'whole' || !takesSeveralLetters(question)) return 0;
  const shares = partsOf(question).map(shareOf);
  const mean = sum(shares) / shares.length;
  return question.subproblem.length > 0 ? hundredths(mean) : mean;
}

export const markAnswers = (questions: ReexamineQuestion[], rule: Marking['rule']): MarkedQuestion[] =>
  questions.map((question) => ({ question, score: scoreOf(question, rule(question)) }));

export const scored = <Question>(marked: MarkedQuestion<Question>[]): ScoredQuestion<Question>[] =>
  marked.filter((one): one is ScoredQuestion<Question> => one.score !== undefined);

export interface AnswerResult {
  /** The subjective ones too. */
  allQueNum: number;
  /** The sum of the scores. */
  rightNum: number;
  /** A percentage with at most one decimal. */
  rightRate: number;
  sectionList: { section: string; allQueNum: number; rightNum: number; rightRate: string }[];
  /** "03分07秒" */
  useTime: string;
}

export function answerResult<Question>(
  marked: MarkedQuestion<Question>[],
  seconds: number,
  groupOf: (question: Question) => string,
): AnswerResult {
  const judged = scored(marked);
  const total = sum(judged.map(({ score }) => score));
  const groups = grouped(judged, ({ question }) => groupOf(question));
  return {
    allQueNum: marked.length,
    rightNum: hundredths(total),
    rightRate: judged.length > 0 ? Math.round((1000 * total) / judged.length) / 10 : 0,
    sectionList: groups.map(([section, those]) => {
      const rightNum = hundredths(sum(those.map(({ score }) => hundredths(score))));
      const rightRate = ((100 * rightNum) / those.length).toFixed(1);
      return { section, allQueNum: those.length, rightNum, rightRate };
    }),
    useTime: `${formatNumber(Math.floor(seconds / 60))}分${formatNumber(seconds % 60)}秒`,
  };
}
