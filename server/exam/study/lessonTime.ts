// Study time without questions: in a classroom, or on a lesson or the notes of a daily plan. Every moment counts once, on
// its own day, however often and from however many phones it is reported.
import { DateAddDay, formatTime2, readDate } from '@/utils/dateUtils';
import { sum } from '@/utils/lists';
import type { Call } from '../../call';
import { cappedSeconds, longestExam } from '../../limits';
import { kind, type Stored } from '../../records';
import { pastMomentIn } from '../../sentDates';
import { atTime } from '../../time';

/** Both times are in ms. */
type Period = [from: number, to: number];

interface Periods {
  lessons: Period[];
  /** When the student answered questions, with a period for each hand-in. That time counts with her answers. */
  exercises: Period[];
}

/** What a student has done on one day. */
interface LessonTime extends Stored, Periods {
  userOpenid: string;
  day: string;
  /** What the lessons last without the exercises that were answered meanwhile. */
  seconds: number;
}

/** A phone can claim any day that has passed, and a classroom may stay open overnight, but nobody studies longer. */
const mostSeconds = 16 * 3600;

export const lessonTimes = kind<LessonTime>('lessonTime', undefined, ['day']);

/** Joins a period with those that it overlaps or touches. */
function joined(periods: Period[], added: Period): Period[] {
  const isApart = ([from, to]: Period) => to < added[0] || from > added[1];
  const met = [added, ...periods.filter((period) => !isApart(period))];
  const whole: Period = [Math.min(...met.map(([from]) => from)), Math.max(...met.map(([, to]) => to))];
  return [...periods.filter(isApart), whole];
}

/** The time that lies in either list, as periods that don't overlap. */
const union = (periods: Period[], others: Period[]): Period[] => others.reduce(joined, periods);

const secondsIn = (periods: Period[]) => sum(periods.map(([from, to]) => to - from)) / 1000;

/**
 * An exercise was answered during a lesson if it was handed in then. Any other may have been begun on an earlier day, and
 * takes nothing from the lesson that went before it.
 */
function secondsOfLessons({ lessons, exercises }: Periods): number {
  const duringLessons = exercises.filter(([, handedIn]) =>
    lessons.some(([from, to]) => from <= handedIn && handedIn <= to),
  );
  const lasted = secondsIn(union(lessons, duringLessons)) - secondsIn(union([], duringLessons));
  return Math.min(mostSeconds, Math.round(lasted));
}

const periodsOn = (call: Call, userOpenid: string, day: string) =>
  call.records(lessonTimes).find({ userOpenid, day });

/** Returns by how many seconds the lesson time has grown. A period that passes midnight is divided between its days. */
function addPeriod(call: Call, userOpenid: string, among: keyof Periods, [from, to]: Period): number {
  if (from >= to) return 0;
  const day = formatTime2(new Date(from));
  const midnight = DateAddDay(readDate(day), 1).getTime();
  const known = periodsOn(call, userOpenid, day);
  const periods: Periods = { lessons: known?.lessons ?? [], exercises: known?.exercises ?? [] };
  const added: Period = [from, Math.min(to, midnight)];
  periods[among] = among === 'lessons' ? joined(periods.lessons, added) : [...periods.exercises, added];
  const seconds = secondsOfLessons(periods);
  if (known) call.records(lessonTimes).change(known.id, { ...periods, seconds });
  else call.records(lessonTimes).add({ userOpenid, day, ...periods, seconds });
  return seconds - (known?.seconds ?? 0) + addPeriod(call, userOpenid, among, [midnight, to]);
}

/** The end of the latest period of today, or the beginning of the day. */
function latestToday(call: Call, userOpenid: string): number {
  const { lessons = [] } = periodsOn(call, userOpenid, formatTime2(call.now)) ?? {};
  return Math.max(atTime(call.now, 0).getTime(), ...lessons.map(([, to]) => to));
}

/**
 * Adds time to a student's lessons, and returns the seconds that are new. A phone that had no network says in the
 * request's `endedAt` when that time ended, in ms. Without it, the time has ended now, and began after the latest period
 * of today.
 */
export function addStudyTime(call: Call, userOpenid: string, reported: number): number {
  const to = pastMomentIn(call, 'endedAt');
  const from = to - 1000 * reported;
  const earliest = call.has('endedAt') ? from : latestToday(call, userOpenid);
  return Math.max(0, addPeriod(call, userOpenid, 'lessons', [Math.max(earliest, from), to]));
}

/** The seconds of questions that were handed in since a time, in ms. What was answered before it does not count. */
function exerciseSecondsSince(call: Call, userOpenid: string, since: number): number {
  const days = new Set([new Date(since), call.now].map(formatTime2));
  const periods = [...days].flatMap((day) => periodsOn(call, userOpenid, day)?.exercises ?? []);
  return secondsIn(periods.filter(([, to]) => to > since).map(([from, to]) => [Math.max(from, since), to]));
}

/**
 * Returns how many of the reported seconds count for the questions that are handed in now: within four hours, nobody can
 * have answered questions for longer than that. The same seconds do not count as time in the open classroom too.
 */
export function addExerciseTime(call: Call, userOpenid: string, reported: number): number {
  const now = call.now.getTime();
  const before = exerciseSecondsSince(call, userOpenid, now - 1000 * longestExam);
  const seconds = cappedSeconds(reported, longestExam - before);
  addPeriod(call, userOpenid, 'exercises', [now - 1000 * seconds, now]);
  return seconds;
}
