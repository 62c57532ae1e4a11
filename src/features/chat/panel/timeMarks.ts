// The times that stand between the messages of a chat, in China's time.
import { DateAddDay, formatTime2, readDate, TimertoDate2 } from '@/utils/dateUtils';

/** Gives the text above a message, or none. `before` is the time of the message before it. */
export type TimeMark = (time: number, before: number | undefined) => string;

const PAUSE = 300_000;

/** "03-07 09:05" above every message. */
export const everyTime: TimeMark = (time) => TimertoDate2(time).slice(5);

/** A divider after each pause of more than five minutes. `today` is a date such as "2026-03-09". */
export const afterPauses =
  (today: string): TimeMark =>
  (time, before) => {
    if (before !== undefined && time - before <= PAUSE) return '';
    const [date = '', minute = ''] = TimertoDate2(time).split(' ');
    if (date >= today) return minute;
    if (date === formatTime2(DateAddDay(readDate(today), -1))) return `昨天 ${minute}`;
    const [year = '', month, day] = date.split('-');
    return `${today.startsWith(year) ? '' : `${year}年`}${Number(month)}月${Number(day)}日 ${minute}`;
  };
