// Sends the hand-in of a session whose answers are submitted together. A submission is the finished request body. It is
// built once, saved in the draft before it is sent, and sent unchanged on every retry.
import { failureText } from '@/api/refusal';
import type { QuestionSession } from './questionSession';
import type { SessionQuestion, HandInRecovery } from './sessionState';

type Host<Submission, Marked> = Pick<
  QuestionSession<SessionQuestion, Submission, Marked>,
  'state' | 'disposed' | 'recovery' | 'isOwner' | 'mayAct' | 'rest' | 'startClock' | 'saveDraft' | 'toast'
>;

interface HandInOptions<Submission, Marked> {
  submit: (submission: Submission) => Promise<unknown>;
  /** Reads the result from the response, and throws if the response does not confirm the hand-in. */
  accept: (reply: unknown, submission: Submission) => Marked;
  /** Follow-up work that starts once the report is on screen. It must handle its own failures. */
  confirmed?: (submission: Submission) => unknown;
  /**
   * Chooses the recovery for a failure. After a refusal nothing was stored. After a missing response, a server error or
   * an ended login, it is unknown whether the hand-in was stored.
   */
  recovery: (failure: unknown) => HandInRecovery;
  /** The message for a failure that has none of its own. */
  unconfirmedText: string;
}

export class HandIn<Submission, Marked> {
  private running: Promise<void> | undefined;

  constructor(
    private readonly session: Host<Submission, Marked>,
    private readonly options: HandInOptions<Submission, Marked>,
  ) {}

  /** Whether a hand-in can begin now. If another account has signed in, the student is told so. */
  maySend(): boolean {
    const { state, recovery } = this.session;
    const isOpen = state.stage.phase === 'answering' || recovery === 'again' || recovery === 'anew';
    return isOpen && !state.elsewhere && this.session.mayAct();
  }

  /** Sends the submission. It never rejects; the outcome becomes the session's next phase. */
  async send(submission: Submission): Promise<void> {
    if (!this.maySend()) return;
    this.running = this.deliver(submission);
    await this.running;
  }

  /** Locks the answers because a hand-in is unconfirmed, such as one that was found in a draft. */
  hold(
    pendingSubmission: Submission,
    submissionError: string,
    recovery: 'again' | 'records' = 'again',
  ): void {
    const { state } = this.session;
    state.stage = { phase: 'unconfirmed', pendingSubmission, submissionError, recovery };
    state.panel = 'card';
  }

  /** Resolves when no hand-in is in flight. */
  async ended(): Promise<void> {
    await this.running;
  }

  private async deliver(pendingSubmission: Submission): Promise<void> {
    const { session, options } = this;
    const { state } = session;
    session.rest();
    state.stage = { phase: 'submitting', pendingSubmission };
    try {
      await session.saveDraft();
      if (state.elsewhere) return this.hold(pendingSubmission, options.unconfirmedText);
      const reply = await options.submit(pendingSubmission);
      // The draft is kept for its owner, who gets the report on the next retry.
      if (!session.isOwner()) throw new Error('登录账号已变化，请返回重新进入');
      if (session.disposed) return;
      state.stage = { phase: 'marked', marked: options.accept(reply, pendingSubmission), showReport: true };
    } catch (failure) {
      return this.fail(pendingSubmission, failure);
    }
    Object.assign(state, { panel: null, loadError: '', elsewhere: false });
    options.confirmed?.(pendingSubmission);
  }

  private fail(pendingSubmission: Submission, failure: unknown): void {
    const { session, options } = this;
    const submissionError = failureText(failure, options.unconfirmedText);
    const recovery = options.recovery(failure);
    session.state.stage =
      recovery === 'answer'
        ? { phase: 'answering', submissionError }
        : { phase: 'unconfirmed', pendingSubmission, submissionError, recovery, failure };
    session.state.panel = 'card';
    // The page has closed, so a toast shows the error instead of the answer card.
    if (session.disposed && session.isOwner()) session.toast(submissionError);
    session.startClock();
    void session.saveDraft();
  }
}
