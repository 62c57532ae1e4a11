/*
 * Checks how stored practice and paper records turn into the texts of a row, and when a page of
 * records is refused. The tables send stored values through `normalizeRecord` and compare the
 * texts that come out. The last table asks `normalizeRecordPage` for page 2 and hands it replies
 * that must make the load fail.
 */
import { describe, expect, it } from 'vitest';
import { normalizeRecord, normalizeRecordPage } from './practiceRecordKit';

/**
 * Supplies an id, because a record without a valid one gives no row. The throw narrows the type,
 * so the tests can read fields without a check for undefined.
 */
const row = (stored: object, kind: 'practice' | 'exam' = 'practice') => {
  const shown = normalizeRecord({ id: 7, ...stored }, kind);
  if (!shown) throw new Error('There is no row.');
  return shown;
};

describe('a row of the records', () => {
  // A bare figure up to 1 counts as a fraction and a larger one as a percentage: 1 becomes 100.0%,
  // 60 stays 60.0%. A "%" sign overrides that, so '1%' stays 1.0%. The class changes to good at
  // exactly 60.
  it.each([
    [0.856, '85.6%', 'good'],
    ['72%', '72.0%', 'good'],
    [1, '100.0%', 'good'],
    ['1%', '1.0%', 'low'],
    [60, '60.0%', 'good'],
    [59.9, '59.9%', 'low'],
    [0.8345, '83.5%', 'good'],
    [0, '0.0%', 'low'],
    [150, '—', ''],
    [-1, '—', ''],
    ['%', '—', ''],
    [true, '—', ''],
    [undefined, '—', ''],
  ])('shows the rate %j as %s', (rightRate, rateText, rateClass) =>
    expect(row({ answerResult: { rightRate } })).toMatchObject({ rateText, rateClass }),
  );

  it('shows no rate for written answers alone', () => {
    expect(row({ answerResult: { rightRate: 0, objectiveNum: 0 } })).toMatchObject({ rateText: '—' });
  });

  it.each([
    ['in words, from the report', { answerResult: { useTime: ' 3分05秒 ' }, useTime: '4分' }, '3分05秒'],
    ['in words, from the record', { answerResult: { useTime: ' ' }, useTime: '4分' }, '4分'],
    ['from a number of seconds', { useTime: 185 }, '03:05'],
    ['from the seconds of the report', { answerResult: { elapsedSeconds: '61' } }, '01:01'],
    ['as unknown', { answerResult: { elapsedSeconds: -1 } }, '—'],
  ])('shows the time %s', (_, stored, timeText) => expect(row(stored).timeText).toBe(timeText));

  it.each([
    ['12', '12'],
    [0, '0'],
    [12.5, '—'],
    [true, '—'],
    ['', '—'],
  ])('shows %j questions as %s', (allQueNum, countText) =>
    expect(row({ answerResult: JSON.stringify({ allQueNum }) }).countText).toBe(countText),
  );

  it.each([
    ['2024/03/05 10:20:00', '2024-03-05'],
    ['3/5/2024', '日期暂无'],
    [undefined, '日期暂无'],
  ])('shows the time %j as %s', (createTime, date) => expect(row({ createTime }).date).toBe(date));

  it('has a name without one', () => {
    expect(row({}).title).toBe('章节练习');
    expect(row({ recordName: '数列' }, 'exam').title).toBe('试卷记录');
  });
});

it.each([
  ['another page', { records: [], current: 1, pages: 3 }],
  ['no list', { records: null, current: 2, pages: 3 }],
  ['no count of pages', { records: [], current: 2 }],
  ['nothing', null],
])('refuses a reply with %s', (_, data) =>
  expect(() => normalizeRecordPage(data, 'practice', 2)).toThrow('记录加载失败，请重试'),
);
