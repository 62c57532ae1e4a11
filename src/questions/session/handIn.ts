// Sends the hand-in of a session whose answers are submitted together. A submission is the finished request body. It is
// built once, saved in the draft before it is sent, and sent unchanged on every retry.
//
// The service may hold other answers already, because an earlier try was stored or another phone was faster. It then
// refuses the submission with the stored response. The session shows that report, and the answers that it does not
// include stay on the phone.
//
// A student can leave before the response and open the same work again. The new session then waits for that response,
// and settles the hand-in in place of the one that was left. After a reload, the response can't come any more. The
// student then sends the same submission again, unless the service would store it twice: `find` looks for it instead.
import { failureText, mayHaveArrived, storedBefore } from '@/api/refusal';
import { NoResponse, PlatformFailure } from '@/platform/failure';
import { answerTexts, differing, withKeys, type GivenAnswers } from '../answers/givenAnswers';
import type { QuestionSession } from './questionSession';
import type { SessionQuestion, HandInRecovery } from './sessionState';

type Host<Submission, Marked> = Pick<
  QuestionSession<SessionQuestion, Submission, Marked>,
  | 'state'
  | 'disposed'
  | 'recovery'
  | 'drafts'
  | 'isOwner'
  | 'mayAct'
  | 'rest'
  | 'startClock'
  | 'saveDraft'
  | 'toast'
  | 'answersIn'
  | 'reopen'
>;

/** The phone had no network, so the request has not left it. */
const isUnsent = (failure: unknown): boolean =>
  failure instanceof PlatformFailure && !(failure instanceof NoResponse);

interface HandInOptions<Submission, Marked> {
  submit: (submission: Submission) => Promise<unknown>;
  /**
   * Finds a submission that got no response, for a service that would store it twice if it were sent again. It resolves
   * with what the service has stored, and rejects with the message to show if there is nothing.
   */
  find?: (submission: Submission) => Promise<unknown>;
  /**
   * Reads the result from the response, and throws if the response does not confirm the hand-in. Answers in the response
   * replace those on screen.
   */
  accept: (reply: unknown, submission: Submission) => Marked;
  /** Loading the session shows what was handed in, on this phone or another one. */
  isKeptByService?: boolean;
  /** Follow-up work that starts once the report is on screen. It must handle its own failures. */
  confirmed?: (submission: Submission) => unknown;
  /**
   * Chooses the recovery for a failure. After a refusal nothing was stored. After a missing response, a server error or
   * an ended login, it is unknown whether the hand-in was stored. A first try without a network never gets here: the
   * student simply goes on answering.
   */
  recovery: (failure: unknown) => HandInRecovery;
  /** The message for a hand-in that got no response, so that nobody knows whether it was stored. */
  unconfirmedText: string;
  /** The message for one that was refused without a message. By default it is `unconfirmedText`. */
  failedText?: string;
}

/** A request without a response yet. Only the session that waits for it last does the follow-up work. */
interface SentRequest {
  reply: Promise<unknown>;
  settledBy: unknown;
}

/** The requests without a response, by the keys of their drafts. */
const underWay = new Map<string | undefined, SentRequest>();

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
    // Before a retry, an earlier try may have arrived.
    const isFirstTry = this.session.recovery === undefined;
    this.running = this.deliver(submission, isFirstTry);
    await this.running;
  }

  /**
   * Locks the answers because a hand-in is unconfirmed, such as one that was found in a draft. After a reload of its
   * report, it is confirmed already. If the response or the submission itself may still come, the session waits for it.
   */
  hold(
    pendingSubmission: Submission,
    submissionError: string,
    recovery: 'again' | 'records' = 'again',
  ): void {
    const { state, drafts } = this.session;
    if (drafts?.confirmed) return this.show(drafts.confirmed.reply, pendingSubmission);
    const find = state.elsewhere ? undefined : this.options.find;
    const earlier = underWay.get(drafts?.key) ?? (find && this.follow(find(pendingSubmission)));
    if (earlier) {
      earlier.settledBy = this;
      this.running = this.deliver(pendingSubmission, false, earlier);
      return;
    }
    state.stage = { phase: 'unconfirmed', pendingSubmission, submissionError, recovery };
    state.panel = 'card';
  }

  /** Resolves when no hand-in is in flight. */
  async ended(): Promise<void> {
    await this.running;
  }

  private follow(reply: Promise<unknown>): SentRequest {
    const key = this.session.drafts?.key;
    const request = { reply, settledBy: this };
    const end = () => underWay.get(key) === request && underWay.delete(key);
    underWay.set(key, request);
    void request.reply.then(end, end);
    return request;
  }

  private async deliver(
    pendingSubmission: Submission,
    isFirstTry: boolean,
    earlier?: SentRequest,
  ): Promise<void> {
    const { session, options } = this;
    const { state } = session;
    session.rest();
    state.stage = { phase: 'submitting', pendingSubmission };
    state.panel = null;
    const given = session.answersIn();
    // Set if the service has stored an earlier try with other answers. The report is then about those.
    let collision: unknown;
    let request = earlier;
    // The student has left and opened the work again, so another session settles this hand-in.
    const isTakenOver = () => request !== undefined && request.settledBy !== this;
    try {
      await session.saveDraft();
      if (state.elsewhere && !earlier) return this.hold(pendingSubmission, options.unconfirmedText);
      request ??= this.follow(options.submit(pendingSubmission));
      const reply = await request.reply.catch((failure: unknown) => {
        // The service no longer has the response to a try that was stored months ago.
        const stored = storedBefore(failure) ?? undefined;
        if (stored === undefined) throw failure;
        collision = failure;
        return stored;
      });
      // The draft is kept for its owner, who gets the report on the next retry.
      if (!session.isOwner()) throw new Error('登录账号已变化，请返回重新进入');
      // The answers that the stored hand-in lacks are still in the draft, and are offered on the next visit.
      if (collision && session.disposed) return;
      if (collision && options.isKeptByService) return await this.reopen(collision);
      this.show(reply, pendingSubmission);
    } catch (failure) {
      if (isTakenOver() && session.disposed) return;
      return this.fail(pendingSubmission, failure, isFirstTry && isUnsent(failure));
    }
    if (isTakenOver()) return;
    if (collision) this.keepUnused(given);
    Object.assign(state, {
      panel: state.unused.length > 0 ? 'unused' : null,
      loadError: '',
      elsewhere: false,
    });
    options.confirmed?.(pendingSubmission);
    if (session.disposed) session.toast('交卷成功');
    if (collision) session.toast(failureText(collision, options.unconfirmedText));
  }

  private show(reply: unknown, pendingSubmission: Submission): void {
    const { options, session } = this;
    const marked = options.accept(reply, pendingSubmission);
    session.state.stage = { phase: 'marked', marked, showReport: true };
    if (!options.isKeptByService && !session.disposed)
      session.drafts?.keepCopy?.({ pendingSubmission, reply });
  }

  /** The draft stays, and its answers are compared with those that were handed in. */
  private async reopen(collision: unknown): Promise<void> {
    const { session } = this;
    session.state.stage = { phase: 'answering' };
    await session.saveDraft();
    session.toast(failureText(collision, this.options.unconfirmedText));
    await session.reopen();
  }

  private keepUnused(given: GivenAnswers): void {
    const { drafts } = this.session;
    const unused = differing(answerTexts(given), answerTexts(this.session.answersIn()));
    drafts?.unused?.add(withKeys(given, unused), Date.now());
  }

  /** Work that has not left the phone stays open. */
  private fail(pendingSubmission: Submission, failure: unknown, isOnPhone: boolean): void {
    const { session, options } = this;
    const { unconfirmedText, failedText = unconfirmedText } = options;
    const submissionError = isOnPhone
      ? '网络未连接，答案还在，请联网后再交卷'
      : failureText(failure, mayHaveArrived(failure) ? unconfirmedText : failedText);
    const recovery = isOnPhone ? 'answer' : options.recovery(failure);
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
