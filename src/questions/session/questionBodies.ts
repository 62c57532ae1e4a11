// For sessions whose list holds only the ids of its questions: fetches the one on screen and those beside it. An entry is
// filled, never replaced: the clock and a photo hold on to it.
import { failureText } from '@/api/refusal';
import type { AnySession } from './questionSession';
import type { SessionQuestion } from './sessionState';

type Host<Question extends SessionQuestion> = Pick<
  AnySession<Question>,
  'state' | 'swiperQuestions' | 'isAwaited' | 'startClock'
>;

export class QuestionBodies<Question extends SessionQuestion> {
  /** By the entry of the list: a list that was loaded anew has others. */
  private readonly running = new WeakMap<Question, Promise<void>>();

  constructor(
    private readonly session: Host<Question>,
    /** Gives what belongs into each entry, in their order; nothing for a question that has left its bank. */
    private readonly fetchQuestions: (entries: Question[]) => Promise<(Partial<Question> | undefined)[]>,
    /** The list is fetched in pages of this many. */
    private readonly size = 1,
  ) {}

  loadAround(): void {
    const { swiperQuestions: slides, state } = this.session;
    const place = slides.findIndex(({ index }) => index === state.queIndex);
    for (const { index } of slides.slice(Math.max(0, place - 1), place + 2)) void this.load(index);
  }

  /** Never rejects: the entry tells what went wrong. */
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
