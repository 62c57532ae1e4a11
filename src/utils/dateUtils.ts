// Dates as the app shows and sends them. All in China's time, wherever the phone or the service is: both must mean the
// same day by "today". A "time" is milliseconds since 1970.

const HOUR = 3_600_000;
/** China has one zone, and no summer time. */
const AHEAD_OF_UTC = 8 * HOUR;

/** The date and time in China. Months count from 1, weekdays from 0 for Sunday. */
export function inChina(date: Date) {
  const shifted = new Date(date.getTime() + AHEAD_OF_UTC);
  return {
    year: shifted.getUTCFullYear(),
    month: shifted.getUTCMonth() + 1,
    day: shifted.getUTCDate(),
    weekday: shifted.getUTCDay(),
    hours: shifted.getUTCHours(),
    minutes: shifted.getUTCMinutes(),
    seconds: shifted.getUTCSeconds(),
  };
}

/** The moment of this date and time in China. A value that is too large carries over: day 32 is in the next month. */
export const chinaDate = (
  year: number,
  month: number,
  day: number,
  hours = 0,
  minutes = 0,
  seconds = 0,
): Date => new Date(Date.UTC(year, month - 1, day, hours, minutes, seconds) - AHEAD_OF_UTC);

/** Two digits at least: 5 gives "05". */
export const formatNumber = (value: number | string): string => String(value).padStart(2, '0');

function day(date: Date, separator: string): string {
  const { year, month, day } = inChina(date);
  return [year, month, day].map(formatNumber).join(separator);
}

function minutes(date: Date): string {
  const { hours, minutes } = inChina(date);
  return [hours, minutes].map(formatNumber).join(':');
}

const seconds = (date: Date): string => `${minutes(date)}:${formatNumber(inChina(date).seconds)}`;

/** 2026/03/09 08:05:00 */
export const formatTime = (date: Date): string => `${day(date, '/')} ${seconds(date)}`;

/** 2026/03/09 */
export const formatTime1 = (date: Date): string => day(date, '/');

/** 2026-03-09 */
export const formatTime2 = (date: Date): string => day(date, '-');

export const GetNowTime = formatTime2;

/** Now, as 2026-03-09 08:05:00. */
export function ToDateTime(): string {
  const now = new Date();
  return `${day(now, '-')} ${seconds(now)}`;
}

/** 2026/03/09 08:05 */
export function TimertoDate(time: number): string {
  const date = new Date(time);
  return `${day(date, '/')} ${minutes(date)}`;
}

/** 2026-03-09 */
export const TimertoDate1 = (time: number): string => day(new Date(time), '-');

/** 2026-03-09 08:05 */
export function TimertoDate2(time: number): string {
  const date = new Date(time);
  return `${day(date, '-')} ${minutes(date)}`;
}

/** The same time of day, that many calendar days later. */
export const DateAddDay = (date: Date, days: number): Date => new Date(date.getTime() + days * 24 * HOUR);

/** How many days `to` lies after `from`. The result has a fraction if their times of day differ. */
export const daysBetween = (from: Date, to: Date): number => (to.getTime() - from.getTime()) / (24 * HOUR);

/** Reads "2026-03-09" and "2026-03-09 08:05:00", which is how the server sends times; also with "/". */
export function readDate(text: string): Date {
  const [year = NaN, month = NaN, day = NaN, hours, minutes, seconds] = text.match(/\d+/g)?.map(Number) ?? [];
  return chinaDate(year, month, day, hours, minutes, seconds);
}

/** The Monday of the date's week. */
export function FirstDayInThisWeek(date: Date | string): Date {
  const from = typeof date === 'string' ? readDate(date) : date;
  return DateAddDay(from, -((inChina(from).weekday + 6) % 7));
}

/** 138****0001 */
export const GetPhone = (phone: string): string => `${phone.slice(0, 3)}****${phone.slice(7, 11)}`;

interface WeekDay {
  year: number;
  month: number;
  day: number;
  week: string;
}

const WEEKDAYS = ['周日', '周一', '周二', '周三', '周四', '周五', '周六'];

/** Today and the ten days after it. */
export function weekDate(): { dayList: WeekDay[]; StartDate: string; EndDate: string } {
  const today = new Date();
  const dayIn = (days: number): WeekDay => {
    const { year, month, day, weekday } = inChina(DateAddDay(today, days));
    return { year, month, day, week: WEEKDAYS[weekday] ?? '' };
  };
  const name = ({ year, month, day }: WeekDay) => `${year}-${month}-${day}`;
  return {
    dayList: Array.from({ length: 11 }, (_, days) => dayIn(days)),
    StartDate: name(dayIn(0)),
    EndDate: name(dayIn(10)),
  };
}

/** The name of a value's built-in kind: "array", "date", "null", "number". */
export const type = (value: unknown): string =>
  Object.prototype.toString.call(value).slice(8, -1).toLowerCase();
