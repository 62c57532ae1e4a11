// Judges all answers of the interview round and the certificates, for the app and the local service. The order of the
// letters does not matter.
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

/**
 * With the rule "whole", an answer is either right or wrong. With "shares", some of the right letters earn a share, if
 * no wrong letter was chosen.
 */
type Rule = 'whole' | 'shares';

/** The rule by which a page judges its questions, and the groups for which its report shows the accuracy. */
export interface Marking {
  rule: (question: ReexamineQuestion) => Rule;
  groupOf: (question: ReexamineQuestion) => string;
}

export const interviewMarking: Marking = { rule: () => 'whole', groupOf: ({ section }) => section };
export const certificateMarking: Marking = { rule: () => 'shares', groupOf: ({ examPoints }) => examPoints };

const markingOf = ({ courseType }: ReexamineQuestion) =>
  courseType === '管理类联考' ? interviewMarking : certificateMarking;

/** Judges each question by the rule of its own course. Pages with questions from different courses need this. */
export const courseMarking: Marking = {
  rule: (question) => markingOf(question).rule(question),
  groupOf: (question) => markingOf(question).groupOf(question),
};

export interface MarkedQuestion<Question = ReexamineQuestion> {
  question: Question;
  /** The score from 0 to 1. It is undefined if only a teacher can judge the answer. */
  score: number | undefined;
}

export type ScoredQuestion<Question = ReexamineQuestion> = MarkedQuestion<Question> & { score: number };

export const isPartRight = ({ given, right }: Part): boolean => correctReexamineAnswer(given, right);

/**
 * An objective question without an answer is wrong, and a written question never is. Partly right answers are wrong
 * under both rules.
 */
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
  /** The number of all questions, including the written ones. */
  allQueNum: number;
  /** The sum of the scores. */
  rightNum: number;
  /** A percentage with at most one decimal. */
  rightRate: number;
  sectionList: { section: string; allQueNum: number; rightNum: number; rightRate: string }[];
  /** A formatted duration, such as "03分07秒". */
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
