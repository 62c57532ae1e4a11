/*
 * Renders the report on a finished practice and checks how it words the share, the score and the
 * single answers, and which analysis a tap asks for. The report holds the totals, while the
 * verdict on an answer comes from `questions`.
 */
import { cleanup, fireEvent, render, screen } from '@testing-library/vue';
import { afterEach, expect, it } from 'vitest';
import PracticeReport from './PracticeReport.vue';

afterEach(cleanup);

const report = {
  rightNum: 1,
  allQueNum: 3,
  rightRate: 0.5,
  useTime: '3分05秒',
  sectionList: [{ section: '数列', allQueNum: 2, rightNum: 1, rightRate: '50.0' }],
};
/**
 * The second has the right letter but `recordCorrect` false, and is labelled wrong: the recorded
 * verdict outweighs the letters. The third has no right answer and is labelled subjective.
 */
const questions = [
  { queType: '单选题', userAnswer: 'A', rightAnswer: 'A' },
  { queType: '单选题', userAnswer: 'A', rightAnswer: 'A', recordCorrect: false },
  { queType: '写作题', userAnswer: '', rightAnswer: '' },
];

it.each([
  [0, '0%'],
  [0.6667, '66.7%'],
  [0.5, '50%'],
  [1, '100%'],
])('labels the share %s with %s', (rightRate, label) => {
  // Without sections, the label can't be found in one of their rates.
  render(PracticeReport, {
    props: { report: { ...report, rightRate, sectionList: [] }, questions, windowHeight: 800 },
  });
  expect(screen.getByText(label)).toBeTruthy();
});

it('counts only what can be right, where the report tells how much that is', () => {
  const { container } = render(PracticeReport, {
    props: { report: { ...report, rightNum: 0, objectiveNum: 0 }, questions, windowHeight: 800 },
  });
  // `objectiveNum` 0 replaces the 3 of `allQueNum`, and a share of nothing is '--', although
  // `rightRate` says 0.5.
  expect(container.querySelector('.score')?.textContent.trim()).toBe('答对 0 题 / 0 题');
  expect(container.querySelector('.metrics dd')?.textContent.trim()).toBe('--');
});

it('leads from each answer to its analysis, and to all or the wrong ones', async () => {
  const panel = render(PracticeReport, {
    props: { report, questions, windowHeight: 800, subjectiveNeutral: true, showContinue: false },
  });
  for (const label of ['第1题，正确', '第2题，错误', '第3题，主观题']) {
    await fireEvent.click(screen.getByLabelText(label));
  }
  await fireEvent.click(screen.getByText('全部解析'));
  await fireEvent.click(screen.getByText('错题解析'));
  // The full analysis opens at index 0, just as the first answer does. The wrong ones come without
  // an index.
  expect(panel.emitted('review')).toEqual([
    [{ type: 'all', index: 0 }],
    [{ type: 'all', index: 1 }],
    [{ type: 'all', index: 2 }],
    [{ type: 'all', index: 0 }],
    [{ type: 'error' }],
  ]);
  expect(screen.queryByText('继续答题')).toBeNull();
});
