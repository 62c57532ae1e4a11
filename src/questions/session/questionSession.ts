// The base class of every screen on which questions are answered or reviewed. It loads the questions, tracks and times
// the current one, advances after an answer, and navigates between the report and the analyses. It stops acting once
// its page has closed or another account has signed in.
//
// A session extends it with its answer form and with where its questions come from. What only some sessions do is a part
// that they hold: HandIn, PhoneDraft, LeavingDraft, QuestionBodies, AnswerRecords, AnswerImages.
import { loadFailure, type LoadFailure } from '@/api/loaded';
import { failureText, loginEndedText } from '@/api/refusal';
import { currentOwner, hasLoginEnded, isOwner, readUser } from '@/api/user';
import type { ModalOptions } from '@/platform/dialogs';
import { cellsOf, type AnswerForm } from '../answers/answerForms';
import type { AnswerCell } from '../answers/answerStates';
import type { GivenAnswer, GivenAnswers } from '../answers/givenAnswers';
import { addStudiedTime } from '../bank/practiceApi';
import { questionKey, type BankQuestion } from '../bank/question';
import { PracticeClock, RequestGate, withTime, workedMs } from '../bank/timing';
import type { SessionQuestion, SessionState, Slide, HandInRecovery } from './sessionState';
import type { UnusedAnswers } from './unusedAnswers';

/** How long, in ms, an answer stays on screen before the next question appears. */
const lookAtAnswer = 500;

export const sessionTexts = {
  guest: '请登录后再练习',
  accountChanged: '登录账号已变化，请返回重新进入',
  notLoaded: '加载失败，请重试',
  allRight: '恭喜你，全部答对，没有错题',
  collected: '收藏成功',
  uncollected: '取消收藏成功',
  notCollected: '收藏操作失败',
};

/** The dialogs, navigation and requests that a session needs. Tests replace them. */
export interface SessionPhone<Question = BankQuestion> {
  toast: (text: string) => unknown;
  /** Shows a confirmation dialog, and resolves with true when the student agrees. */
  ask: (question: ModalOptions) => Promise<boolean>;
  /** Closes the page. */
  leave: () => Promise<unknown>;
  /**
   * Adds a question to the student's collection, or removes it. If it resolves with a text, that replaces the usual
   * toast.
   */
  collect?(question: Question, userOpenid: string): Promise<unknown>;
}

/** The dialog before the page closes. With `givesUp`, it says that the answers will be lost, and agreeing deletes them. */
export type LeavingQuestion = ModalOptions & { givesUp?: boolean };

/** A hand-in that the service has confirmed, and its reply. */
export interface Confirmed {
  pendingSubmission?: unknown;
  reply?: unknown;
}

/** The store in which a session saves unfinished work. */
export interface Drafts {
  /** The storage key. */
  readonly key?: string;
  /** An answer has changed. */
  changed(): void;
  moved?(): void;
  secondPassed?(): void;
  /** Resolves with false when the work could not be saved. */
  save?(): Promise<boolean>;
  /** Continues in this window with the draft that another window has stored. */
  takeOver?(): Promise<void>;
  /** The student has agreed to lose the work. */
  giveUp?(): void;
  /** Keeps the work for a reload of the page, because the service has taken it. */
  keepCopy?(confirmed: Confirmed): void;
  /** The work was read after a reload, and this was its hand-in. */
  readonly confirmed?: Confirmed;
  readonly unused?: UnusedAnswers;
  /** The page has closed. */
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
  /** Whether an answer is final as soon as it is tapped, and shows its analysis at once. */
  protected readonly judgesEachTap: boolean = false;
  /** Whether the screen is emptied when another account has signed in. A review of stored work is always emptied. */
  protected readonly hidesWorkFromOthers: boolean = false;
  /** Resolves with false if the study time could not be counted. */
  protected timeCounted: Promise<boolean> | undefined;
  /** The page's arguments. */
  protected query: Record<string, string> = {};

  protected visible = true;
  private timedQuestion: Question | undefined;
  private readonly clock = new PracticeClock((elapsedMs) => {
    const question = this.timedQuestion;
    if (!question) return;
    question.elapsedMs += elapsedMs;
    question.studied = withTime(question.studied, elapsedMs);
  });
  private tick: ReturnType<typeof setInterval> | undefined;
  private autoNext: ReturnType<typeof setTimeout> | undefined;
  private isCollecting = false;
  private isLeaving = false;

  constructor(
    readonly state: SessionState<Question, Submission, Marked>,
    protected readonly phone: SessionPhone<Question>,
  ) {}

  /**
   * Requests the questions and returns a function that applies them. That function is called only if the result is
   * still wanted. An error thrown here is shown on the screen.
   */
  protected abstract load(): Promise<() => unknown>;
  /** Handles a tap on the answer card's main button. */
  finishAnswer?(): Promise<void>;
  /** The dialog to show before the page closes. `isKept` is true when the draft holds all of the work. */
  protected leavingQuestion?(isKept: boolean): LeavingQuestion | undefined;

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

  /** Nothing is left that the draft on the phone would have to keep. */
  get isOver(): boolean {
    return this.ifAllAnswer;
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

  /** The recovery to offer while a hand-in is unconfirmed. */
  get recovery(): HandInRecovery | undefined {
    const { stage } = this.state;
    return stage.phase === 'unconfirmed' ? stage.recovery : undefined;
  }

  /** Whether the session holds work that the student would not want to lose. */
  get hasWork(): boolean {
    return (
      this.pendingSubmission !== null || this.state.questionList.some((one) => this.answers.isGiven(one))
    );
  }

  /** The key of the question whose analysis is on screen, or an empty text if there is none. */
  get reviewedKey(): string {
    const question = this.currentQuestion;
    const isShown = question && question.isLoaded !== false && !this.showReport;
    return isShown && this.isReviewed(question) ? this.currentKey : '';
  }

  /** Whole seconds spent on all questions together. */
  get timeData(): number {
    return Math.floor(workedMs(this.state.questionList) / 1000);
  }

  /** The indexes of the wrongly answered questions. The list is empty until there are verdicts. */
  get errorTagList(): number[] {
    return this.state.questionList.flatMap((question, index) =>
      this.isReviewed(question) && this.answers.isRight(question) === false ? [index] : [],
    );
  }

  /** One cell for each answer, for the answer card and the report. */
  get cells(): AnswerCell[] {
    return this.state.questionList.flatMap((question, index) =>
      cellsOf(this.answers, question, index, this.isReviewed(question)),
    );
  }

  /** The questions that the student can swipe through. */
  get swiperQuestions(): Slide<Question>[] {
    const { lookQue, questionList } = this.state;
    const slides = questionList.map((question, index) => ({ index, key: this.keyOf(question), question }));
    const wrong = lookQue === 'error' ? this.errorTagList : [];
    return wrong.length ? slides.filter(({ index }) => wrong.includes(index)) : slides;
  }

  /** Whether a question shows its verdict. Such a question accepts no answer and is not timed. */
  isReviewed(question: Question): boolean {
    return this.ifAllAnswer || (this.judgesEachTap && this.answers.isGiven(question));
  }

  /** Returns the key that identifies a question within this session. */
  protected keyOf(question: Question): string {
    return questionKey(question);
  }

  /** The number of answers is part of their keys, so a question whose sub-questions have changed takes no old ones. */
  private keyedAnswers(question: Question): [string, GivenAnswer][] {
    const given = this.answers.given(question);
    return given.map((answer, child) => [[this.keyOf(question), child, given.length].join(':'), answer]);
  }

  answersIn(questions: Question[] = this.state.questionList): GivenAnswers {
    return Object.fromEntries(questions.flatMap((question) => this.keyedAnswers(question)));
  }

  /** Puts these answers in place of those that the questions have. Returns the questions that got one. */
  giveAnswers(questions: Question[], answers: GivenAnswers): Question[] {
    return questions.filter((question) => {
      const given = this.keyedAnswers(question).map(([key]) => answers[key]);
      given.forEach((answer, child) => answer && this.answers.give(question, answer, child));
      return given.some(Boolean);
    });
  }

  /** The student has chosen to use these answers of an earlier version. Returns false if the session can't take them. */
  takeAnswers(answers: GivenAnswers): boolean {
    if (this.locked || !this.mayAct()) return false;
    const changed = this.giveAnswers(this.state.questionList, answers);
    for (const question of changed) this.answerGiven({ question, isSettled: false });
    return changed.length > 0;
  }

  isOwner(): boolean {
    return isOwner(this.user.userOpenid);
  }

  /** Whether the page is still open and its owner still signed in. Check this after every `await`. */
  isAwaited(): boolean {
    return !this.disposed && this.isOwner();
  }

  /** Like `isAwaited`, but tells the student why a tap has no effect. */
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

  async initialize({ copy = '', look, at, ...query }: Record<string, string>): Promise<void> {
    this.query = query;
    this.state.copy = copy;
    await this.getQueData();
    if (look !== undefined) this.returnToAnalysis(look === 'error' ? 'error' : 'all', Number(at));
  }

  /** The page's arguments for a reload, which then shows the same report or analysis again. */
  get argumentsForReload(): Record<string, string | number | undefined> {
    const { state } = this;
    const isAnalysis = this.ifAllAnswer && !this.showReport;
    const place = isAnalysis && { look: state.lookQue, at: state.queIndex };
    return { ...this.query, copy: state.copy || undefined, ...place };
  }

  /**
   * Called when the page comes to the front. The first call comes before the session has been opened for an account.
   */
  activate(): void {
    this.visible = true;
    if (!this.user.userOpenid) return;
    // A session that was opened during an ended login knew only the account's id, so the user record is read again.
    if (readUser().userOpenid === this.user.userOpenid) this.state.user = readUser();
    if (this.mayAct()) return this.startClock();
    this.rest();
    if (this.state.stage.phase === 'record') this.takeQuestions([], '');
    else if (this.hidesWorkFromOthers && !this.submitting) this.emptyScreen();
    else return;
    this.failToLoad({ because: this.texts.accountChanged, recovery: 'none' });
  }

  /** Takes the work off the screen. A draft stays where it is, and waits for its owner. */
  protected emptyScreen(): void {
    this.begin([], '');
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

  /**
   * Counts the time on open questions, which may be handed in from another phone, or never. That on others is reported with
   * their answers.
   */
  countTime(): void {
    const open = this.state.questionList.filter((question) => !this.isReviewed(question));
    this.timeCounted = addStudiedTime(open, this.user.userOpenid);
  }

  /** Resolves with false when the work could not be saved. The student has been told in that case. */
  async saveDraft(): Promise<boolean> {
    return (await this.drafts?.save?.()) ?? true;
  }

  /** Loads or reloads the questions. The old ones stay, in the draft too, until the new ones have arrived. */
  async getQueData(): Promise<void> {
    const { state, texts } = this;
    if (!this.user.userOpenid) state.user = { ...readUser(), userOpenid: currentOwner() };
    if (!this.user.userOpenid) return this.failToLoad({ because: texts.guest, recovery: 'signIn' });
    if (!this.isOwner()) return this.failToLoad({ because: texts.accountChanged, recovery: 'none' });
    const ticket = this.gate.next('questions');
    const isLatest = () => !this.disposed && this.gate.current('questions', ticket);
    this.rest();
    Object.assign(state, { loading: true, loadError: '' });
    try {
      const take = await this.load();
      if (!isLatest()) return;
      if (!this.isOwner()) return this.failToLoad({ because: texts.accountChanged, recovery: 'none' });
      state.loading = false;
      take();
      if (state.unused.length > 0) state.panel = 'unused';
      this.startClock();
    } catch (failure) {
      if (isLatest()) this.failToLoad(loadFailure(failure, texts.notLoaded));
    }
  }

  /** Shows a load failure. A report and its analyses stay on screen. */
  private failToLoad({ because, recovery }: LoadFailure): void {
    this.state.loading = false;
    if (this.state.stage.phase === 'marked') this.toast(because);
    else Object.assign(this.state, { loadError: because, loadRecovery: recovery });
  }

  /** Fetches a question of which only the id is known. */
  async loadQuestion(index: number): Promise<void> {
    await this.bodies?.load(index);
  }

  /** Puts a new list of questions on screen. Responses that are still in flight for the old list are ignored. */
  protected takeQuestions(
    questionList: Question[],
    session: string,
    index = 0,
    lookQue: 'all' | 'error' = 'all',
  ): void {
    this.rest();
    this.countTime();
    this.gate.invalidate();
    const queIndex = Math.max(0, Math.min(Math.trunc(index), questionList.length - 1));
    Object.assign(this.state, { session, questionList, queIndex, lookQue, panel: null });
    this.bodies?.loadAround();
  }

  /** Starts answering a list of questions, which is either new or restored from a draft. */
  protected begin(questionList: Question[], session: string, index = 0): void {
    this.takeQuestions(questionList, session, index);
    Object.assign(this.state, { stage: { phase: 'answering' }, copy: '' });
  }

  /** Clears the screen and loads the session from the start. */
  async reopen(): Promise<void> {
    this.begin([], '');
    await this.getQueData();
  }

  /** Whether the current question is being worked on. Only then does it accept answers and count time. */
  protected isOpen(): boolean {
    const { loading, busy } = this.state;
    const question = this.currentQuestion;
    if (!question || question.isLoaded === false || this.isReviewed(question)) return false;
    return !this.locked && !loading && !busy && this.isAwaited();
  }

  /** Starts timing the current question. A clock that is already running is not reset. */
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

  /** Stops the clock and everything else that runs for the current question. */
  rest(): void {
    this.clock.pause();
    clearInterval(this.tick);
    this.cancelAutoNext();
  }

  /** Moves to another question. Every change of question goes through this method. */
  moveTo(index: number): void {
    if (index === this.state.queIndex || !this.state.questionList[index]) return;
    this.rest();
    this.state.queIndex = index;
    this.startClock();
    this.bodies?.loadAround();
    this.drafts?.moved?.();
  }

  /** Opens a question from the answer card, which lists all questions even while only the wrong ones are reviewed. */
  selectQue(index: number, child?: number): void {
    if (!this.state.questionList[index]) return;
    if (this.swiperQuestions.every((slide) => slide.index !== index)) this.state.lookQue = 'all';
    this.cancelAutoNext();
    this.showChild(index, child);
    this.moveTo(index);
    this.state.panel = null;
  }

  /** Goes to the place behind the last answer. Call this after loading answers that the service has kept. */
  protected goOnAfterAnswers(): void {
    const { cells } = this;
    const next = cells.findLastIndex(({ state }) => state !== 'blank') + 1;
    const cell = cells[next] ?? cells.at(-1);
    if (cell) this.selectQue(cell.index, cell.child);
  }

  /** Goes to a question and, if one of its photos failed to upload, scrolls to that photo. */
  showFailedPhoto(index: number, child?: number): void {
    this.selectQue(index, child);
    this.state.photoAlerts += 1;
  }

  /** Selects one of a question's sub-questions. */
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

  /** Handles a tap on an option; `child` is the sub-question, if there is one. Taps are ignored while a slide moves. */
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

  /** Saves the draft and advances, unless the question now shows its analysis. */
  protected answerGiven({ question, isSettled }: { question: Question; isSettled: boolean }): void {
    this.drafts?.changed();
    this.cancelAutoNext();
    if (isSettled && !this.isReviewed(question))
      this.autoNext = setTimeout(() => this.nextQue(), lookAtAnswer);
  }

  /** Cancels the automatic advance, because any further action shows that the student is not done with the question. */
  cancelAutoNext(): void {
    clearTimeout(this.autoNext);
  }

  /** Advances to the next question, or opens the answer card after the last one. */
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

  /** Runs an exclusive operation, such as a removal. Meanwhile nothing is answered or timed. */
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

  /** Opens the analyses at this index: those of all questions, or only those of the wrong answers. */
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

  /** After a reload, an analysis is open again. */
  private returnToAnalysis(lookQue: 'all' | 'error', index: number): void {
    const { stage } = this.state;
    if (!this.ifAllAnswer) return;
    if (stage.phase === 'marked') stage.showReport = false;
    this.state.lookQue = lookQue;
    this.moveTo(index);
  }

  /**
   * The back key first closes an open panel, then returns from the analyses to the report, and then leaves the page.
   */
  handleBack(): void {
    const { stage, panel } = this.state;
    if (panel) this.state.panel = null;
    else if (stage.phase === 'marked' && !stage.showReport) stage.showReport = true;
    else void this.goBack();
  }

  /** The phone's back key does the same as the arrow in the title bar, unless a session overrides this. */
  handleBackKey(): void {
    this.handleBack();
  }

  /** The page can be left at any time, because a response may take a minute. What was sent goes on unseen. */
  async goBack(): Promise<void> {
    if (this.isLeaving) return;
    this.isLeaving = true;
    this.rest();
    try {
      const isKept = await this.saveDraft();
      const needsNoQuestion = this.state.elsewhere || (this.submitting && isKept);
      const question = needsNoQuestion ? undefined : this.leavingQuestion?.(isKept);
      if ((question && !(await this.ask(question))) || this.disposed) return;
      if (question?.givesUp) this.drafts?.giveUp?.();
      this.deactivate();
      await this.phone.leave();
    } finally {
      this.isLeaving = false;
      this.startClock();
    }
  }
}

/** The type of any session, for helpers that work with all of them. */
export type AnySession<Question extends SessionQuestion = SessionQuestion> = QuestionSession<
  Question,
  unknown,
  unknown
>;
