/*
 * Pins down the row helpers with fixed inputs: the label that a stored time gets relative to a
 * given day, and the tutor rows that are added for absent subjects.
 */
import { expect, it } from 'vitest';
import { readAnswerSession } from '@/features/chat/conversations';
import { timeLabel, withPlaceholders } from './messageItems';

it.each([
  ['2026-03-09 00:00:00', '00:00'],
  ['2026-03-10 07:30:59', '07:30'],
  ['2026-03-08 23:59:59', '昨天'],
  ['2026-03-08 00:00:00', '昨天'],
  ['2026-03-07 23:59:59', '03-07'],
  ['2025-12-30 10:00:00', '2025-12-30'],
  ['', ''],
])('shows the time "%s" as "%s" on the morning of 9 March', (time, label) => {
  expect(timeLabel(time, '2026-03-09')).toBe(label);
});

// Real sessions come first and placeholders follow, math before logic, so 周老师 leads in the last
// two cases.
it.each([
  [[], ['数学老师', '逻辑老师']],
  [['math_tc'], ['周老师', '逻辑老师']],
  [['logic'], ['周老师', '数学老师']],
])('offers a tutor for each subject that %j leaves out', (subjects, names) => {
  const sessions = subjects.map((subject) => readAnswerSession({ id: 1, subject, toName: '周老师' }));
  expect(withPlaceholders(sessions).map(({ toName }) => toName)).toEqual(names);
});
