// A session that is handed in as a whole. Its answers lie in a draft on this phone until the service has confirmed them,
// and what was once on its way is never changed again: a retry sends it as it was, after a restart too.
import { number, type Json } from '@/api/read';
import type { ModalOptions } from '@/platform/dialogs';
import type { DraftStore } from './draftStore';
import { hasAnswerContent, type BankQuestion } from '../bank/question';
import { QuestionSession, type SessionPhone, type SessionState } from './questionSession';
import { failureText } from '@/api/refusal';

/** From the first answer to the report. `Marked` is what a session has once its hand-in was accepted. */
export type HandIn<Submission, Marked> =
  | { phase: 'answering' }
  | { phase: 'submitting'; pendingSubmission: Submission }
  | {
      phase: 'unconfirmed';
      pendingSubmission: Submission;
      submissionError: string;
      /** The service will refuse it every time. */
      isRefused: boolean;
    }
  | ({ phase: 'marked' } & Marked);

export interface HandInState<
  Question extends BankQuestion,
  Submission,
  Marked,
> extends SessionState<Question> {
  handIn: HandIn<Submission, Marked>;
}

/** ms after which even a slow phone has drawn the answer. */
const afterPainting = 50;

/** ms between the saves that only keep the times. */
const saveInterval = 5000;

export abstract class HandInSession<
  Question extends BankQuestion,
  Submission,
  Marked,
> extends QuestionSession<Question> {
  /** There once the session was opened with something to answer, by somebody. */
  protected drafts: DraftStore | undefined;
  private lastTickSave = -Infinity;
  private isLeaving = false;
  private saving: ReturnType<typeof setTimeout> | undefined;

  constructor(
    override readonly state: HandInState<Question, Submission, Marked>,
    phone: SessionPhone<Question>,
  ) {
    super(state, phone);
  }

  /** The form in which the present state is kept. */
  protected abstract draft(): Json;
  protected abstract submit(submission: Submission): Promise<unknown>;
  /** Throws when the reply does not confirm the hand-in. */
  protected abstract acceptReply(reply: unknown): void;
  protected abstract isRefusal(failure: unknown): boolean;
  protected abstract readonly unconfirmedText: string;
  /** Leads from a question to the report; false when there is none, or it is on screen. */
  protected abstract backToReport(): boolean;
  protected abstract leavingQuestion(isKept: boolean): ModalOptions;

  override get ifAllAnswer(): boolean {
    return this.state.handIn.phase === 'marked';
  }

  override get submitting(): boolean {
    return this.state.handIn.phase === 'submitting';
  }

  override get locked(): boolean {
    return this.state.handIn.phase !== 'answering';
  }

  get pendingSubmission(): Submission | null {
    const { handIn } = this.state;
    return 'pendingSubmission' in handIn ? handIn.pendingSubmission : null;
  }

  get submissionError(): string {
    const { handIn } = this.state;
    return handIn.phase === 'unconfirmed' ? handIn.submissionError : '';
  }

  /** Whether the only way on from a hand-in is to begin anew. */
  get canGiveUp(): boolean {
    const { handIn } = this.state;
    return handIn.phase === 'unconfirmed' && handIn.isRefused;
  }

  protected override isTimed(): boolean {
    return !this.locked && !this.state.loading && !this.isLeaving;
  }

  protected override questionChanged(): void {
    this.saveSoon();
  }

  protected override secondPassed(): void {
    // A clock that was set back must not put the saves off until it has caught up.
    if (Math.abs(Date.now() - this.lastTickSave) < saveInterval) return;
    this.lastTickSave = Date.now();
    void this.saveDraft();
  }

  override chooseAnswer(letter: string, index: number): void {
    const question = this.answered(letter, index);
    if (!question || !this.isTimed()) return;
    this.flushClock();
    question.userAnswer = letter;
    question.ifanswer = 1;
    this.saveSoon();
    this.advanceSoon();
  }

  /** Writing a long list takes longer than a frame, so what the student did is painted first. */
  private saveSoon(): void {
    clearTimeout(this.saving);
    this.saving = setTimeout(() => void this.saveDraft(), afterPainting);
  }

  /** False when the disk did not take what there is to keep; the student has been told then. */
  override async saveDraft(): Promise<boolean> {
    const { questionList } = this.state;
    clearTimeout(this.saving);
    if (!this.drafts || questionList.length === 0 || this.ifAllAnswer || !this.isAwaited()) return true;
    if (this.pendingSubmission || hasAnswerContent(questionList)) return this.drafts.save(this.draft());
    this.drafts.remove();
    return true;
  }

  /** Goes on with what a draft has kept. */
  protected resume(
    questions: Question[],
    session: string,
    index: unknown,
    pendingSubmission: Submission | undefined,
    submissionError: string,
  ): void {
    const { state } = this;
    const place = Math.min(Math.max(Math.trunc(number(index)), 0), questions.length - 1);
    this.takeQuestions(questions, session, place);
    if (pendingSubmission) {
      state.handIn = { phase: 'unconfirmed', pendingSubmission, submissionError, isRefused: false };
      state.panel = 'card';
    }
    state.loading = false;
    this.startClock();
  }

  /** Hands in what is given; its outcome is the next state. */
  protected async send(pendingSubmission: Submission): Promise<void> {
    this.cancelAutoNext();
    this.pauseClock();
    this.state.handIn = { phase: 'submitting', pendingSubmission };
    try {
      await this.saveDraft();
      const reply = await this.submit(pendingSubmission);
      if (!this.disposed) this.acceptReply(reply);
    } catch (failure) {
      if (!this.disposed) this.keepSubmission(pendingSubmission, failure);
    }
  }

  private keepSubmission(pendingSubmission: Submission, failure: unknown): void {
    this.state.handIn = {
      phase: 'unconfirmed',
      pendingSubmission,
      submissionError: failureText(failure, this.unconfirmedText),
      isRefused: this.isRefusal(failure),
    };
    this.state.panel = 'card';
    void this.saveDraft();
  }

  /** The back key closes what lies on top, then leads from the questions to their report, then out. */
  override handleBack(): true {
    if (this.submitting) this.toast('正在确认交卷结果，请稍候');
    else if (!this.closePanel() && !this.backToReport()) void this.goBack();
    return true;
  }

  async goBack(): Promise<void> {
    if (this.submitting || this.isLeaving) return;
    if (this.ifAllAnswer || this.pendingSubmission || hasAnswerContent(this.state.questionList)) {
      this.isLeaving = true;
      this.cancelAutoNext();
      this.pauseClock();
      const isKept = await this.saveDraft();
      const isSure = await this.phone.ask(this.leavingQuestion(isKept));
      this.isLeaving = false;
      if (this.disposed) return;
      if (!isSure) return this.startClock();
    }
    this.deactivate();
    await this.phone.leave();
  }
}
