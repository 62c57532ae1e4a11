// A stored practice, looked at again question by question. Nothing is timed, answered or kept here.
import {
  fetchHistoryQuestion,
  fetchPracticeHistory,
  normalizePracticeHistory,
  type HistoryQuestion,
  type PracticeHistory,
} from '@/questions/bank/practiceHistory';
import { QuestionBodies } from '@/questions/session/questionBodies';
import { QuestionSession } from '@/questions/session/questionSession';
import { failureText } from '@/api/refusal';
import { jsonArg } from '@/utils/json';

export class HistoryReview extends QuestionSession<HistoryQuestion> {
  private historyOptions: Record<string, string> = {};
  private historySeconds = 0;
  private readonly bodies = new QuestionBodies<HistoryQuestion>(this, (entry) =>
    fetchHistoryQuestion(entry, this.user.userOpenid),
  );

  override get errorTagList(): number[] {
    return this.state.questionList.flatMap(({ recordCorrect }, index) => (recordCorrect ? [] : [index]));
  }

  override get ifAllAnswer(): boolean {
    return true;
  }

  override get reviewedKey(): string {
    return this.currentQuestion?.isLoaded ? this.currentKey : '';
  }

  /** As the record has it, which may differ from the sum of its answers. */
  override get timeData(): number {
    return this.historySeconds;
  }

  protected override isTimed(): boolean {
    return false;
  }

  override saveDraft(): void {
    // There is nothing to keep.
  }

  protected override questionChanged(): void {
    this.bodies.loadAround();
  }

  override loadQuestion(index: number): Promise<void> {
    return this.bodies.load(index);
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
    if (this.openForStudent()) return this.getQueData();
    this.state.loading = false;
    this.state.loadError = '请登录后再练习';
  }

  override async getQueData(): Promise<void> {
    const { state } = this;
    if (!this.isOwner()) return;
    this.takeQuestions([], '');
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
    this.bodies.loadAround();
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
    this.historySeconds = seconds;
    state.session = `history:${recordId || 'link'}:${ticket}`;
    state.questionList = questions;
    const [firstWrong] = type === 'error' ? this.errorTagList : [];
    const asked = Number(queIndex);
    state.lookQue = firstWrong === undefined ? 'all' : 'error';
    state.queIndex = firstWrong ?? (questions[asked] ? asked : 0);
  }

  override handleBack(): true {
    if (!this.closePanel()) void this.phone.leave();
    return true;
  }
}
