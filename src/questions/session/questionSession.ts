// What every answering screen does alike: it keeps its place in a list of questions, times the one on screen, moves on
// by itself after an answer, and does nothing more once its page is gone or another student has signed in.
//
// A session extends it with what is its own: where its questions come from, when an answer is final, how it ends. All it
// knows lies in `state`; the screen hands in a reactive one and draws what it finds there.
import { readUser, type UserRecord } from '@/api/user';
import type { ModalOptions } from '@/platform/dialogs';
import { isOwner } from '../bank/practiceKit';
import { isOptionLetter, optionOf, questionKey, type BankQuestion } from '../bank/question';
import { failureText } from '@/api/refusal';
import { PracticeClock, RequestGate } from '../bank/timing';

/** How long an answer can be looked at before the next question comes. */
const lookAtAnswer = 500;

export interface Slide<Question = BankQuestion> {
  /** The question's place in the whole list. */
  index: number;
  key: string;
  question: Question;
}

export interface SessionState<Question extends BankQuestion = BankQuestion> {
  /** Whom the session was opened for. */
  user: Pick<UserRecord, 'userOpenid' | 'nickName' | 'avatar'>;
  /** Names the batch of questions: another one has another name. */
  session: string;
  loading: boolean;
  /** Stands in place of the questions. */
  loadError: string;
  questionList: Question[];
  /** The place of the question on screen. */
  queIndex: number;
  /** "error": only the questions that were answered wrongly are looked at again. */
  lookQue: 'all' | 'error';
  /** What lies over the questions. */
  panel: 'card' | 'scratch' | null;
  /** A finger is between two questions, or has just left them. */
  swiperMoving: boolean;
}

export const newSessionState = <Question extends BankQuestion>(): SessionState<Question> => ({
  user: { userOpenid: '', nickName: '', avatar: '' },
  session: '',
  loading: true,
  loadError: '',
  questionList: [],
  queIndex: 0,
  lookQue: 'all',
  panel: null,
  swiperMoving: false,
});

/** What a session asks of the phone it runs on. */
export interface SessionPhone<Question extends BankQuestion = BankQuestion> {
  toast: (text: string) => unknown;
  /** True when the student agrees. */
  ask: (question: ModalOptions) => Promise<boolean>;
  /** Closes the page. */
  leave: () => Promise<unknown>;
  /** Puts a question into the student's collection, or takes it out again. */
  collect(question: Question, userOpenid: string): Promise<unknown>;
}

export abstract class QuestionSession<Question extends BankQuestion = BankQuestion> {
  readonly gate = new RequestGate();
  disposed = false;

  private visible = true;
  private timedQuestion: Question | undefined;
  private readonly clock = new PracticeClock((elapsedMs) => {
    if (this.timedQuestion) this.timedQuestion.elapsedMs += elapsedMs;
  });
  private tick: ReturnType<typeof setInterval> | undefined;
  private autoNext: ReturnType<typeof setTimeout> | undefined;
  private isCollecting = false;
  protected readonly collectTexts = {
    added: '收藏成功',
    removed: '取消收藏成功',
    failed: '收藏操作失败',
  };

  constructor(
    readonly state: SessionState<Question>,
    protected readonly phone: SessionPhone<Question>,
  ) {}

  /** Whether the question on screen is still being worked on: only that time counts. */
  protected abstract isTimed(): boolean;
  /** Another question is on screen. */
  protected questionChanged(): void {}
  /** Every second while the question on screen is timed. */
  protected secondPassed(): void {}
  /** The page came back to the front, and another student is signed in. */
  protected abstract accountChanged(): void;
  abstract saveDraft(): unknown;
  /** Loads the questions, at first or anew. */
  abstract getQueData(): Promise<void>;
  /** Takes every press of the back key. */
  abstract handleBack(): true;
  /** An option was tapped; absent where questions are only looked at. */
  chooseAnswer?(letter: string, index: number): void;
  /** Fetches a question of which only the id is known. */
  loadQuestion?(index: number): Promise<void>;

  /** A hand-in runs: until it has ended, nothing can be changed. */
  get submitting(): boolean {
    return false;
  }

  /** The answers can no longer be changed. */
  get locked(): boolean {
    return false;
  }

  /** The questions show their verdicts. */
  get ifAllAnswer(): boolean {
    return false;
  }

  /** The question whose analysis is on screen; empty while there is none to see. */
  get reviewedKey(): string {
    return '';
  }

  /** Whole seconds spent on all questions together. */
  get timeData(): number {
    return Math.floor(this.state.questionList.reduce((sum, { elapsedMs }) => sum + elapsedMs, 0) / 1000);
  }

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

  /** What tells the questions of this session apart. */
  protected keyOf(question: Question): string {
    return questionKey(question);
  }

  /** The places of the questions that were answered wrongly; none before there is a verdict. */
  get errorTagList(): number[] {
    return [];
  }

  /** What can be swiped through. */
  get swiperQuestions(): Slide<Question>[] {
    const { lookQue, questionList } = this.state;
    const slides = questionList.map((question, index) => ({ index, key: this.keyOf(question), question }));
    const wrong = lookQue === 'error' ? this.errorTagList : [];
    return wrong.length ? slides.filter(({ index }) => wrong.includes(index)) : slides;
  }

  isOwner(): boolean {
    return isOwner(this.state.user.userOpenid);
  }

  /** Whether what comes back from a wait still has a screen and a student to go to. */
  isAwaited(): boolean {
    return !this.disposed && this.isOwner();
  }

  toast(text: string): void {
    this.phone.toast(text);
  }

  /** The page is in front. The first time comes before the session has been opened for anybody. */
  activate(): void {
    this.visible = true;
    if (!this.user.userOpenid) return;
    if (this.isOwner()) this.startClock();
    else {
      this.pauseClock();
      this.accountChanged();
    }
  }

  deactivate(): void {
    this.visible = false;
    this.pauseClock();
    this.cancelAutoNext();
    this.state.swiperMoving = false;
    this.saveDraft();
  }

  dispose(): void {
    if (this.disposed) return;
    this.deactivate();
    this.disposed = true;
    this.gate.invalidate();
  }

  /** False when nobody is signed in. */
  protected openForStudent(): boolean {
    this.state.user = readUser();
    return this.state.user.userOpenid !== '';
  }

  /** A running clock is not set back; it goes on for the question that is on screen now. */
  protected startClock(): void {
    if (this.disposed || !this.visible || !this.currentQuestion || !this.isTimed() || !this.isOwner()) return;
    this.timedQuestion = this.currentQuestion;
    this.clock.start();
    clearInterval(this.tick);
    this.tick = setInterval(() => {
      this.clock.flush();
      this.secondPassed();
    }, 1000);
  }

  protected flushClock(): void {
    this.clock.flush();
  }

  protected pauseClock(): void {
    this.clock.pause();
    clearInterval(this.tick);
  }

  /** Puts a new list on the screen; what was on its way for the old one comes too late. */
  protected takeQuestions(questionList: Question[], session: string, queIndex = 0): void {
    this.pauseClock();
    this.cancelAutoNext();
    this.gate.invalidate();
    Object.assign(this.state, { session, questionList, queIndex, lookQue: 'all', panel: null });
  }

  /** The one way to another question, whatever leads there. */
  moveTo(index: number): void {
    if (index === this.state.queIndex || !this.state.questionList[index]) return;
    this.pauseClock();
    this.cancelAutoNext();
    this.state.queIndex = index;
    this.startClock();
    this.questionChanged();
  }

  /** From the answer card. It offers every question, also while only the wrong ones are looked at. */
  selectQue(index: number): void {
    if (!this.state.questionList[index]) return;
    if (this.swiperQuestions.every((slide) => slide.index !== index)) this.state.lookQue = 'all';
    this.cancelAutoNext();
    this.moveTo(index);
    this.state.panel = null;
  }

  setMoving(moving: boolean): void {
    this.state.swiperMoving = moving;
    if (moving) this.cancelAutoNext();
  }

  togglePanel(panel: 'card' | 'scratch'): void {
    this.cancelAutoNext();
    this.state.panel = this.state.panel === panel ? null : panel;
  }

  /** False when nothing lay over the questions. */
  protected closePanel(): boolean {
    const wasOpen = this.state.panel !== null;
    this.state.panel = null;
    return wasOpen;
  }

  /** The question that a tap on an option answers. None for a slide that moves or is not on screen. */
  protected answered(letter: string, index: number): Question | undefined {
    const question = this.currentQuestion;
    if (!question || index !== this.state.queIndex || this.state.swiperMoving || !this.isOwner())
      return undefined;
    return isOptionLetter(letter) && optionOf(question, letter).trim() ? question : undefined;
  }

  protected advanceSoon(): void {
    this.cancelAutoNext();
    this.autoNext = setTimeout(() => this.nextQue(), lookAtAnswer);
  }

  /** Whatever the student does meanwhile says that the question is not done with yet. */
  protected cancelAutoNext(): void {
    clearTimeout(this.autoNext);
  }

  /** After the last question comes the answer card. */
  private nextQue(): void {
    const next = this.state.queIndex + 1;
    if (this.state.questionList[next]) this.moveTo(next);
    else this.state.panel = 'card';
  }

  /** Puts the question on screen into the collection, or takes it out. */
  async toggleCollect(): Promise<void> {
    const question = this.currentQuestion;
    if (!question || question.isLoaded === false || this.isCollecting || !this.isOwner()) return;
    this.isCollecting = true;
    try {
      await this.phone.collect(question, this.user.userOpenid);
      if (!this.isAwaited()) return;
      question.userCollectQue = !question.userCollectQue;
      this.toast(this.collectTexts[question.userCollectQue ? 'added' : 'removed']);
      this.saveDraft();
    } catch (failure) {
      if (this.isAwaited()) this.toast(failureText(failure, this.collectTexts.failed));
    } finally {
      this.isCollecting = false;
    }
  }
}
