/*
 * Checks how practice records and their reports are read when values are missing or out of range.
 * Unusable figures become a dash, null or undefined, whereas a response of the wrong shape throws
 * an error with a text in Chinese.
 */
import { expect, it } from 'vitest';
import { normalizeReexamineRecordPage } from './records';
import { accuracyGauge, buildReexamineRecordReport, reportRateLabel } from './report';

// The label rounds to one decimal, but the arc keeps the full value. A rate of zero or an
// unreadable one draws no dashed arc.
it.each([
  [66.666, '66.7%', '66.666 100'],
  ['80%', '80%', '80 100'],
  [120, '100%', '100 100'],
  [0, '0%', undefined],
  ['', '—', undefined],
  ['abc', '—', undefined],
])('shows the rate %j as %s', (rate, label, dashes) => {
  expect(reportRateLabel(rate)).toBe(label);
  expect(/dasharray="(.+?)"/.exec(decodeURIComponent(accuracyGauge(rate)))?.[1]).toBe(dashes);
});

it('reads a report around an unknown type and a broken summary, but not without answers', () => {
  const userAns = [
    { queType: '填空题' },
    { queType: '论述题' },
    { queType: '判断题', userAnswer: 'A', ifRight: 0 },
  ];
  expect(buildReexamineRecordReport({ userAns, answerResult: '{' })).toMatchObject({
    errorIndexes: [2],
    objectiveCount: 1,
    record: { answerResult: { rightRate: null, allQueNum: undefined } },
  });
  expect(() => buildReexamineRecordReport([])).toThrow('报告数据异常');
  expect(() => buildReexamineRecordReport({ userAns: '[1]' })).toThrow('报告作答记录缺失');
});

// The two rates have different ranges: `queRate` ends at 1, so 1.5 becomes null, while `rightRate`
// ends at 100, so 50 stays.
it('leaves out a record without a proper id, and shows no figure that is none', () => {
  const records = [{ id: '007' }, { id: 7, queNum: -1, queRate: 1.5, answerResult: '{"rightRate":50}' }];
  expect(normalizeReexamineRecordPage({ records, current: '2', pages: 2 }, 2).records).toMatchObject([
    { id: '7', createTime: '—', queNum: '—', queRate: null, answerResult: { rightRate: 50, allQueNum: '—' } },
  ]);
});

it('takes an empty page without its list, but no other page than the one asked for', () => {
  expect(normalizeReexamineRecordPage({ records: null, total: 0, current: 1, pages: 0 }, 1).records).toEqual(
    [],
  );
  // Each change spoils one field of a valid page. A null list fails here because the total is 3,
  // not 0.
  for (const odd of [{ current: 2 }, { pages: 1.5 }, { records: null }]) {
    const page = { records: [], total: 3, current: 1, pages: 1, ...odd };
    expect(() => normalizeReexamineRecordPage(page, 1)).toThrow('记录加载失败，请重试');
  }
});
