// The practice of one chapter: a batch of questions is answered, handed in, looked at again, and followed by the next.
// Until the service has confirmed the hand-in, everything lies in a draft on this phone as well.
import { isRecord, list, record, text, type Json } from '@/api/read';
import type { ModalOptions } from '@/platform/dialogs';
import { DraftStore } from '@/questions/session/draftStore';
import { HandInSession, type HandInState } from '@/questions/session/handInSession';
import {
  draftKey,
  DRAFT_VERSION,
  isSubmission,
  makeSubmission,
  readParameters,
  sessionId,
  validDraft,
  type PracticeDraft,
  type PracticeParameters,
  type PracticeSubmission,
  type QuestionBank,
  type StoredDraft,
} from '@/questions/bank/practiceKit';
import {
  hasAnswerContent,
  isOptionLetter,
  normalizeQuestions,
  readQuestion,
  type BankQuestion,
} from '@/questions/bank/question';
import { newSessionState, type SessionPhone } from '@/questions/session/questionSession';
import { failureText, Refusal } from '@/api/refusal';
import { readReport, type PracticeReportData } from '@/questions/bank/report';
import { jsonArg } from '@/utils/json';

/** What there is once the service has marked the batch. */
interface Marked {
  showResult: PracticeReportData;
  showSuccesTip: boolean;
}

export type PracticeState = HandInState<BankQuestion, PracticeSubmission, Marked>;

export const newPracticeState = (): PracticeState => ({
  ...newSessionState(),
  handIn: { phase: 'answering' },
});

export interface PracticePhone extends SessionPhone {
  drawBatch: (queinfo: PracticeParameters, userOpenid: string) => Promise<unknown[]>;
  submitPractice: (submission: PracticeSubmission, userOpenid: string) => Promise<Json>;
  /** Lets the page below show what was practised. */
  tellPageBelow: (subject: unknown) => unknown;
}

const accountChanged = '登录账号已变化，请返回重新进入';

export class ChapterPractice extends HandInSession<BankQuestion, PracticeSubmission, Marked> {
  protected override readonly unconfirmedText = '交卷未确认，答案已保存，请重试';
  private queinfo: PracticeParameters = {};

  constructor(
    state: PracticeState,
    protected override readonly phone: PracticePhone,
    private readonly bank: QuestionBank,
  ) {
    super(state, phone);
  }

  override get reviewedKey(): string {
    const { handIn } = this.state;
    return handIn.phase === 'marked' && !handIn.showSuccesTip ? this.currentKey : '';
  }

  override get errorTagList(): number[] {
    if (!this.ifAllAnswer) return [];
    return this.state.questionList.flatMap(({ userAnswer, rightAnswer }, index) =>
      userAnswer === rightAnswer ? [] : [index],
    );
  }

  /** The questions stay on the screen, but nothing is taken any more. */
  protected override accountChanged(): void {
    this.toast(accountChanged);
  }

  async initialize(query: Record<string, string>): Promise<void> {
    if (!this.openForStudent()) return this.failToLoad('请登录后再练习');
    const queinfo = jsonArg(query.queinfo);
    if (queinfo === undefined) return this.failToLoad('练习参数无效，请返回重新选择');
    if (!isRecord(queinfo)) return this.failToLoad('练习参数无效');
    this.queinfo = readParameters(queinfo);
    const drafts = new DraftStore(draftKey(this.user.userOpenid, this.bank, this.queinfo), () =>
      this.toast('本机进度保存失败，请勿关闭页面'),
    );
    const draft = this.findDraft(drafts);
    const goesOn = draft !== undefined && (await this.isWanted(draft));
    if (this.disposed) return;
    if (!this.isOwner()) return this.failToLoad(accountChanged);
    this.drafts = drafts;
    if (goesOn) this.restoreDraft(draft);
    else await this.loadBatch();
  }

  /** A draft without an answer is none. */
  private findDraft(drafts: DraftStore): StoredDraft | undefined {
    const draft = drafts.read();
    if (!validDraft(draft, this.user.userOpenid, this.bank)) return undefined;
    if (isSubmission(draft.pendingSubmission) || hasAnswerContent(draft.questions)) return draft;
    drafts.remove();
    return undefined;
  }

  /** What was handed in has to be confirmed first: there is nothing to ask then. */
  private async isWanted({ pendingSubmission }: StoredDraft): Promise<boolean> {
    if (isSubmission(pendingSubmission)) return true;
    return this.phone.ask({
      title: '继续上次练习',
      content: '发现未完成的练习，是否恢复答案和答题进度？',
      confirmText: '继续练习',
      cancelText: '重新开始',
      mustAnswer: true,
    });
  }

  private restoreDraft({ sessionId: session, questions, index, pendingSubmission }: StoredDraft): void {
    const pending = isSubmission(pendingSubmission) ? pendingSubmission : undefined;
    const submissionError = '上次交卷尚未确认，答案已保存，请重试';
    this.resume(questions.map(readQuestion), session, index, pending, submissionError);
    this.toast(pending ? '已恢复待确认交卷' : '已恢复上次答题进度');
  }

  override async getQueData(): Promise<void> {
    if (!this.state.loading && this.drafts && this.isOwner()) await this.loadBatch();
  }

  /** Until the new batch is there, the old one stays: on the screen, and in the draft. */
  private async loadBatch(): Promise<void> {
    const ticket = this.gate.next('questions');
    const isWanted = () => this.gate.current('questions', ticket) && this.isAwaited();
    this.state.loading = true;
    this.state.loadError = '';
    try {
      const batch = normalizeQuestions(await this.phone.drawBatch(this.queinfo, this.user.userOpenid));
      if (!isWanted()) return;
      if (batch.length > 0) this.startBatch(batch);
      else this.failToLoad('暂时没有更多题目了');
    } catch (failure) {
      if (isWanted()) this.failToLoad(failureText(failure, '加载失败，请重试'));
    } finally {
      this.state.loading = false;
      this.startClock();
    }
  }

  private startBatch(batch: BankQuestion[]): void {
    this.takeQuestions(batch, sessionId());
    this.state.handIn = { phase: 'answering' };
    void this.saveDraft();
  }

  private failToLoad(reason: string): void {
    const { state } = this;
    state.loading = false;
    state.loadError = reason;
    if (state.handIn.phase === 'marked' && state.handIn.showSuccesTip) this.toast(reason);
  }

  protected override draft(): Json {
    const { session, questionList, queIndex } = this.state;
    const draft: PracticeDraft = {
      version: DRAFT_VERSION,
      userId: this.user.userOpenid,
      bank: this.bank,
      sessionId: session,
      index: queIndex,
      questions: questionList,
      commentDrafts: {},
      pendingSubmission: this.pendingSubmission,
      savedAt: Date.now(),
    };
    return { ...draft };
  }

  /** Hands the batch in; an unconfirmed hand-in goes out once more, as it was. */
  async finishAnswer(): Promise<void> {
    const { state } = this;
    const { phase } = state.handIn;
    if (phase === 'submitting' || phase === 'marked' || !this.isOwner()) return;
    const unanswered = state.questionList.findIndex(({ userAnswer }) => !userAnswer);
    if (unanswered >= 0) {
      this.toast('请先完成所有题目后再交卷');
      this.selectQue(unanswered);
      return;
    }
    this.pauseClock();
    await this.send(
      this.pendingSubmission ?? makeSubmission(state.session, this.bank, this.queinfo, state.questionList),
    );
  }

  protected override submit(submission: PracticeSubmission): Promise<Json> {
    return this.phone.submitPractice(submission, this.user.userOpenid);
  }

  protected override acceptReply(reply: unknown): void {
    const { state } = this;
    const { report, answers } = record(reply);
    if (!this.isOwner()) throw new Error(accountChanged);
    const rightAnswers = readRightAnswers(answers);
    const isComplete =
      rightAnswers.size === state.questionList.length &&
      state.questionList.every(({ id }) => isOptionLetter(rightAnswers.get(String(id))));
    if (!isRecord(report) || !isComplete) throw new Error('交卷结果不完整，请重试确认');
    for (const question of state.questionList)
      question.rightAnswer = rightAnswers.get(String(question.id)) ?? '';
    state.handIn = { phase: 'marked', showResult: readReport(report), showSuccesTip: true };
    state.panel = null;
    this.drafts?.remove();
    this.phone.tellPageBelow(this.queinfo.subject);
  }

  protected override isRefusal(failure: unknown): boolean {
    return failure instanceof Refusal && failure.isFinal;
  }

  async giveUp(): Promise<void> {
    const isSure = await this.phone.ask({
      title: '放弃并重新开始',
      content: '这次的答案不再交卷，也不计入练习记录。确定放弃吗？',
      confirmText: '放弃',
    });
    if (!isSure || !this.isAwaited() || !this.canGiveUp) return;
    this.state.panel = null;
    await this.getQueData();
  }

  /** From the report to its questions: all of them, or only the wrong ones. */
  lookAnalysis({ type, index = 0 }: { type: 'all' | 'error'; index?: number }): void {
    const { handIn } = this.state;
    if (handIn.phase !== 'marked') return;
    const target = type === 'error' ? this.errorTagList[0] : index;
    if (target === undefined) {
      this.toast('恭喜你，全部答对，没有错题');
      return;
    }
    this.state.lookQue = type;
    this.moveTo(target);
    handIn.showSuccesTip = false;
  }

  async continueAnswer(): Promise<void> {
    if (this.state.loading || this.submitting) return;
    const question = { title: '继续练习', content: '开始下一组题目？', confirmText: '继续练习' };
    if ((await this.phone.ask(question)) && !this.disposed) await this.getQueData();
  }

  protected override backToReport(): boolean {
    const { handIn } = this.state;
    if (handIn.phase !== 'marked' || handIn.showSuccesTip) return false;
    handIn.showSuccesTip = true;
    return true;
  }

  protected override leavingQuestion(isKept: boolean): ModalOptions {
    return { title: '返回练习列表', content: this.leavingText(isKept) };
  }

  private leavingText(isKept: boolean): string {
    if (this.ifAllAnswer) return '练习已保存，确定返回？';
    if (!isKept) return '本机进度保存失败，返回后答案会丢失。确定返回？';
    return this.pendingSubmission
      ? '交卷结果尚未确认，已保留答案，下次可继续重试。确定返回？'
      : '答题进度已保存在本机，下次进入可继续。确定返回？';
  }
}

const readRightAnswers = (answers: unknown): Map<string, string> =>
  new Map(
    list(answers)
      .map(record)
      .map(({ queId, rightAnswer }) => [text(queId), text(rightAnswer)]),
  );
