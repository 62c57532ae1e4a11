// Fetches question bodies for a session whose list starts with ids only: the question on screen and its neighbours.
// Entries are updated in place and never replaced, because the clock and the photo uploads keep references to them.
import { failureText } from '@/api/refusal';
import type { AnySession } from './questionSession';
import type { SessionQuestion } from './sessionState';

type Host<Question extends SessionQuestion> = Pick<
  AnySession<Question>,
  'state' | 'swiperQuestions' | 'isAwaited' | 'startClock'
>;

export class QuestionBodies<Question extends SessionQuestion> {
  /**
   * The requests in flight, keyed by list entry. A reloaded list has new entries, so it never reuses an old request.
   */
  private readonly running = new WeakMap<Question, Promise<void>>();

  constructor(
    private readonly session: Host<Question>,
    /** Fetches the bodies in the order of the entries, with undefined for a question that was deleted from its bank. */
    private readonly fetchQuestions: (entries: Question[]) => Promise<(Partial<Question> | undefined)[]>,
    /** How many questions one request fetches. */
    private readonly size = 1,
  ) {}

  loadAround(): void {
    const { swiperQuestions: slides, state } = this.session;
    const place = slides.findIndex(({ index }) => index === state.queIndex);
    for (const { index } of slides.slice(Math.max(0, place - 1), place + 2)) void this.load(index);
  }

  /** Loads one question. It never rejects; a failure is stored in the entry's `loadError`. */
  load(index: number): Promise<void> {
    const { questionList } = this.session.state;
    const entry = questionList[index];
    if (entry?.isLoaded !== false || !this.session.isAwaited()) return Promise.resolve();
    const first = index - (index % this.size);
    return this.running.get(entry) ?? this.loadPage(questionList.slice(first, first + this.size));
  }

  private loadPage(page: Question[]): Promise<void> {
    const loading = this.fill(page).finally(() => page.forEach((entry) => this.running.delete(entry)));
    for (const entry of page) this.running.set(entry, loading);
    return loading;
  }

  private async fill(page: Question[]): Promise<void> {
    const missing = () => page.filter(({ isLoaded }) => isLoaded === false);
    let loadError = '题目已删除或暂不可用';
    for (const entry of missing()) entry.loadError = '';
    try {
      const questions = await this.fetchQuestions(page);
      if (!this.session.isAwaited()) return;
      for (const entry of missing()) {
        const question = questions[page.indexOf(entry)];
        if (question) Object.assign(entry, question, { isLoaded: true });
      }
      this.session.startClock();
    } catch (failure) {
      loadError = failureText(failure, '题目加载失败，请重试');
    }
    for (const entry of missing()) entry.loadError = loadError;
  }
}
