// The times that stand between the messages of a chat, in China's time.
import { DateAddDay, formatTime2, inChina, TimertoDate2 } from '@/utils/dateUtils';

/** Gives the text above a message, or none. `before` is the time of the message before it. */
export type TimeMark = (time: number, before: number | undefined) => string;

const PAUSE = 300_000;

/** "03-07 09:05" above every message. */
export const everyTime: TimeMark = (time) => TimertoDate2(time).slice(5);

/** A divider after each pause of more than five minutes. */
export const afterPauses: TimeMark = (time, before) => {
  if (before !== undefined && time - before <= PAUSE) return '';
  const now = new Date();
  const [date = '', minute = ''] = TimertoDate2(time).split(' ');
  if (date >= formatTime2(now)) return minute;
  if (date === formatTime2(DateAddDay(now, -1))) return `昨天 ${minute}`;
  const { year, month, day } = inChina(new Date(time));
  return `${year === inChina(now).year ? '' : `${year}年`}${month}月${day}日 ${minute}`;
};
