// A session unlike the built ones: its questions come page by page, an answer is final at a tap and recorded at once.
import { installStore, openStore, storage } from '@/platform/storage';
import { fireEvent, render, screen } from '@testing-library/vue';
import { afterEach, beforeEach, expect, it, vi } from 'vitest';
import { h, reactive } from 'vue';
import { letterAnswers } from '../answers/answerForms';
import { AnswerRecords, type SyncState } from '../answers/answerRecords';
import { normalizeQuestions, type BankQuestion, type OptionLetter } from '../bank/question';
import PracticeQuestion from '../screen/PracticeQuestion.vue';
import PracticeReview from '../screen/PracticeReview.vue';
import SessionFrame from '../screen/SessionFrame.vue';
import { QuestionBodies } from './questionBodies';
import { QuestionSession } from './questionSession';
import { newSessionState, type Slide } from './sessionState';

/**
 * An answer's recording state is kept on the question itself, so a test can read it from the list.
 */
type Recited = BankQuestion & { syncState?: SyncState };

/** Question 4 has left the bank. */
const bodyOf = ({ id }: Recited) =>
  id === 4
    ? undefined
    : { queType: '单选题', question: `第${id}问`, selectA: '对', selectB: '错', rightAnswer: 'A' };

/**
 * load lists four bare ids, bodies fills them in three at a time, and a tap goes through
 * chooseAnswer to answerGiven, which records it. Fields are initialized in order, so fetchPage and
 * record must stand above the fields that receive them.
 */
class ReciteSession extends QuestionSession<Recited> {
  readonly fetchPage = vi.fn((entries: Recited[]) => Promise.resolve(entries.map(bodyOf)));
  readonly record = vi.fn<(questions: Recited[]) => Promise<void>>(() => Promise.resolve());
  readonly records = new AnswerRecords(this.record, () => undefined);
  protected override readonly answers = letterAnswers;
  protected override readonly judgesEachTap = true;
  /**
   * With a size of 3, indexes 0 to 2 share one request; index 3 starts the next, since 3 - (3 % 3)
   * = 3.
   */
  protected override readonly bodies: QuestionBodies<Recited> = new QuestionBodies(this, this.fetchPage, 3);
  private batch = 0;

  protected override load() {
    const ids = [1, 2, 3, 4].map((id) => ({ id: id + 4 * this.batch, queType: '加载中', isLoaded: false }));
    // The batch is counted only when the list is applied, so a dropped load uses up no ids. The
    // first list has ids 1 to 4, the next 5 to 8.
    return Promise.resolve(() => this.begin(normalizeQuestions(ids), `batch ${(this.batch += 1)}`));
  }

  /**
   * Replaces the base method, so an answer neither touches a draft nor starts the automatic
   * advance.
   */
  protected override answerGiven({ question }: { question: Recited }): void {
    void this.records.record([question]);
  }

  override finishAnswer(): Promise<void> {
    return this.getQueData();
  }
}

async function open() {
  const phone = { toast: vi.fn(), ask: vi.fn(), leave: vi.fn() };
  const session = new ReciteSession(reactive(newSessionState()), phone);
  await session.initialize({});
  const slide = ({ question, index, key }: Slide<Recited>) => [
    h(PracticeQuestion, {
      question,
      review: session.isReviewed(question),
      onAnswer: (letter: OptionLetter) => session.chooseAnswer(letter, index),
    }),
    key === session.reviewedKey && h(PracticeReview, { question, showDiscussion: false }),
  ];
  render(() => h(SessionFrame<Recited>, { session, title: '背题' }, { default: slide }));
  // Lets the pending body request resolve and the slides render before a test looks for options.
  await vi.advanceTimersByTimeAsync(0);
  return { session, phone };
}

/**
 * Neighbouring slides have options with the same names, so those inside an inert element are
 * skipped.
 */
const option = (name: RegExp) =>
  screen.getAllByRole('button', { name }).find((one) => !one.closest('[inert]'));
const tap = (element: Element = document.body) => fireEvent.click(element);
const press = (key: string) => fireEvent.keyDown(document.body, { key });

beforeEach(async () => {
  // Date and performance are faked along with the timers, so that advancing the time also advances
  // what a clock reads.
  vi.useFakeTimers({
    toFake: ['setTimeout', 'clearTimeout', 'setInterval', 'clearInterval', 'Date', 'performance'],
  });
  installStore(await openStore(crypto.randomUUID()));
  // Must precede open(), because getQueData loads nothing without a signed-in user.
  storage.set('user', '{"userOpenid":"u1"}');
});

afterEach(() => void vi.useRealTimers());

it('shows the analysis at a tap, and takes no second answer', async () => {
  const { session } = await open();
  vi.advanceTimersByTime(3000);
  await tap(option(/^B/));
  expect(screen.getByText('正确答案：')).toBeTruthy();
  await tap(option(/^A/));
  vi.advanceTimersByTime(3000);
  // The tap on B makes the question reviewed, which stops its clock and closes it to answers. The
  // later 3000 ms are therefore not added, and A is not taken.
  expect(session.state.questionList[0]).toMatchObject({ userAnswer: 'B', elapsedMs: 3000 });
});

it('is worked with the keyboard alone', async () => {
  const { session } = await open();
  await press('b');
  await press('ArrowRight');
  // Gives the slide time to settle, since chooseAnswer ignores input while swiperMoving is set.
  vi.advanceTimersByTime(250);
  await press('a');
  await press('ArrowRight');
  expect(session.state.questionList.map(({ userAnswer }) => userAnswer)).toEqual(['B', 'A', '', '']);
  expect(session.queIndex).toBe(2);
});

it('fetches each page once, and says of a question that has left its bank only that', async () => {
  const { session } = await open();
  // Opening has already fetched the first page. Moving to index 2 requests index 3 as its
  // neighbour, and the move to 3 joins that running request.
  for (const index of [1, 2, 3]) session.moveTo(index);
  await vi.advanceTimersByTimeAsync(250);
  expect(session.fetchPage.mock.calls.map(([page]) => page.map(({ id }) => id))).toEqual([[1, 2, 3], [4]]);
  expect(screen.getByText('题目已删除或暂不可用')).toBeTruthy();
  expect(screen.queryByText(/加载中/)).toBeNull();
});

it('never records an answer twice, not even one that may have been lost', async () => {
  const { session } = await open();
  session.record.mockRejectedValue(new Error('no network'));
  await tap(option(/^B/));
  // answerGiven does not wait for the recording, so the test must.
  await session.records.ended();
  await session.records.record(session.state.questionList.slice(0, 1));
  expect([session.record.mock.calls.length, session.currentQuestion?.syncState]).toEqual([1, 'uncertain']);
});

it('shows on its card the verdicts so far, and goes on from there with the next batch', async () => {
  const { session, phone } = await open();
  await tap(option(/^B/));
  await tap(screen.getByRole('button', { name: '答题卡' }));
  // judgesEachTap puts the verdict on the card before any hand-in: B was tapped, A is right.
  expect(screen.getByRole('button', { name: '第1题，错误' })).toBeTruthy();
  expect(screen.getByRole('button', { name: '第2题，未作答' })).toBeTruthy();
  // This runs finishAnswer, which loads the second batch, so question 5 comes first.
  await tap(screen.getByRole('button', { name: '交卷并查看结果' }));
  await vi.advanceTimersByTimeAsync(0);
  expect(option(/^A/)?.closest('section')?.textContent).toContain('第5问');
  await session.goBack();
  expect(phone.leave).toHaveBeenCalledOnce();
});
