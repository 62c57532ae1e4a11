// What every screen does alike on which questions are answered or looked at again: it loads them, keeps its place, times
// the one on screen, moves on after an answer, leads between report and analyses and out, and does nothing more once its
// page is gone or another student has signed in.
//
// A session extends it with its answer form and with where its questions come from. What only some sessions do is a part
// that they hold: HandIn, PhoneDraft, LeavingDraft, QuestionBodies, AnswerRecords, AnswerImages.
import { loadFailure, type LoadFailure } from '@/api/loaded';
import { failureText, loginEndedText } from '@/api/refusal';
import { currentOwner, hasLoginEnded, isOwner, readUser } from '@/api/user';
import type { ModalOptions } from '@/platform/dialogs';
import { cellsOf, type AnswerForm } from '../answers/answerForms';
import type { AnswerCell } from '../answers/answerStates';
import { questionKey, type BankQuestion } from '../bank/question';
import { PracticeClock, RequestGate, workedMs } from '../bank/timing';
import type { SessionQuestion, SessionState, Slide, WayOn } from './sessionState';

/** How long an answer can be looked at before the next question comes. */
const lookAtAnswer = 500;

export const sessionTexts = {
  guest: '请登录后再练习',
  accountChanged: '登录账号已变化，请返回重新进入',
  notLoaded: '加载失败，请重试',
  allRight: '恭喜你，全部答对，没有错题',
  submitting: '正在确认交卷结果，请稍候',
  collected: '收藏成功',
  uncollected: '取消收藏成功',
  notCollected: '收藏操作失败',
};

/** What a session asks of the phone it runs on. */
export interface SessionPhone<Question = BankQuestion> {
  toast: (text: string) => unknown;
  /** True when the student agrees. */
  ask: (question: ModalOptions) => Promise<boolean>;
  /** Closes the page. */
  leave: () => Promise<unknown>;
  /** Puts a question into the student's collection, or takes it out again. A text that it gives is said in place of the usual one. */
  collect?(question: Question, userOpenid: string): Promise<unknown>;
}

/** Where unfinished work is kept. */
export interface Drafts {
  /** An answer has changed. */
  changed(): void;
  moved?(): void;
  secondPassed?(): void;
  /** False when what there is to keep was not taken. */
  save?(): Promise<boolean>;
  /** Goes on in this window with what another one has stored. */
  takeOver?(): Promise<void>;
  /** The page is gone. */
  end(): void;
}

export abstract class QuestionSession<
  Question extends SessionQuestion = BankQuestion,
  Submission = never,
  Marked = never,
> {
  readonly gate = new RequestGate();
  disposed = false;
  drafts: Drafts | undefined;

  protected abstract readonly answers: AnswerForm<Question>;
  protected readonly texts = sessionTexts;
  protected readonly bodies?: { loadAround(): void; load(index: number): Promise<void> };
  /** An answer is final at its tap, and its analysis shows at once. */
  protected readonly judgesEachTap: boolean = false;
  /** The page's arguments. */
  protected query: Record<string, string> = {};

  private visible = true;
  private timedQuestion: Question | undefined;
  private readonly clock = new PracticeClock((elapsedMs) => {
    if (this.timedQuestion) this.timedQuestion.elapsedMs += elapsedMs;
  });
  private tick: ReturnType<typeof setInterval> | undefined;
  private autoNext: ReturnType<typeof setTimeout> | undefined;
  private isCollecting = false;

  constructor(
    readonly state: SessionState<Question, Submission, Marked>,
    protected readonly phone: SessionPhone<Question>,
  ) {}

  /** Asks the service. What it gives is done only while it is still wanted; what it throws is shown. */
  protected abstract load(): Promise<() => unknown>;
  /** What the answer card's button does. */
  finishAnswer?(): Promise<void>;
  /** What is asked before the page closes; `isKept`: the draft holds everything. */
  protected leavingQuestion?(isKept: boolean): ModalOptions | undefined;

  get user() {
    return this.state.user;
  }

  get queIndex(): number {
    return this.state.queIndex;
  }

  get currentQuestion(): Question | undefined {
    return this.state.questionList[this.state.queIndex];
  }

  get currentKey(): string {
    return this.currentQuestion ? this.keyOf(this.currentQuestion) : '';
  }

  get submitting(): boolean {
    return this.state.stage.phase === 'submitting';
  }

  /** The answers can no longer be changed. */
  get locked(): boolean {
    return this.state.stage.phase !== 'answering' || this.state.elsewhere;
  }

  /** All questions show their verdicts. */
  get ifAllAnswer(): boolean {
    const { phase } = this.state.stage;
    return phase === 'marked' || phase === 'record';
  }

  get marked(): Marked | undefined {
    const { stage } = this.state;
    return stage.phase === 'marked' ? stage.marked : undefined;
  }

  get showReport(): boolean {
    const { stage } = this.state;
    return stage.phase === 'marked' && stage.showReport;
  }

  get pendingSubmission(): Submission | null {
    const { stage } = this.state;
    return 'pendingSubmission' in stage ? stage.pendingSubmission : null;
  }

  get submissionError(): string {
    const { stage } = this.state;
    const error = ('submissionError' in stage && stage.submissionError) || '';
    return error === loginEndedText && !hasLoginEnded() ? '已重新登录，请重试交卷' : error;
  }

  /** From a hand-in that is not confirmed. */
  get wayOn(): WayOn | undefined {
    const { stage } = this.state;
    return stage.phase === 'unconfirmed' ? stage.wayOn : undefined;
  }

  /** Whether there is something that the student would miss. */
  get hasWork(): boolean {
    return (
      this.pendingSubmission !== null || this.state.questionList.some((one) => this.answers.isGiven(one))
    );
  }

  /** The question whose analysis is on screen; empty while there is none to see. */
  get reviewedKey(): string {
    const question = this.currentQuestion;
    const isShown = question && question.isLoaded !== false && !this.showReport;
    return isShown && this.isReviewed(question) ? this.currentKey : '';
  }

  /** Whole seconds spent on all questions together. */
  get timeData(): number {
    return Math.floor(workedMs(this.state.questionList) / 1000);
  }

  /** The places of the questions that were answered wrongly; none before there is a verdict. */
  get errorTagList(): number[] {
    return this.state.questionList.flatMap((question, index) =>
      this.isReviewed(question) && this.answers.isRight(question) === false ? [index] : [],
    );
  }

  /** For the answer card and the report. */
  get cells(): AnswerCell[] {
    return this.state.questionList.flatMap((question, index) =>
      cellsOf(this.answers, question, index, this.isReviewed(question)),
    );
  }

  /** What can be swiped through. */
  get swiperQuestions(): Slide<Question>[] {
    const { lookQue, questionList } = this.state;
    const slides = questionList.map((question, index) => ({ index, key: this.keyOf(question), question }));
    const wrong = lookQue === 'error' ? this.errorTagList : [];
    return wrong.length ? slides.filter(({ index }) => wrong.includes(index)) : slides;
  }

  /** Whether a question shows its verdict, and so takes neither answers nor time. */
  isReviewed(question: Question): boolean {
    return this.ifAllAnswer || (this.judgesEachTap && this.answers.isGiven(question));
  }

  /** What tells the questions of this session apart. */
  protected keyOf(question: Question): string {
    return questionKey(question);
  }

  isOwner(): boolean {
    return isOwner(this.user.userOpenid);
  }

  /** Whether what comes back from a wait still has a screen and a student to go to. */
  isAwaited(): boolean {
    return !this.disposed && this.isOwner();
  }

  /** As `isAwaited`, for a tap that must not end without a word. */
  mayAct(): boolean {
    if (!this.disposed && !this.isOwner()) this.toast(this.texts.accountChanged);
    return this.isAwaited();
  }

  toast(text: string): void {
    this.phone.toast(text);
  }

  ask(question: ModalOptions): Promise<boolean> {
    return this.phone.ask(question);
  }

  async initialize(query: Record<string, string>): Promise<void> {
    this.query = query;
    await this.getQueData();
  }

  /** The page is in front. The first time comes before the session has been opened for anybody. */
  activate(): void {
    this.visible = true;
    if (!this.user.userOpenid) return;
    // Opened while the login had ended, the session knew nothing but the account.
    if (readUser().userOpenid === this.user.userOpenid) this.state.user = readUser();
    if (this.mayAct()) return this.startClock();
    this.rest();
    if (this.state.stage.phase !== 'record') return;
    this.takeQuestions([], '');
    this.failToLoad({ because: this.texts.accountChanged, way: 'none' });
  }

  deactivate(): void {
    this.visible = false;
    this.rest();
    this.state.swiperMoving = false;
    void this.saveDraft();
  }

  dispose(): void {
    if (this.disposed) return;
    this.deactivate();
    this.drafts?.end();
    this.disposed = true;
    this.gate.invalidate();
  }

  /** False when what there is to keep was not taken; the student has been told then. */
  async saveDraft(): Promise<boolean> {
    return (await this.drafts?.save?.()) ?? true;
  }

  /** Loads the questions, at first or anew. Until the new ones are there the old ones stay, in the draft too. */
  async getQueData(): Promise<void> {
    const { state, texts } = this;
    if (!this.user.userOpenid) state.user = { ...readUser(), userOpenid: currentOwner() };
    if (!this.user.userOpenid) return this.failToLoad({ because: texts.guest, way: 'signIn' });
    if (!this.isOwner()) return this.failToLoad({ because: texts.accountChanged, way: 'none' });
    const ticket = this.gate.next('questions');
    const isLatest = () => !this.disposed && this.gate.current('questions', ticket);
    this.rest();
    Object.assign(state, { loading: true, loadError: '' });
    try {
      const take = await this.load();
      if (!isLatest()) return;
      if (!this.isOwner()) return this.failToLoad({ because: texts.accountChanged, way: 'none' });
      state.loading = false;
      take();
      this.startClock();
    } catch (failure) {
      if (isLatest()) this.failToLoad(loadFailure(failure, texts.notLoaded));
    }
  }

  /** A report and its analyses stay where they are. */
  private failToLoad({ because, way }: LoadFailure): void {
    this.state.loading = false;
    if (this.state.stage.phase === 'marked') this.toast(because);
    else Object.assign(this.state, { loadError: because, loadWay: way });
  }

  /** Fetches a question of which only the id is known. */
  async loadQuestion(index: number): Promise<void> {
    await this.bodies?.load(index);
  }

  /** Puts a new list on the screen; what was on its way for the old one comes too late. */
  protected takeQuestions(
    questionList: Question[],
    session: string,
    index = 0,
    lookQue: 'all' | 'error' = 'all',
  ): void {
    this.rest();
    this.gate.invalidate();
    const queIndex = Math.max(0, Math.min(Math.trunc(index), questionList.length - 1));
    Object.assign(this.state, { session, questionList, queIndex, lookQue, panel: null });
    this.bodies?.loadAround();
  }

  /** Questions to be answered, new ones or those of a draft. */
  protected begin(questionList: Question[], session: string, index = 0): void {
    this.takeQuestions(questionList, session, index);
    this.state.stage = { phase: 'answering' };
  }

  /** Forgets what is on screen, and loads as at first. */
  async reopen(): Promise<void> {
    this.begin([], '');
    await this.getQueData();
  }

  /** Whether the question on screen is being worked on: only then it takes answers, and only that time counts. */
  protected isOpen(): boolean {
    const { loading, busy } = this.state;
    const question = this.currentQuestion;
    if (!question || question.isLoaded === false || this.isReviewed(question)) return false;
    return !this.locked && !loading && !busy && this.isAwaited();
  }

  /** A running clock is not set back; it goes on for the question that is on screen now. */
  startClock(): void {
    if (!this.visible || !this.isOpen()) return;
    this.timedQuestion = this.currentQuestion;
    this.clock.start();
    clearInterval(this.tick);
    this.tick = setInterval(() => this.secondPassed(), 1000);
  }

  protected secondPassed(): void {
    this.clock.flush();
    this.drafts?.secondPassed?.();
  }

  /** Ends all that runs for the question on screen. */
  rest(): void {
    this.clock.pause();
    clearInterval(this.tick);
    this.cancelAutoNext();
  }

  /** The one way to another question, whatever leads there. */
  moveTo(index: number): void {
    if (index === this.state.queIndex || !this.state.questionList[index]) return;
    this.rest();
    this.state.queIndex = index;
    this.startClock();
    this.bodies?.loadAround();
    this.drafts?.moved?.();
  }

  /** From the answer card. It offers every question, also while only the wrong ones are looked at. */
  selectQue(index: number, child?: number): void {
    if (!this.state.questionList[index]) return;
    if (this.swiperQuestions.every((slide) => slide.index !== index)) this.state.lookQue = 'all';
    this.cancelAutoNext();
    this.showChild(index, child);
    this.moveTo(index);
    this.state.panel = null;
  }

  /** Brings a sub-question to the front of its question. */
  showChild(index: number, child: number | undefined): void {
    const question = this.state.questionList[index];
    if (question && child !== undefined) question.tab = child;
  }

  setMoving(moving: boolean): void {
    this.state.swiperMoving = moving;
    if (moving) this.cancelAutoNext();
  }

  togglePanel(panel: 'card' | 'scratch'): void {
    this.cancelAutoNext();
    this.state.panel = this.state.panel === panel ? null : panel;
  }

  /** An option was tapped, of the sub-question `child` where there are some. A slide that moves takes no tap. */
  chooseAnswer(letter: string, index: number, child?: number): void {
    const question = this.currentQuestion;
    if (!question || index !== this.queIndex || this.state.swiperMoving) return;
    if (!this.mayAct() || !this.isOpen()) return;
    const taken = this.answers.choose(question, letter, child);
    if (!taken) return;
    if (this.isReviewed(question)) this.rest();
    else this.clock.flush();
    if (this.submissionError) this.state.stage = { phase: 'answering' };
    this.answerGiven({ question, isSettled: taken === 'settled' });
  }

  /** Keeps the draft and moves on, unless the question now shows its analysis. */
  protected answerGiven({ question, isSettled }: { question: Question; isSettled: boolean }): void {
    this.drafts?.changed();
    this.cancelAutoNext();
    if (isSettled && !this.isReviewed(question))
      this.autoNext = setTimeout(() => this.nextQue(), lookAtAnswer);
  }

  /** Whatever the student does meanwhile says that the question is not done with yet. */
  cancelAutoNext(): void {
    clearTimeout(this.autoNext);
  }

  /** After the last question comes the answer card. */
  protected nextQue(): void {
    const next = this.state.queIndex + 1;
    if (this.state.questionList[next]) this.moveTo(next);
    else this.state.panel = 'card';
  }

  /** Puts the question on screen into the collection, or takes it out. */
  async toggleCollect(): Promise<void> {
    const question = this.currentQuestion;
    if (!question || question.isLoaded === false || this.isCollecting || !this.phone.collect) return;
    if (!this.mayAct()) return;
    this.isCollecting = true;
    try {
      const said = await this.phone.collect(question, this.user.userOpenid);
      if (!this.isAwaited()) return;
      question.userCollectQue = !question.userCollectQue;
      const usual = this.texts[question.userCollectQue ? 'collected' : 'uncollected'];
      this.toast(typeof said === 'string' ? said : usual);
      void this.saveDraft();
    } catch (failure) {
      if (this.isAwaited()) this.toast(failureText(failure, this.texts.notCollected));
    } finally {
      this.isCollecting = false;
    }
  }

  /** Does what excludes all else, such as a removal; meanwhile nothing is answered or timed, and the page stays. */
  protected async alone(work: () => Promise<unknown>, failed = '操作失败，请重试'): Promise<void> {
    if (this.state.busy || this.submitting) return;
    this.state.busy = true;
    this.rest();
    try {
      await work();
    } catch (failure) {
      if (this.isAwaited()) this.toast(failureText(failure, failed));
    } finally {
      this.state.busy = false;
      this.startClock();
    }
  }

  /** To the analyses: all of them from this place on, or only those of the wrong answers. */
  lookAnalysis({ type, index = 0, child }: { type: 'all' | 'error'; index?: number; child?: number }): void {
    const { stage } = this.state;
    if (!this.ifAllAnswer || !this.mayAct()) return;
    const target = type === 'error' ? this.errorTagList[0] : index;
    if (target === undefined) return this.toast(this.texts.allRight);
    this.state.lookQue = type;
    this.showChild(target, child);
    this.moveTo(target);
    this.bodies?.loadAround();
    if (stage.phase === 'marked') stage.showReport = false;
  }

  /** The back key closes what lies on top, then leads from the questions to their report, then out. */
  handleBack(): void {
    const { stage, panel } = this.state;
    if (this.submitting) this.toast(this.texts.submitting);
    else if (panel) this.state.panel = null;
    else if (stage.phase === 'marked' && !stage.showReport) stage.showReport = true;
    else void this.goBack();
  }

  goBack(): Promise<void> {
    return this.alone(async () => {
      const isKept = await this.saveDraft();
      const question = this.state.elsewhere ? undefined : this.leavingQuestion?.(isKept);
      if ((question && !(await this.ask(question))) || this.disposed) return;
      this.deactivate();
      await this.phone.leave();
    });
  }
}

/** Any session, for what works with all of them. */
export type AnySession<Question extends SessionQuestion = SessionQuestion> = QuestionSession<
  Question,
  unknown,
  unknown
>;
