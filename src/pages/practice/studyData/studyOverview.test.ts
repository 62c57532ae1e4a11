/*
 * Checks how raw values from the service become figures, which category the page begins with, and
 * which replies are refused. Single bad values are tolerated and turn into 0 or null, whereas a
 * reply that lacks a needed part or answers another question throws.
 */
import { describe, expect, it } from 'vitest';
import { studyCount, studyDate, studyRate, studyRateText, studyRatio } from './studyFigures';
import { normalizeStudyData } from './studyOverview';
import { initialStudyClassify } from './studySubjects';

describe('figures', () => {
  it.each([
    ['12', 12],
    [3.5, 0],
    [-1, 0],
    [true, 0],
    ['', 0],
    [undefined, 0],
  ])('reads the count %j as %d', (value, count) => expect(studyCount(value)).toBe(count));

  // The value 8.35 is stored as slightly less than that, so a plain `toFixed(1)` would give 8.3.
  // Rates outside 0 to 100 are unknown and are not moved to the nearest limit.
  it.each([
    ['85.5', 85.5, '85.5%'],
    [0, 0, '0%'],
    [100, 100, '100%'],
    [66.66, 66.66, '66.7%'],
    [80.04, 80.04, '80%'],
    [12.25, 12.25, '12.3%'],
    [8.35, 8.35, '8.4%'],
    [100.1, null, '—'],
    [-3, null, '—'],
    ['', null, '—'],
    [false, null, '—'],
    [undefined, null, '—'],
  ])('shows the rate %j as %s', (value, rate, text) => {
    expect(studyRate(value)).toBe(rate);
    expect(studyRateText(value)).toBe(text);
  });

  // A whole of 0 gives 0 instead of a division by zero, and 5 of 4 stops at 1.
  it.each([
    [1, 4, 0.25],
    [3, 0, 0],
    [5, 4, 1],
    [null, 4, 0],
  ])('%j of %d is %d', (part, whole, ratio) => expect(studyRatio(part, whole)).toBe(ratio));

  it.each([
    ['2024-05-07 08:00:00', '05.07'],
    ['2024/05/07', '—'],
  ])('shows the date %s as %s', (date, shown) => expect(studyDate(date)).toBe(shown));
});

// A requested category counts only if it is known. Otherwise the student's specialty is tried, and
// 考研初试 is the last resort.
it.each([
  ['税务师', '中级会计', '税务师'],
  ['', '中级会计', '中级会计'],
  ['英语', '中级会计', '中级会计'],
  ['英语', '会计专硕', '考研初试'],
])('asked for “%s”, a student of %s begins with %s', (requested, specialty, classify) =>
  expect(initialStudyClassify({ enterInfo: { study: '', school: '', specialty } }, requested)).toBe(classify),
);

describe('a reply', () => {
  const asked = { classify: '考研初试', subject: '数学' } as const;
  const chapter = { key: '数学/数列', subject: '数学', chapter: '数列' };
  // This reply passes as it stands, even with its version as a text. Each refused case below
  // changes one part of it, so that change alone causes the error.
  const reply = { ...asked, schemaVersion: '1', summary: {}, daily: [], modules: [chapter] };

  it('may lack what can be done without', () => {
    const { summary, modules, coverage, exam, recent } = normalizeStudyData(
      { ...reply, coverage: null, recent: [{ id: 3 }], summary: { practiced: '7', creditRate: 101 } },
      asked,
    );
    expect(summary).toMatchObject({ practiced: 7, totalQuestions: 0, creditRate: null });
    expect(modules[0]).toMatchObject({ practiced: 0, rightRate: null });
    expect([coverage, exam]).toEqual([[], { latest: undefined, trend: [] }]);
    expect(recent[0]?.title).toBe('练习记录');
  });

  // The first message is for a wrong version, category or subject, or a missing main part. The
  // second is for rows without their texts and a latest exam without an id.
  const malformed = '学习数据格式异常，请重试';
  const incomplete = '学习数据明细不完整，请重试';
  it.each([
    [malformed, { schemaVersion: 2 }],
    [malformed, { subject: '逻辑' }],
    [malformed, { summary: null }],
    [malformed, { daily: {} }],
    [incomplete, { modules: [{ ...chapter, key: 3 }] }],
    [incomplete, { coverage: [{ key: '数学/数列' }] }],
    [incomplete, { exam: { latest: { title: '模考' } } }],
  ])('is refused: %s %j', (reason, change) =>
    expect(() => normalizeStudyData({ ...reply, ...change }, asked)).toThrow(reason),
  );
});
