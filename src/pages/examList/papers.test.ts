/*
 * Checks the calculations around mock exams with fixed times and numbers, without opening a page.
 * The cases sit on the limits where a result changes, such as the last millisecond before printing
 * is allowed. They cover the times before an exam, the scales and series of the report chart, and
 * the text about an exam already begun.
 */
import { expect, it } from 'vitest';
import { begunExam } from './begunExam';
import { mayPrint, reportPeriod, timeUntil } from './paperTimes';
import { percentage, reportChart, scoreStep } from './reportChart';

/**
 * The offset is fixed, so the expected times do not depend on the time zone of the machine.
 */
const at = (time: string) => new Date(`2026-03-09T${time}+08:00`).getTime();
const start = '2026-03-09 09:00:00';

it('lets a paper be printed from a quarter of an hour before its start, not a millisecond earlier', () => {
  expect(mayPrint(start, at('08:45:00') - 1)).toBe(false);
  expect(mayPrint(start, at('08:45:00'))).toBe(true);
  expect(mayPrint(start, at('23:00:00'))).toBe(true);
});

it('asks for whole days, months being 30 of them', () => {
  expect(reportPeriod(1, at('00:05:00'))).toEqual({
    startTime: '2026-02-07 00:00',
    endTime: '2026-03-09 23:59',
  });
  // Ninety days before 9 March 2026 is 9 December 2025, whatever the time of day.
  expect(reportPeriod(3, at('23:55:00')).startTime).toBe('2025-12-09 00:00');
});

// From 08:30 on 9 March, 08:00 on 12 March is less than 72 hours away but still three dates on.
// Hours are rounded down, so 23:59 gives 23, and minutes up, so 30.5 gives 31.
it.each([
  ['2026-03-12 08:59:00', '3天'],
  ['2026-03-12 08:00:00', '3天'],
  ['2026-03-10 08:29:00', '23小时'],
  ['2026-03-09 09:00:30', '31分钟'],
  ['2026-03-09 08:30:00', ''],
  ['', ''],
])('counts the time until %s as "%s"', (date, text) => {
  expect(timeUntil(date, at('08:30:00'))).toBe(text);
});

// For 87 the step is 87 / 5 = 17.4, rounded up to 18. Without a positive score it stays 1, so the
// axis never has zero height.
it.each([
  { scores: [60, 87], step: 18 },
  { scores: [100], step: 20 },
  { scores: [0, 0], step: 1 },
  { scores: [], step: 1 },
])('reaches $scores in five steps of $step', ({ scores, step }) => {
  expect(scoreStep(scores)).toBe(step);
});

it('draws scores on the left, and on the right the percentage of the others left behind', () => {
  expect([0.8567, 0.5, 1, 0.0005].map(percentage)).toEqual([85.7, 50, 100, 0.1]);
  const { xAxis, yAxis, series } = reportChart([
    { name: '第1场', score: 87, beaten: 0.29 },
    { name: '第2场', score: 60, beaten: 0.5 },
  ]);
  expect(xAxis).toMatchObject({ data: ['第1场', '第2场'] });
  expect(yAxis).toMatchObject([
    { max: 90, interval: 18 },
    { max: 100, interval: 20 },
  ]);
  expect(series).toMatchObject([{ data: [87, 60] }, { data: [29, 50], yAxisIndex: 1 }]);
});

it('tells how long an exam goes on that this student has begun on this paper', () => {
  // The paper's id is a number here and a string in the call below, and the two must still match.
  const draft = { owner: 'me', paperId: 12, startedAt: at('08:00:00'), deadline: at('11:00:00') };
  const told = (change: object, now = at('08:30:00')) =>
    begunExam({ ...draft, ...change }, 'me', { id: '12' }, now);
  expect(told({})).toBe('考试进行中，还剩 02:30:00');
  expect(told({}, at('11:00:00'))).toBe('考试时间已到，请进入交卷');
  // An unconfirmed hand-in takes precedence over the countdown, although time is left.
  expect(told({ pendingSubmission: { sessionId: 'exam-1' } })).toBe('交卷尚未确认，请进入重试');
  expect([told({ owner: 'another' }), told({ paperId: 13 })]).toEqual(['', '']);
});
