// Tests of the options that a chapter practice does not use.
import { installStore, openStore, storage } from '@/platform/storage';
import { beforeEach, expect, it, onTestFinished, vi } from 'vitest';
import { reactive } from 'vue';
import { newReviewState, newSessionState } from '../session/sessionState';
import type { PracticeKind } from './kinds';
import { courseMarking } from './marking';
import { mergeReexaminePreload, normalizeReexamineQuestions, readReexamineQuestion } from './question';
import { ReexaminePractice } from './reexaminePractice';
import { ReexamineReview } from './reexamineReview';
import { readReportSummary } from './report';

beforeEach(async () => {
  // `phoneDrafts` counts every draft in the store, so a draft left over from another test would
  // change the count. The random name keeps the tests apart.
  installStore(await openStore(crypto.randomUUID()));
  storage.set('token', 'token');
  storage.set('user', '{"userOpenid":"u1"}');
});

const single = (id: number, userAnswer = '') => ({
  id,
  queType: '单选题',
  selectA: '甲',
  rightAnswer: 'A',
  userAnswer,
});
const newPhone = () => ({ toast: vi.fn(), ask: () => Promise.resolve(true), leave: () => Promise.resolve() });
const phoneDrafts = () => storage.keys().filter((key) => key.startsWith('qrv:practice'));

async function practise(differences: Partial<PracticeKind>) {
  const phone = newPhone();
  const submit = vi.fn(() => Promise.resolve(true));
  // `differences` is spread last, so a test can replace any of these options.
  const practice = new ReexaminePractice(reactive(newSessionState()), phone, {
    argument: 'param',
    marking: courseMarking,
    place: () => ['paper'],
    draw: () => Promise.resolve({ questions: normalizeReexamineQuestions([single(1)]) }),
    body: () => ({}),
    submit,
    secondaryAction: 'back',
    ...differences,
  });
  // Registered before `initialize`, so that the practice is also disposed of when opening it or a
  // later expectation fails. In tests that call `dispose` themselves, it runs a second time.
  onTestFinished(() => practice.dispose());
  await practice.initialize({ param: '{}' });
  return { practice, phone, submit };
}

it('fetches the questions beside the one on screen, and hands in only when all have come', async () => {
  const records = [1, 2, 3].map((queId) => ({ queId, queType: '单选题', errorNum: 2 }));
  const { practice, phone } = await practise({
    // Only question 1 comes with its content. Questions 2 and 3 start as entries with `isLoaded`
    // false.
    draw: () => Promise.resolve({ questions: mergeReexaminePreload(records, [single(1)]) }),
    fetchQuestion: ({ id }) => Promise.resolve(readReexamineQuestion(single(Number(id)))),
  });
  // The neighbour is fetched in the background, so its arrival has to be polled for. Question 3 is
  // not beside question 1 and stays unloaded, which is what blocks the hand-in below.
  await expect
    .poll(() => practice.state.questionList.map(({ isLoaded }) => isLoaded))
    .toEqual([true, true, false]);
  // `selectA` comes from the fetched question and `errorNum` from the record, so the fetched
  // content must not replace the whole entry.
  expect(practice.state.questionList[1]).toMatchObject({ selectA: '甲', errorNum: 2 });
  await practice.finishAnswer();
  expect(phone.toast).toHaveBeenLastCalledWith('请先等待题目加载完成');
});

it('hands in once for two taps', async () => {
  const { practice, phone, submit } = await practise({});
  practice.chooseAnswer('A', 0);
  // Both calls start before `submit` has settled. The third call comes after the hand-in was
  // accepted.
  await Promise.all([practice.finishAnswer(), practice.finishAnswer()]);
  await practice.finishAnswer();
  // `flat` joins the arguments of all calls, so an additional toast or argument would fail here,
  // too.
  expect(phone.toast.mock.calls.flat()).toEqual(['正在提交，请稍候', '提交成功', '本次作答已提交']);
  expect(submit).toHaveBeenCalledOnce();
});

it.each([
  ['takes it', () => Promise.resolve(), 0],
  ['is not reached', () => Promise.reject(new Error()), 1],
])(
  'keeps unfinished work on the phone only as long as needed, when the service %s',
  async (_, send, kept) => {
    const sendDraft = vi.fn(send);
    const { practice } = await practise({ sendDraft });
    practice.chooseAnswer('A', 0);
    practice.dispose();
    await vi.waitFor(() => expect(sendDraft).toHaveBeenCalledOnce());
    // `dispose` is not awaited, and the draft is dealt with only after `sendDraft` has settled.
    // This turn of the event loop lets those reactions run before the drafts are counted.
    await new Promise(setImmediate);
    expect(phoneDrafts()).toHaveLength(kept);
  },
);

it('opens work that was handed in before with its report, and makes no draft of it', async () => {
  const sendDraft = vi.fn(() => Promise.resolve());
  const questions = normalizeReexamineQuestions([single(1, 'B')]);
  const { practice } = await practise({
    draw: () => Promise.resolve({ questions, result: readReportSummary({}) }),
    sendDraft,
  });
  // The answer "B" is wrong for the key "A", so the list of errors holds index 0.
  expect([practice.showReport, practice.errorTagList]).toEqual([true, [0]]);
  practice.dispose();
  // There is no call to wait for, because none is expected. The pause gives an unwanted one time
  // to appear.
  await new Promise(setImmediate);
  expect([sendDraft.mock.calls, phoneDrafts()]).toEqual([[], []]);
});

it.each([
  [{ index: 2, child: 4.5 }, 2, 1],
  [{ index: 7 }, 0, 0],
  [{ index: 0, lookQue: 'error' as const }, 1, 0],
])('opens a review asked for at %j on question %i, sub-question %i', async (start, index, tab) => {
  const inParts = { id: 3, queType: '简答题', subproblem: [{}, {}] };
  const questions = normalizeReexamineQuestions([single(1, 'A'), single(2, 'B'), inParts]);
  const review = new ReexamineReview(reactive(newReviewState()), newPhone(), {
    argument: 'param',
    draw: () => Promise.resolve({ questions, ...start }),
  });
  await review.initialize({ param: '{}' });
  // With three questions, index 7 falls back to the first. Sub-question 4.5 ends at 1, the last of
  // the two. With "error", the review opens at the first wrong answer, and its index still counts
  // the right question before it.
  expect([review.queIndex, review.currentQuestion?.tab]).toEqual([index, tab]);
});
