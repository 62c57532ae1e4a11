/*
 * Opens the review page of a single question through the whole app and checks what a student sees
 * there. The question travels in the address as `queinfo`, so most cases differ just in that
 * object. The last test skips the page and calls the accuracy functions directly.
 */
import { newcomer } from '@tests/books';
import { openApp, student } from '@tests/openApp';
import { expect, it } from 'vitest';
import { pageUrl } from '@/utils/pageUrl';
import { singleReviewAccuracy, singleReviewOptions } from './singleReview';

const open = (queinfo: object, signedIn = newcomer.phone) =>
  openApp({ at: pageUrl('/pages/examList/easyErrorQue/easyErrorQue', { queinfo }), signedIn });
const logic = { queId: 320001, subject: '逻辑' };

// A lower-case "b" is no option letter, yet it still counts as a given answer, so the page says
// that the question was left unanswered. From "searchQue" the same answer is not shown at all.
it.each([
  [
    { ...logic, pagePath: 'examList', userAnswer: 'B' },
    { mine: '我的答案：B', comments: true },
  ],
  [
    { ...logic, pagePath: 'examList', userAnswer: 'b' },
    { mine: '我的答案：未作答', comments: true },
  ],
  [{ ...logic, pagePath: 'searchQue', userAnswer: 'B' }, { comments: true }],
  [{ queId: 330001, subject: '经综数学', examTag: 0 }, { comments: false }],
])('shows for %o: %o', async (queinfo, shown) => {
  const { screen } = await open(queinfo);
  expect(screen.getByText(/正确答案/)).toBeTruthy();
  const mine = screen.queryByText(/我的答案/)?.textContent.trim();
  // `toEqual` ignores undefined properties, so an expectation without `mine` demands that no
  // answer is shown.
  expect({ mine, comments: screen.queryByText('交流评论') !== null }).toEqual(shown);
});

it('collects the question and lets it go', async () => {
  const { screen, tap } = await open(logic);
  await tap('收藏');
  await tap('取消收藏');
  expect(screen.getByText('取消收藏成功')).toBeTruthy();
});

// `isUserInput` takes precedence over `examTag`, which would otherwise select the old bank.
it('shows an own question whatever the bank, without rate, heart and comments', async () => {
  const { screen } = await open({ queId: 1, subject: '数学', examTag: 0, isUserInput: 1 }, student);
  expect(screen.getByText('外录题')).toBeTruthy();
  expect(screen.queryByText(/正确率|交流评论/) ?? screen.queryByLabelText('收藏')).toBeNull();
});

// The first two fail while the address is read, where a retry could not help. Id 12 is well formed
// and fails on the reply, so reloading is offered.
it.each([
  [{ ...logic, queId: '012' }, '题目信息无效，请返回列表重新进入', false],
  [{ ...logic, subject: '写作' }, '题目信息无效，请返回列表重新进入', false],
  [{ ...logic, queId: 12 }, '题目已删除或暂不可用', true],
])('tells why %o can’t be shown', async (queinfo, words, canRetry) => {
  const { screen } = await open(queinfo);
  expect(screen.getByRole('alert').textContent).toBe(words);
  expect(screen.queryByText('重新加载') !== null).toBe(canRetry);
  expect(screen.getByText('返回列表')).toBeTruthy();
});

// The list's figure is a percentage, the question's own a fraction. 150 becomes 1.5 and gives a
// dash, without falling back to 0.5; an empty string counts as no figure.
it.each([
  [66.66, 0.5, '66.7%'],
  [150, 0.5, '—'],
  ['', 0.5, '50%'],
  [undefined, 1.5, '—'],
  [undefined, undefined, '—'],
])('gives for the list’s %s and the question’s %s the rate %s', (accuracy, own, rate) => {
  expect(singleReviewAccuracy(singleReviewOptions(JSON.stringify({ ...logic, accuracy })), own)).toBe(rate);
});
