/*
 * Checks the date, decimal and page argument helpers against fixed results. Calls written inside a
 * table run while the tests are being collected, before any hook or faked clock, so `weekDate`,
 * which depends on today, is called within a test under a frozen clock. The date tests share
 * `date`, so no helper may change it.
 */
import { afterEach, describe, expect, it, vi } from 'vitest';
import * as dates from './dateUtils';
import { addPrecision, divPrecision, mulPrecision, subPrecision } from './decimalUtils';
import { jsonArg } from './json';
import { pageUrl } from './pageUrl';

describe('dates', () => {
  // This is 00:05:07 in UTC, so the expected 08:05:07 holds only if the helpers read the clock at
  // UTC+8.
  const date = new Date('2026-03-09T08:05:07+08:00');
  afterEach(() => void vi.useRealTimers());

  it.each([
    [dates.formatTime(date), '2026/03/09 08:05:07'],
    [dates.formatTime1(date), '2026/03/09'],
    [dates.formatTime2(date), '2026-03-09'],
    [dates.TimertoDate(date.getTime()), '2026/03/09 08:05'],
    [dates.TimertoDate1(new Date('2026-03-10T00:00:01+08:00').getTime()), '2026-03-10'],
    [dates.TimertoDate2(date.getTime()), '2026-03-09 08:05'],
    [dates.formatNumber(123), '123'],
    [dates.GetPhone('13800000001'), '138****0001'],
    [dates.type(null), 'null'],
  ])('gives %s', (given, expected) => expect(given).toBe(expected));

  // 15 March 2026 is a Sunday, so its Monday lies six days back, on the 9th. 1 March is a Sunday
  // too, and goes back to 23 February.
  it.each([
    ['a Sunday belongs to the week before', '2026-03-15', '2026-03-09'],
    ['a Monday is its own', '2026-03-09', '2026-03-09'],
    ['a week reaches over the end of a month', '2026-03-01 23:59:59', '2026-02-23'],
  ])('finds the Monday: %s', (_, text, monday) =>
    expect(dates.formatTime2(dates.FirstDayInThisWeek(text))).toBe(monday),
  );

  it('adds days without changing the date it was given', () => {
    expect(dates.formatTime2(dates.DateAddDay(date, 23))).toBe('2026-04-01');
    expect(dates.formatTime2(date)).toBe('2026-03-09');
  });

  it('lists today and the ten days after it', () => {
    vi.useFakeTimers({ toFake: ['Date'], now: date });
    const { dayList, StartDate, EndDate } = dates.weekDate();
    expect([dayList.length, StartDate, EndDate]).toEqual([11, '2026-3-9', '2026-3-19']);
    expect(dayList[0]).toEqual({ year: 2026, month: 3, day: 9, week: '周一' });
  });
});

describe('decimals', () => {
  // Plain doubles miss these: 0.57 * 100 gives 56.99999999999999, and `toBe` allows no tolerance.
  // A division by zero has to give 0, not Infinity.
  it.each([
    [addPrecision(0.1, '0.2'), 0.3],
    [subPrecision(0.3, 0.1), 0.2],
    [mulPrecision(0.57, 100), 57],
    [mulPrecision(19.9, 3), 59.7],
    [divPrecision(0.3, 0.1), 3],
    [divPrecision(5, 0), 0],
  ])('gives %d', (given, expected) => expect(given).toBe(expected));

  it('refuses an empty amount', () => expect(() => addPrecision('', 1)).toThrow());
});

describe('page arguments', () => {
  const queinfo = { name: '概率 100% & 更多+', list: [1] };

  it('reads what a page address carries, encoded once or twice', () => {
    // `queinfo` is the only argument, so all that follows its name is its value.
    const [, encoded = ''] = pageUrl('/pages/my/my', { queinfo }).split('queinfo=');
    expect(jsonArg(decodeURIComponent(encoded))).toEqual(queinfo);
    expect(jsonArg(encoded)).toEqual(queinfo);
  });

  it.each(['', '%', '{"half'])('gives nothing for %j', (text) => expect(jsonArg(text)).toBeUndefined());
});
