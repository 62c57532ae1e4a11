// Today in China, as a calendar sheet shows it: the date, the weekday and the lunar date.
import { chinaDate, daysBetween, inChina } from '@/utils/dateUtils';

const englishDays = ['Sunday', 'Monday', 'Tuesday', 'Wednesday', 'Thursday', 'Friday', 'Saturday'];

export function getWeekByDate() {
  const { year, month, day, weekday } = inChina(new Date());
  return {
    chineseDay: `星期${'日一二三四五六'.charAt(weekday)}`,
    EnglishDay: englishDays[weekday] ?? '',
    nowYear: year,
    nowMonth: month,
    nowDay: day,
  };
}

/**
 * The lunar years 1900 to 2049. The lowest four bits name the month that is repeated as a leap month. The next twelve,
 * from the highest down, are set for the months with 30 days instead of 29, and the bit above them for such a leap month.
 * `Intl` has a Chinese calendar too, but it is a day off at the New Year of 2027 and of 2030.
 */
// prettier-ignore
const lunarYears = [
  0x04bd8, 0x04ae0, 0x0a570, 0x054d5, 0x0d260, 0x0d950, 0x16554, 0x056a0, 0x09ad0, 0x055d2,
  0x04ae0, 0x0a5b6, 0x0a4d0, 0x0d250, 0x1d255, 0x0b540, 0x0d6a0, 0x0ada2, 0x095b0, 0x14977,
  0x04970, 0x0a4b0, 0x0b4b5, 0x06a50, 0x06d40, 0x1ab54, 0x02b60, 0x09570, 0x052f2, 0x04970,
  0x06566, 0x0d4a0, 0x0ea50, 0x16a95, 0x05ad0, 0x02b60, 0x186e3, 0x092e0, 0x1c8d7, 0x0c950,
  0x0d4a0, 0x1d8a6, 0x0b550, 0x056a0, 0x1a5b4, 0x025d0, 0x092d0, 0x0d2b2, 0x0a950, 0x0b557,
  0x06ca0, 0x0b550, 0x15355, 0x04da0, 0x0a5b0, 0x14573, 0x052b0, 0x0a9a8, 0x0e950, 0x06aa0,
  0x0aea6, 0x0ab50, 0x04b60, 0x0aae4, 0x0a570, 0x05260, 0x0f263, 0x0d950, 0x05b57, 0x056a0,
  0x096d0, 0x04dd5, 0x04ad0, 0x0a4d0, 0x0d4d4, 0x0d250, 0x0d558, 0x0b540, 0x0b6a0, 0x195a6,
  0x095b0, 0x049b0, 0x0a974, 0x0a4b0, 0x0b27a, 0x06a50, 0x06d40, 0x0af46, 0x0ab60, 0x09570,
  0x04af5, 0x04970, 0x064b0, 0x074a3, 0x0ea50, 0x06b58, 0x05ac0, 0x0ab60, 0x096d5, 0x092e0,
  0x0c960, 0x0d954, 0x0d4a0, 0x0da50, 0x07552, 0x056a0, 0x0abb7, 0x025d0, 0x092d0, 0x0cab5,
  0x0a950, 0x0b4a0, 0x0baa4, 0x0ad50, 0x055d9, 0x04ba0, 0x0a5b0, 0x15176, 0x052b0, 0x0a930,
  0x07954, 0x06aa0, 0x0ad50, 0x05b52, 0x04b60, 0x0a6e6, 0x0a4e0, 0x0d260, 0x0ea65, 0x0d530,
  0x05aa0, 0x076a3, 0x096d0, 0x04afb, 0x04ad0, 0x0a4d0, 0x1d0b6, 0x0d250, 0x0d520, 0x0dd45,
  0x0b5a0, 0x056d0, 0x055b2, 0x049b0, 0x0a577, 0x0a4b0, 0x0aa50, 0x1b255, 0x06d20, 0x0ada0,
];

const firstLunarDay = chinaDate(1900, 1, 31);
const numerals = ['一', '二', '三', '四', '五', '六', '七', '八', '九', '十', '十一', '十二'];

/** A leap month has the name of the month that it repeats. */
function monthsOf(year: number): { name: string; days: number }[] {
  const daysBy = (bit: number) => (year & bit ? 30 : 29);
  return numerals.flatMap((name, index) => [
    { name, days: daysBy(0x8000 >> index) },
    ...((year & 0xf) === index + 1 ? [{ name, days: daysBy(0x10000) }] : []),
  ]);
}

function lunarDayText(day: number): string {
  if (day === 20) return '二十';
  if (day === 30) return '三十';
  return '初十廿'.charAt(Math.floor((day - 1) / 10)) + (numerals[(day - 1) % 10] ?? '');
}

/** Today's lunar month and day, such as "八月十五". The text is empty for a date that the table does not cover. */
export function getLunarDate(): string {
  let days = Math.floor(daysBetween(firstLunarDay, new Date()));
  if (days < 0) return '';
  for (const month of lunarYears.flatMap(monthsOf)) {
    if (days < month.days) return `${month.name}月${lunarDayText(days + 1)}`;
    days -= month.days;
  }
  return '';
}
