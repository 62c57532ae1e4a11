// How far a member has come with the exam points of a subject, and which questions should be asked next.
import { toTenths } from '@/questions/bank/figures';
import type { Call } from '../../call';
import type { Bank, Question } from '../../exam/banks/banks';
import { rightRate, type Answer } from '../../exam/practice/marking';
import { latestOf, studyRecords } from '../../exam/study/studyData';
import { placementTest } from '../../samples/supervisor/placementTest';
import { aiCourseById, supervisedBank, type AiLesson } from './aiCourses';
import { activeMember, type Member } from './members';

interface PointProgress {
  name: string;
  /** The first lesson of the bound course that teaches the point, if there is one. */
  lesson: AiLesson | undefined;
  /** The number of the point's questions that the member has answered. */
  count: number;
  /**
   * The share of right answers among the latest ones, from 0 to 1. A point that was never practised has no rate, unless
   * it was missed in the placement test: then its rate is 0.
   */
  rate: number | undefined;
  /** The day of the latest answer, such as "2026-03-09". */
  lastDay: string | undefined;
}

/** The latest answer to each question, by the question's id. */
export type LatestAnswers = Map<number, Answer>;

export const latestAnswers = (call: Call, { userOpenid }: Member, bank: Bank): LatestAnswers =>
  latestOf(studyRecords(call).answers.where({ userOpenid, bank: bank.name }));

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
    return {
      name,
      lesson: lessons.find(({ examPoints }) => examPoints.includes(name)),
      count: given.length,
      rate: rightRate(given) ?? (missed.includes(name) ? 0 : undefined),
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

/** Points without a rate come after those with mistakes, and before those without any. */
export const weakestFirst = (points: PointProgress[]): PointProgress[] =>
  points.toSorted((one, other) => (one.rate ?? 1) - (other.rate ?? 1) || one.count - other.count);

const setSize = 5;

/** Picks the questions of one practice: unanswered ones first, then those that were answered longest ago. */
export function questionSet(pool: Question[], latest: LatestAnswers): Question[] {
  const age = ({ id }: Question) => latest.get(id)?.id ?? 0;
  return pool.toSorted((one, other) => age(one) - age(other)).slice(0, setSize);
}
