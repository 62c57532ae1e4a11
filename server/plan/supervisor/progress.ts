// How far a member has come with the exam points of a subject, and which questions should be asked next.
import { toTenths } from '@/questions/bank/figures';
import type { Call } from '../../call';
import type { Bank, Question } from '../../exam/banks/banks';
import { rightRate } from '../../exam/practice/marking';
import { latestAnswersTo, type LatestAnswers } from '../../exam/study/studyData';
import { placementTest } from '../../catalogue/supervisor/placementTest';
import { aiCourseById, supervisedBank, type AiLesson } from './aiCourses';
import { activeMember, type Member } from './members';
import { addDays } from './stages';

export interface PointProgress {
  name: string;
  /** The first lesson of the bound course that teaches the point, if there is one. */
  lesson: AiLesson | undefined;
  /** The number of the point's questions that the member has answered. */
  count: number;
  /** The point was missed in the placement test, and has not been practised since. */
  isMissed: boolean;
  /**
   * The share of right answers among the latest ones, from 0 to 1. A missed point has the rate 0, and any other point
   * that was never practised has none.
   */
  rate: number | undefined;
  /** The day of the latest answer, such as "2026-03-09". */
  lastDay: string | undefined;
}

export const latestAnswers = (call: Call, { userOpenid }: Member, bank: Bank): LatestAnswers =>
  latestAnswersTo(call, userOpenid, bank.all);

function missedInPlacement({ learningTestReport: report }: Member): string[] {
  const pointsAt = (questions: { examPoints: string }[], positions: number[] = []) =>
    positions.flatMap((position) => questions[position - 1]?.examPoints ?? []);
  return [
    ...pointsAt(placementTest.mathQue, report?.mathWrongQues),
    ...pointsAt(placementTest.logicQue, report?.logicWrongQues),
  ];
}

export const questionsOn = ({ questions }: Bank, points: string[]): Question[] =>
  questions.filter(({ examPoints }) => points.includes(examPoints));

/** The percentage of right answers among the latest ones to these questions, or undefined when none was answered. */
export function percentRight(questions: Question[], latest: LatestAnswers): number | undefined {
  const rate = rightRate(questions.flatMap(({ id }) => latest.get(id) ?? []));
  return rate === undefined ? undefined : toTenths(100 * rate);
}

/** Every exam point of the bank, in the bank's order. */
export function pointsIn(member: Member, bank: Bank, latest: LatestAnswers): PointProgress[] {
  const missed = missedInPlacement(member);
  const bound = member.subjectDaos.findLast(({ subject }) => subject === bank.name);
  const lessons = (bound && aiCourseById(bound.courseId)?.lessons) ?? [];
  return Object.keys(bank.examPoints).map((name) => {
    const given = questionsOn(bank, [name]).flatMap(({ id }) => latest.get(id) ?? []);
    const days = given.map(({ day }) => day).sort();
    const isMissed = missed.includes(name) && !given.some(({ id }) => id > (member.answersBeforeTest ?? 0));
    return {
      name,
      lesson: lessons.find(({ examPoints }) => examPoints.includes(name)),
      count: given.length,
      isMissed,
      rate: isMissed ? 0 : rightRate(given),
      lastDay: days.at(-1),
    };
  });
}

/** The calling member's progress with every exam point of "数学" or "逻辑". */
export function pointsOf(call: Call, subject: string): PointProgress[] {
  const member = activeMember(call);
  const bank = supervisedBank(subject);
  return pointsIn(member, bank, latestAnswers(call, member, bank));
}

/**
 * The points that were missed in the placement test come first. Points without a rate come after those with mistakes,
 * and before those without any.
 */
export const weakestFirst = (points: PointProgress[]): PointProgress[] =>
  points.toSorted(
    (one, other) =>
      Number(other.isMissed) - Number(one.isMissed) ||
      (one.rate ?? 1) - (other.rate ?? 1) ||
      one.count - other.count,
  );

/** The questions that the member has answered neither today nor yesterday. */
export function freshQuestions(questions: Question[], latest: LatestAnswers, today: string): Question[] {
  const yesterday = addDays(today, -1);
  return questions.filter(({ id }) => (latest.get(id)?.day ?? '') < yesterday);
}

const setSize = 5;
/** A practice on fewer questions is not worth a task. */
export const fewestQuestions = 2;

/**
 * Picks the questions of one practice. The exam points share them out by what the member has missed: a point of which she
 * knows nothing gets twice as many as one without a mistake. Of each point, unanswered questions come first, then those that
 * were answered longest ago. Those of today and yesterday are asked again only when there are no others.
 */
export function questionSet(
  pool: Question[],
  points: PointProgress[],
  latest: LatestAnswers,
  today: string,
): Question[] {
  const age = ({ id }: Question) => latest.get(id)?.id ?? 0;
  const fresh = freshQuestions(pool, latest, today);
  const questions = (fresh.length > 0 ? fresh : pool).toSorted((one, other) => age(one) - age(other));
  return weakestFirst(points)
    .flatMap(({ name, rate = 1 }) =>
      questions
        .filter(({ examPoints }) => examPoints === name)
        .map((question, place) => ({ question, claim: (2 - rate) / (place + 1) })),
    )
    .toSorted((one, other) => other.claim - one.claim)
    .slice(0, setSize)
    .map(({ question }) => question);
}
