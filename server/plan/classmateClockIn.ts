// The early clock-ins of the classmates who fill the ranking.
import {
  afterClockIn,
  clockInDayKey,
  ONE_DAY,
  type PunchFigures,
  type PunchRecord,
} from '@/features/clockIn/punchRecord';
import { chance } from '../chance';

export interface ClockIn extends PunchRecord {
  /** The timestamp of the last clock-in, which decides between equal points. */
  at: number;
}

export interface EarlyRiser {
  id: number;
  stuName: string;
  /** The day key of the first clock-in. It is stored, so that a classmate's points never fall. */
  firstDay: number;
}

/** A classmate's record on the day of `now`. The days on which they clock in follow from the date alone. */
export function classmateClockIn({ id, stuName, firstDay }: EarlyRiser, now: Date): ClockIn {
  const zeal = 0.35 + 0.6 * chance(id, 3);
  const today = clockInDayKey(now);
  let figures: PunchFigures = afterClockIn(undefined, firstDay, 0);
  for (let day = firstDay + ONE_DAY; day <= today; day += ONE_DAY) {
    if (chance(Math.floor(day / ONE_DAY), id) < zeal) figures = afterClockIn(figures, day, 0);
  }
  return {
    // The id is negative, so that it differs from that of every stored record.
    id: -id,
    stuOpenid: `classmate-${id}`,
    stuName,
    avatar: id % 5 === 0 ? '' : `/static/sample/avatar-${1 + (id % 6)}.svg`,
    ...figures,
    at: figures.punchTimeStamp + Math.round(3_600_000 * (3 * chance(id, 4) - 1)),
  };
}
