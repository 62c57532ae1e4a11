/*
 * Tests the review of a certificate paper, both as reached from its report and as opened directly
 * with answers in the address. The first way checks that report and review agree on verdicts and
 * position. The second passes made-up answers to reach states that the stored record does not
 * have.
 */
import { pageUrl } from '@/utils/pageUrl';
import { openApp, student } from '@tests/openApp';
import { expect, it } from 'vitest';
import { certificatePaper } from '@server/catalogue/exams/certificatePaper';

const report = '/pages/examRecord/paperReportKz/paperReportKz?id=8';
const review = (param: object) =>
  pageUrl('/pages/examRecord/answerDetailsKz/answerDetailsKz', {
    param: { paperId: certificatePaper.id, ...param },
  });

/**
 * Keeps the last two characters of each label, which hold the verdict, so that cells can be
 * compared although the pages may number them differently.
 */
const verdicts = (cells: HTMLElement[]) => cells.map((cell) => cell.getAttribute('aria-label')?.slice(-2));

it('agrees with its report on every verdict, and opens at the sub-question that was tapped there', async () => {
  const { screen, tap, pass } = await openApp({ at: report, signedIn: student });
  const judged = () => verdicts(screen.getAllByRole('button', { name: /题，(正确|错误)$/ }));
  const reported = judged();
  expect(reported).toHaveLength(11);
  screen.getAllByRole('button', { name: /1-3/ })[0]?.click();
  await pass(500);
  // The sub-question 1-3 belongs to the ninth of ten questions, so both the question and the part
  // within it must be carried over.
  expect(screen.getByText('9/10')).toBeTruthy();
  expect(screen.getByRole('button', { name: '第3小题' }).getAttribute('aria-current')).toBe('true');
  await tap('答题卡');
  expect(judged()).toEqual(reported);
});

it('counts only the wrong questions where those are asked for, and collects them', async () => {
  const { screen, tap, pass } = await openApp({ at: report, signedIn: student });
  await tap('错题解析');
  await pass(500);
  expect(screen.getByText('1/3')).toBeTruthy();
  await tap('收藏');
  expect(screen.getByText('收藏成功')).toBeTruthy();
});

/** The answer stays right if its letters are reversed. */
const backwards = (letters: string) => letters.split('').reverse().join('');
/**
 * Questions with parts take one answerText for each part, the others a single text of letters.
 */
const allRight = certificatePaper.questions.map(({ id, queType, rightAnswer, subproblem }) => ({
  queId: id,
  queType,
  userAnswer:
    subproblem?.map((part) => ({ answerText: backwards(part.rightAnswer) })) ?? backwards(rightAnswer),
}));

// A changed queType makes the first answer wrong, so one question is left, and place 5 falls back
// to it. Place 10 is one past the last index of ten questions and also opens the first.
it.each([
  ['nothing is wrong', { type: 'error', userAns: allRight }, student, '暂无错题'],
  [
    'one answer has another type',
    { type: 'error', queNo: 5, userAns: [{ ...allRight[0], queType: '判断题' }, ...allRight.slice(1)] },
    student,
    '1/1',
  ],
  ['the place lies behind the paper', { type: 'all', queNo: 10 }, student, '1/10'],
  ['the student has not sat it', { type: 'all' }, '13800000005', '交卷后才能查看解析'],
])('shows what it can where %s', async (_, param, signedIn, shown) => {
  const { screen } = await openApp({ at: review(param), signedIn });
  expect(screen.getByText(shown)).toBeTruthy();
});
