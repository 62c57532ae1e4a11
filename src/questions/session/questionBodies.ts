// For sessions whose list holds only the ids of its questions: fetches the one on screen and those beside it.
import type { BankQuestion } from '../bank/question';
import type { QuestionSession } from './questionSession';
import { failureText } from '@/api/refusal';

type Host<Question extends BankQuestion> = Pick<
  QuestionSession<Question>,
  'state' | 'swiperQuestions' | 'isAwaited'
>;

export class QuestionBodies<Question extends BankQuestion> {
  /** By the entry of the list: a list that was loaded anew has others. */
  private readonly running = new WeakMap<Question, Promise<void>>();

  constructor(
    private readonly session: Host<Question>,
    /** Gives the entry with its question. */
    private readonly fetchQuestion: (entry: Question) => Promise<Question>,
  ) {}

  loadAround(): void {
    const { swiperQuestions: slides, state } = this.session;
    const place = slides.findIndex(({ index }) => index === state.queIndex);
    for (const { index } of slides.slice(Math.max(0, place - 1), place + 2)) void this.load(index);
  }

  /** Never rejects: the entry tells what went wrong. */
  load(index: number): Promise<void> {
    const entry = this.session.state.questionList[index];
    if (entry?.isLoaded !== false || !this.session.isAwaited()) return Promise.resolve();
    const loading =
      this.running.get(entry) ?? this.fetch(entry, index).finally(() => this.running.delete(entry));
    this.running.set(entry, loading);
    return loading;
  }

  private async fetch(entry: Question, index: number): Promise<void> {
    const { questionList } = this.session.state;
    const isThere = () => this.session.isAwaited() && questionList[index] === entry;
    entry.loadError = '';
    try {
      const question = await this.fetchQuestion(entry);
      if (isThere()) questionList[index] = question;
    } catch (failure) {
      if (isThere()) entry.loadError = failureText(failure, '题目加载失败，请重试');
    }
  }
}
