// A stored practice, looked at again question by question. Nothing is timed, answered or kept here.
import { failureText } from '@/questions/refusal';
import {
  fetchHistoryQuestion,
  fetchPracticeHistory,
  normalizePracticeHistory,
  type HistoryQuestion,
  type PracticeHistory,
} from '@/questions/practiceHistory';
import {
  newSessionState,
  QuestionSession,
  type SessionPhone,
  type SessionState,
} from '@/questions/questionSession';
import { jsonArg } from '@/utils/json';

export interface HistoryState extends SessionState<HistoryQuestion> {
  loading: boolean;
  loadError: string;
  /** How long the practice took. */
  historySeconds: number;
}

export const newHistoryState = (): HistoryState => ({
  ...newSessionState<HistoryQuestion>(),
  loading: true,
  loadError: '',
  historySeconds: 0,
});

export class HistoryReview extends QuestionSession<HistoryQuestion> {
  private historyOptions: Record<string, string> = {};
  /** The questions that are on their way from the bank. */
  private bodies = new Map<string, Promise<void>>();

  constructor(
    override readonly state: HistoryState,
    phone: SessionPhone,
  ) {
    super(state, phone);
  }

  override get errorTagList(): number[] {
    return this.state.questionList.flatMap(({ recordCorrect }, index) => (recordCorrect ? [] : [index]));
  }

  protected override isTimed(): boolean {
    return false;
  }

  override saveDraft(): void {
    // There is nothing to keep.
  }

  protected override questionChanged(): void {
    this.ensureHistoryQuestions();
  }

  protected override accountChanged(): void {
    const reason = '登录账号已变化，请返回重新进入';
    this.takeQuestions([], '');
    this.state.loading = false;
    this.state.loadError = reason;
    this.toast(reason);
  }

  async initialize(query: Record<string, string>): Promise<void> {
    this.historyOptions = query;
    if (this.openForStudent()) return this.loadHistoryRecord();
    this.state.loading = false;
    this.state.loadError = '请登录后再练习';
  }

  async loadHistoryRecord(): Promise<void> {
    const { state } = this;
    if (!this.isOwner()) return;
    this.takeQuestions([], '');
    this.bodies = new Map();
    const ticket = this.gate.next('historyRecord');
    const isLatest = () => !this.disposed && this.gate.current('historyRecord', ticket);
    state.loading = true;
    state.loadError = '';
    try {
      const history = await this.readHistory();
      if (isLatest() && this.isOwner()) this.showHistory(history, ticket);
    } catch (failure) {
      if (isLatest()) state.loadError = failureText(failure, '练习记录加载失败，请重试');
    }
    if (!isLatest()) return;
    state.loading = false;
    this.ensureHistoryQuestions();
  }

  /** From the service, or out of the page's arguments. */
  private async readHistory(): Promise<PracticeHistory> {
    const { recordId, subject, userAns } = this.historyOptions;
    const { userOpenid } = this.user;
    if (recordId) return fetchPracticeHistory(recordId, userOpenid);
    const answers = jsonArg(userAns);
    if (answers === undefined) throw new Error('练习记录参数无效，请返回报告重新进入');
    return normalizePracticeHistory({ subject, userAns: answers }, userOpenid);
  }

  private showHistory({ questions, seconds }: PracticeHistory, ticket: number): void {
    const { recordId, type, queIndex } = this.historyOptions;
    const { state } = this;
    state.session = `history:${recordId || 'link'}:${ticket}`;
    state.questionList = questions;
    state.historySeconds = seconds;
    const [firstWrong] = type === 'error' ? this.errorTagList : [];
    const asked = Number(queIndex);
    state.lookQue = firstWrong === undefined ? 'all' : 'error';
    state.queIndex = firstWrong ?? (questions[asked] ? asked : 0);
  }

  /** Only what is on screen and what lies beside it is fetched. */
  private ensureHistoryQuestions(): void {
    const slides = this.swiperQuestions;
    const place = slides.findIndex(({ index }) => index === this.queIndex);
    for (const slide of slides.slice(Math.max(0, place - 1), place + 2)) {
      void this.loadHistoryQuestion(slide.index);
    }
  }

  /** Fetches a question once, also when it failed before. It never rejects: the question tells what went wrong. */
  loadHistoryQuestion(index: number): Promise<void> {
    const question = this.state.questionList[index];
    if (!question || question.historyLoaded || !this.isAwaited()) return Promise.resolve();
    const { bodies } = this;
    const running = bodies.get(question.historyKey);
    if (running) return running;
    const loading = this.fetchBody(question, index).finally(() => bodies.delete(question.historyKey));
    bodies.set(question.historyKey, loading);
    return loading;
  }

  private async fetchBody(question: HistoryQuestion, index: number): Promise<void> {
    const { questionList } = this.state;
    const isThere = () => this.isAwaited() && questionList[index] === question;
    question.historyError = '';
    try {
      const loaded = await fetchHistoryQuestion(question, this.user.userOpenid);
      if (isThere()) questionList[index] = loaded;
    } catch (failure) {
      if (isThere()) question.historyError = failureText(failure, '题目加载失败，请重试');
    }
  }

  override async toggleCollect(): Promise<void> {
    if (this.currentQuestion?.historyLoaded) await super.toggleCollect();
  }

  handleBack(): true {
    if (!this.closePanel()) void this.phone.leave();
    return true;
  }
}
