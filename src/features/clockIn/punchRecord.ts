// The records and rules of the early clock-in, as the app and the service both use them.
import { number, shape, text } from '@/api/read';
import { chinaDate, formatTime, inChina } from '@/utils/dateUtils';

export const readPunchRecord = shape({
  id: number,
  stuOpenid: text,
  stuName: text,
  avatar: text,
  points: number,
  /** The number of days with a clock-in. */
  accrueDays: number,
  /** The number of consecutive days up to the last clock-in, which may be long ago: see `streakOn`. */
  runningDays: number,
  /** The `clockInDayKey` of the last clock-in. */
  punchTimeStamp: number,
});
export type PunchRecord = ReturnType<typeof readPunchRecord>;

export const readPunchReminder = shape({
  id: number,
  stuName: text,
  stuOpenid: text,
  /** A time within the clock-in window, such as "06:30". */
  tipTime: text,
  /** The push id of the phone that is to be reminded. */
  cid: text,
});
export type PunchReminder = ReturnType<typeof readPunchReminder>;

export const ONE_DAY = 86_400_000;

export const clockInWindow = { min: '05:00', max: '08:00' };
export const outsideWindowText = '请在早上5:00-8:00期间完成打卡！';

/** A day is identified by the timestamp of its 06:00 in China. */
export function clockInDayKey(date: Date): number {
  const { year, month, day } = inChina(date);
  return chinaDate(year, month, day, 6).getTime();
}

/** The window includes the seconds 05:00:00 and 08:00:00. */
export function isInClockInWindow(date: Date): boolean {
  const time = formatTime(date).slice(-8);
  return time >= `${clockInWindow.min}:00` && time <= `${clockInWindow.max}:00`;
}

export type PunchFigures = Pick<PunchRecord, 'points' | 'accrueDays' | 'runningDays' | 'punchTimeStamp'>;

/** The streak as it stands on this day. It has ended once a day has passed without a clock-in. */
export const streakOn = (dayKey: number, record: PunchFigures | undefined): number =>
  record && record.punchTimeStamp >= dayKey - ONE_DAY ? record.runningDays : 0;

/** A student's figures after a clock-in. `earlier` is the number of students who clocked in before her on that day. */
export function afterClockIn(
  before: PunchFigures | undefined,
  dayKey: number,
  earlier: number,
): PunchFigures {
  return {
    points: (before?.points ?? 0) + (earlier <= 100 ? 10 : 5),
    accrueDays: (before?.accrueDays ?? 0) + 1,
    runningDays: streakOn(dayKey, before) + 1,
    punchTimeStamp: dayKey,
  };
}
