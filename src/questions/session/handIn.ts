// For sessions that are handed in as a whole. A submission is the finished body: built once, kept in the draft before it is
// sent, and sent again as it was.
import { failureText } from '@/api/refusal';
import type { QuestionSession } from './questionSession';
import type { SessionQuestion, WayOn } from './sessionState';

type Host<Submission, Marked> = Pick<
  QuestionSession<SessionQuestion, Submission, Marked>,
  'state' | 'disposed' | 'wayOn' | 'isOwner' | 'mayAct' | 'rest' | 'startClock' | 'saveDraft' | 'toast'
>;

export interface HandInOptions<Submission, Marked> {
  submit: (submission: Submission) => Promise<unknown>;
  /** Throws when the reply does not confirm the hand-in. */
  accept: (reply: unknown, submission: Submission) => Marked;
  /** What follows once the report is on screen; it handles its own failures. */
  confirmed?: (submission: Submission) => unknown;
  /** A refusal stored nothing; silence, a broken service and an ended login say nothing. */
  wayOn: (failure: unknown) => WayOn;
  /** For a failure without words. */
  unconfirmedText: string;
}

export class HandIn<Submission, Marked> {
  private running: Promise<void> | undefined;

  constructor(
    private readonly session: Host<Submission, Marked>,
    private readonly options: HandInOptions<Submission, Marked>,
  ) {}

  /** Whether a hand-in can begin now; a student who is not the owner is told. */
  maySend(): boolean {
    const { state, wayOn } = this.session;
    const isOpen = state.stage.phase === 'answering' || wayOn === 'again' || wayOn === 'anew';
    return isOpen && !state.elsewhere && this.session.mayAct();
  }

  /** Never rejects: its outcome is the session's next phase. */
  async send(submission: Submission): Promise<void> {
    if (!this.maySend()) return;
    this.running = this.deliver(submission);
    await this.running;
  }

  /** Locks the answers behind a hand-in that a draft has kept. */
  hold(pendingSubmission: Submission, submissionError: string, wayOn: 'again' | 'records' = 'again'): void {
    const { state } = this.session;
    state.stage = { phase: 'unconfirmed', pendingSubmission, submissionError, wayOn };
    state.panel = 'card';
  }

  /** Resolves when no hand-in is on its way. */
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
      // The draft stays for its owner, whose next try brings the report.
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
    const wayOn = options.wayOn(failure);
    session.state.stage =
      wayOn === 'answer'
        ? { phase: 'answering', submissionError }
        : { phase: 'unconfirmed', pendingSubmission, submissionError, wayOn, failure };
    session.state.panel = 'card';
    // There is no card left to say it.
    if (session.disposed && session.isOwner()) session.toast(submissionError);
    session.startClock();
    void session.saveDraft();
  }
}
