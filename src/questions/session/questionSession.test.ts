// A second session on the shared modules: its questions come page by page, an answer is final at a tap, nothing is kept.
import { installStore, openStore, storage } from '@/platform/storage';
import { fireEvent, render, screen } from '@testing-library/vue';
import { afterEach, beforeEach, expect, it, vi } from 'vitest';
import { defineComponent, h, nextTick, reactive } from 'vue';
import PracticeAnswerCard from '../screen/PracticeAnswerCard.vue';
import PracticeQuestion from '../screen/PracticeQuestion.vue';
import PracticeReview from '../screen/PracticeReview.vue';
import { normalizeQuestions, type OptionLetter } from '../bank/question';
import { newSessionState, QuestionSession } from './questionSession';
import SessionFrame from '../screen/SessionFrame.vue';

const perPage = 2;

class ReciteSession extends QuestionSession {
  private page = 0;

  protected override isTimed(): boolean {
    return this.currentQuestion?.ifanswer === 0;
  }

  override get reviewedKey(): string {
    return this.currentQuestion?.ifanswer ? this.currentKey : '';
  }

  override saveDraft(): void {
    // Every answer is final, and counted at once.
  }

  protected override accountChanged(): void {
    this.takeQuestions([], '');
  }

  override getQueData(): Promise<void> {
    if (!this.openForStudent()) return Promise.resolve();
    this.page += 1;
    const ids = Array.from({ length: perPage }, (_, at) => (this.page - 1) * perPage + at + 1);
    const questions = ids.map((id) => ({
      id,
      question: `第${id}问`,
      selectA: '对',
      selectB: '错',
      rightAnswer: 'A',
    }));
    this.takeQuestions(normalizeQuestions(questions), `page ${this.page}`);
    this.state.loading = false;
    this.startClock();
    return Promise.resolve();
  }

  override chooseAnswer(letter: string, index: number): void {
    const question = this.answered(letter, index);
    if (!question || question.ifanswer) return;
    this.pauseClock();
    question.userAnswer = letter;
    question.ifanswer = 1;
  }

  override handleBack(): true {
    if (!this.closePanel()) void this.phone.leave();
    return true;
  }
}

async function open() {
  const phone = { toast: vi.fn(), ask: vi.fn(), leave: vi.fn(), collect: vi.fn() };
  const session = new ReciteSession(reactive(newSessionState()), phone);
  await session.getQueData();
  const Recite = defineComponent(() => () => [
    h(
      SessionFrame,
      { session, title: '背题' },
      {
        default: ({ question, index, key }: (typeof session.swiperQuestions)[number]) => [
          h(PracticeQuestion, {
            question,
            review: question.ifanswer === 1,
            onAnswer: (letter: OptionLetter) => session.chooseAnswer(letter, index),
          }),
          key === session.reviewedKey && h(PracticeReview, { question, showDiscussion: false }),
        ],
      },
    ),
    h(PracticeAnswerCard, {
      visible: session.state.panel === 'card',
      questions: session.state.questionList,
      instantReview: true,
      onSelect: (index: number) => session.selectQue(index),
      onSubmit: () => void session.getQueData(),
    }),
  ]);
  render(Recite);
  return { session, phone };
}

const option = (name: RegExp) =>
  screen.getAllByRole('button', { name }).find((one) => !one.closest('[inert]'));
const tap = (element: Element = document.body) => fireEvent.click(element);
const press = (key: string) => fireEvent.keyDown(document.body, { key });

beforeEach(async () => {
  vi.useFakeTimers({
    toFake: ['setTimeout', 'clearTimeout', 'setInterval', 'clearInterval', 'Date', 'performance'],
  });
  installStore(await openStore(crypto.randomUUID()));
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
  expect(session.state.questionList[0]).toMatchObject({ userAnswer: 'B', elapsedMs: 3000 });
});

it('is worked with the keyboard alone', async () => {
  const { session } = await open();
  await press('b');
  await press('ArrowRight');
  vi.advanceTimersByTime(250);
  await press('a');
  await press('ArrowRight');
  expect(session.state.questionList.map(({ userAnswer }) => userAnswer)).toEqual(['B', 'A']);
  expect(session.queIndex).toBe(1);
});

it('goes on with the next page', async () => {
  const { session, phone } = await open();
  session.togglePanel('card');
  await nextTick();
  await tap(screen.getByRole('button', { name: /^第2题/ }));
  session.togglePanel('card');
  await nextTick();
  await tap(screen.getByRole('button', { name: '交卷并查看结果' }));
  expect(option(/^A/)?.closest('section')?.textContent).toContain('第3问');
  session.handleBack();
  expect(phone.leave).toHaveBeenCalledOnce();
});
