/*
 * Opens reviews of a stored practice of five questions and checks which questions are fetched,
 * where the review starts and when it refuses to open. The transport set up before each test
 * replies to a request with `queId` with a single question, and to any other with the whole
 * record. The record's answers are `ABABA` against a right answer of A, so the questions at index
 * 1 and 3 are wrong.
 */
import { useTransport } from '@/platform/http';
import { installStore, openStore, storage, type Store } from '@/platform/storage';
import { newReviewState } from '@/questions/session/sessionState';
import { afterEach, beforeEach, expect, it, vi } from 'vitest';
import { HistoryReview } from './historyReview';

let store: Store;
let asked: string[];
const signIn = (userOpenid: string) => storage.set('user', JSON.stringify({ userOpenid }));

beforeEach(async () => {
  store = await openStore(crypto.randomUUID());
  installStore(store);
  storage.set('token', 'token');
  signIn('u1');
  asked = [];
  useTransport((request) => {
    // The ids are noted as they are asked for, so a question that is fetched twice also appears
    // twice in `asked`.
    const id = new URL(request.url).searchParams.get('queId');
    if (id) asked.push(id);
    const data = id ? { id: Number(id), rightAnswer: 'A' } : { subject: '数学', userAns: answers('ABABA') };
    return Promise.resolve(Response.json({ code: 200, data }));
  });
});

afterEach(() => store.close());

/** Builds answers to the questions 1, 2, 3 and so on. The right answer is always A. */
const answers = (letters: string) =>
  Array.from(letters, (userAnswer, at) => ({ queId: at + 1, userAnswer, rightAnswer: 'A', answerTime: 1 }));

async function open(query: Record<string, string>) {
  const phone = { toast: vi.fn(), ask: vi.fn(), leave: vi.fn(), collect: vi.fn() };
  const review = new HistoryReview(newReviewState(), phone);
  await review.initialize(query);
  return { review, phone, state: review.state };
}

it('fetches what is on screen and beside it, each once, however fast the student passes by', async () => {
  const { review } = await open({ recordId: '8' });
  // The moves are not awaited, so they overlap with the loading. Index 3 also needs its neighbour
  // at index 4, which is why all five ids are expected, and the last move ends at index 2, where
  // question 3 stands.
  for (const index of [1, 2, 3, 2]) review.moveTo(index);
  await vi.waitFor(() => expect(review.reviewedKey).toBe('数学:3:2'));
  expect(asked.sort()).toEqual(['1', '2', '3', '4', '5']);
});

// With `error` only the wrong questions are slides, and the first of them is opened. An index of
// 1.5 finds no element in the list, so the review falls back to 0.
it.each<{ query: Record<string, string>; slides: number[]; on: number }>([
  { query: { type: 'error' }, slides: [1, 3], on: 1 },
  { query: { queIndex: '3' }, slides: [0, 1, 2, 3, 4], on: 3 },
  { query: { queIndex: '1.5' }, slides: [0, 1, 2, 3, 4], on: 0 },
])('opens for $query at question $on', async ({ query, slides, on }) => {
  const { review } = await open({ recordId: '8', ...query });
  expect(review.swiperQuestions.map(({ index }) => index)).toEqual(slides);
  expect(review.queIndex).toBe(on);
});

it.each([
  [{ recordId: '08' }, '练习记录编号无效'],
  [{}, '练习记录参数无效，请返回报告重新进入'],
])('says why %j opens nothing', async (query, reason) => {
  const { state } = await open(query);
  expect([state.loadError, state.loading]).toEqual([reason, false]);
});

it('shows nothing to a student who signed in meanwhile, and goes on loading nothing', async () => {
  const opening = open({ recordId: '8' });
  // `open` has already run up to its first `await` here, so the user changes while the record is
  // still being loaded.
  signIn('u2');
  const { review, phone, state } = await opening;
  expect([state.loadError, state.loading]).toEqual(['登录账号已变化，请返回重新进入', false]);
  review.activate();
  expect(phone.toast).toHaveBeenCalledWith('登录账号已变化，请返回重新进入');
  await review.getQueData();
  expect(state.questionList).toEqual([]);
});
