// Dates as the app shows and sends them. All in the phone's local time; a "time" is milliseconds since 1970.

/** Two digits at least: 5 gives "05". */
export const formatNumber = (value: number | string): string => String(value).padStart(2, '0');

const day = (date: Date, separator: string): string =>
  [date.getFullYear(), date.getMonth() + 1, date.getDate()].map(formatNumber).join(separator);

const minutes = (date: Date): string => [date.getHours(), date.getMinutes()].map(formatNumber).join(':');

const seconds = (date: Date): string => `${minutes(date)}:${formatNumber(date.getSeconds())}`;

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
export function DateAddDay(date: Date, days: number): Date {
  const later = new Date(date);
  later.setDate(later.getDate() + days);
  return later;
}

/** Reads "2026-03-09" and "2026-03-09 08:05:00", which is how the server sends times. */
export function readDate(text: string): Date {
  // With "-" a text without a time of day would be taken for UTC, and some phones refuse one with it.
  return new Date(text.replaceAll('-', '/'));
}

/** The Monday of the date's week. */
export function FirstDayInThisWeek(date: Date | string): Date {
  const from = typeof date === 'string' ? readDate(date) : date;
  return DateAddDay(from, -((from.getDay() + 6) % 7));
}

/** 138****0001 */
export const GetPhone = (phone: string): string => `${phone.slice(0, 3)}****${phone.slice(7, 11)}`;

export interface WeekDay {
  year: number;
  month: number;
  day: number;
  week: string;
}

const WEEKDAYS = ['周日', '周一', '周二', '周三', '周四', '周五', '周六'];

/** Today and the ten days after it. */
export function weekDate(): { dayList: WeekDay[]; StartDate: string; EndDate: string } {
  const today = new Date();
  const dates = Array.from({ length: 11 }, (_, days) => DateAddDay(today, days));
  const name = (date: Date) => `${date.getFullYear()}-${date.getMonth() + 1}-${date.getDate()}`;
  return {
    dayList: dates.map((date) => ({
      year: date.getFullYear(),
      month: date.getMonth() + 1,
      day: date.getDate(),
      week: WEEKDAYS[date.getDay()] ?? '',
    })),
    StartDate: name(today),
    EndDate: name(DateAddDay(today, 10)),
  };
}

/** The name of a value's built-in kind: "array", "date", "null", "number". */
export const type = (value: unknown): string =>
  Object.prototype.toString.call(value).slice(8, -1).toLowerCase();
