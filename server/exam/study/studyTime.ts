// How long a student has studied: in a classroom, on her daily plan, or answering questions. Every moment counts once, on
// its own day, however often and from however many phones it is reported.
import type { Period } from '@/questions/bank/timing';
import { DateAddDay, formatTime2, readDate } from '@/utils/dateUtils';
import { grouped, sum } from '@/utils/lists';
import type { Call } from '../../call';
import { longestExam } from '../../limits';
import { kind, type Stored } from '../../records';
import { sampleStudyDays } from '../../samples/practice/studyDays';
import { pastMomentIn } from '../../sentDates';
import { secondsPassedOf } from '../../time';

export interface StudyDay extends Stored {
  userOpenid: string;
  day: string;
  /** When she studied. The samples have none, only their seconds. */
  periods: Period[];
  seconds: number;
}

/** A phone can claim any day that has passed, but nobody studies longer. */
const mostSeconds = 16 * 3600;

export const studyDays = kind<StudyDay>('studyDay', sampleStudyDays, [
  ['userOpenid', 'day'],
  ['day', 'userOpenid', 'seconds'],
]);

/** A phone times each question by itself, which leaves some milliseconds between them. */
const shortestBreak = 5000;

/** Joins the periods that overlap or follow each other without a break. The earliest comes first. */
function joined(periods: Period[]): Period[] {
  const whole: Period[] = [];
  for (const [from, to] of periods.toSorted(([one], [other]) => one - other)) {
    const last = whole.at(-1);
    if (last && from < last[1] + shortestBreak) last[1] = Math.max(last[1], to);
    else whole.push([from, to]);
  }
  return whole;
}

export const secondsIn = (periods: Period[]) => sum(periods.map(([from, to]) => to - from)) / 1000;

/** Divides a period that passes midnight between its days. */
function partsOf([from, to]: Period): { day: string; part: Period }[] {
  if (from >= to) return [];
  const day = formatTime2(new Date(from));
  const midnight = DateAddDay(readDate(day), 1).getTime();
  return [{ day, part: [from, Math.min(to, midnight)] }, ...partsOf([midnight, to])];
}

/** Returns by how many seconds the study time has grown. */
function addPeriods(call: Call, userOpenid: string, added: Period[]): number {
  const days = call.records(studyDays);
  const growth = grouped(added.flatMap(partsOf), ({ day }) => day).map(([day, parts]) => {
    const { periods: before = [], seconds: known = 0 } = days.find({ userOpenid, day }) ?? {};
    const periods = joined([...before, ...parts.map(({ part }) => part)]);
    const seconds = Math.min(mostSeconds, Math.round(known + secondsIn(periods) - secondsIn(before)));
    days.put({ userOpenid, day }, { userOpenid, day, periods, seconds });
    return Math.max(0, seconds - known);
  });
  return sum(growth);
}

/**
 * Adds time that a phone has reported, and returns the seconds that are new. A phone that had no network says in the
 * request's `endedAt` when that time ended, in ms. Without it, the time has ended now.
 */
export function addStudyTime(call: Call, userOpenid: string, reported: number): number {
  const to = pastMomentIn(call, 'endedAt');
  return addPeriods(call, userOpenid, [[to - 1000 * reported, to]]);
}

/** Nobody interrupts the work of one hand-in more often. Each part takes the service some time. */
const mostParts = 100;

/**
 * Adds the time of one hand-in, which is no longer than an exam. The latest time comes first, because that of earlier visits
 * was counted when they ended.
 */
export function addHandIn(call: Call, userOpenid: string, periods: Period[]): void {
  let left = 1000 * longestExam;
  const counted = joined(periods)
    .slice(-mostParts)
    .reverse()
    .map(([from, to]): Period => {
      const start = Math.max(from, to - left);
      left -= to - start;
      return [start, to];
    });
  addPeriods(call, userOpenid, counted);
}

/** The minutes that the student has studied on a day such as "2026-03-09". */
export function minutesOn(call: Call, userOpenid: string, day: string): number {
  const { seconds = 0 } = call.records(studyDays).find({ userOpenid, day }) ?? {};
  return Math.round(Math.min(seconds, secondsPassedOf(day, call.now)) / 60);
}
