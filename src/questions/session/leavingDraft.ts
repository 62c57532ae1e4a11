// A draft that the service stores, so that the work can be continued on any phone. It is sent when the page closes, if an
// answer has changed and nothing was handed in. Until the service has accepted it, a `PhoneDraft` keeps the changes.
//
// Several phones may work on the same draft, and one that was left behind must not undo newer work. Each phone therefore
// remembers the answers that the service held when this phone began (`basis`). It replaces only those that the service
// still has as they were then. Where the service has another answer by now, that one stays, and this phone's goes to
// its unused answers, from where the student can take it over.
import { laidOver } from '@/api/laidOver';
import { failureText, isFinalRefusal, lacksLogin, mayHaveArrived, newerRecord } from '@/api/refusal';
import {
  answerTexts,
  differing,
  noAnswer,
  uploadedTexts,
  withKeys,
  type AnswerTexts,
  type GivenAnswers,
} from '../answers/givenAnswers';
import type { AnySession, Drafts } from './questionSession';
import type { SessionQuestion } from './sessionState';

type Host<Question extends SessionQuestion> = Pick<
  AnySession<Question>,
  'state' | 'drafts' | 'isOwner' | 'toast' | 'answersIn' | 'giveAnswers'
>;

/** The answers of a phone, and what they are based on. */
interface PhoneAnswers {
  answers: GivenAnswers;
  /** What the service held when the phone began. A question that is missing here was unanswered then. */
  basis: AnswerTexts;
  savedAt: number;
}

export class LeavingDraft<Question extends SessionQuestion> implements Drafts {
  basis: AnswerTexts = {};
  private isChanged = false;

  constructor(
    private readonly session: Host<Question>,
    private readonly handIn: { ended(): Promise<void> },
    /** Builds the draft and sends it. */
    private readonly send: () => Promise<unknown>,
  ) {}

  /** Whether there are changes that the service does not have. Merely viewing the questions is not a change. */
  get hasNews(): boolean {
    return this.isChanged || this.session.state.stage.phase !== 'answering';
  }

  /** Whether an answer differs from the service's. An erased one does too. */
  get hasChanges(): boolean {
    return differing(this.basis, answerTexts(this.session.answersIn())).length > 0;
  }

  /** Takes the questions as the service has sent them. */
  startFrom(questions: Question[]): void {
    this.basis = answerTexts(this.session.answersIn(questions));
  }

  /**
   * Puts a phone's answers, by default those on screen, into `questions`, which hold the service's current ones. An answer
   * that was changed elsewhere too stays, and the phone's goes to the unused ones. Nothing replaces the answers of work
   * that was handed in.
   */
  layOver(questions: Question[], phone: PhoneAnswers = this.onScreen, isHandedIn = false): void {
    const { session } = this;
    const { newer, collided } = this.compared(questions, phone);
    if (!isHandedIn) session.giveAnswers(questions, newer);
    session.drafts?.unused?.add(isHandedIn ? { ...collided, ...newer } : collided, phone.savedAt);
  }

  /** Returns the phone's answers that may replace those in `questions`, and those that collide with them. */
  private compared(questions: Question[], { answers, basis }: PhoneAnswers) {
    const current = answerTexts(this.session.answersIn(questions));
    const unanswered = Object.fromEntries(Object.keys(answers).map((key) => [key, noAnswer]));
    // After an earlier visit, the service may have these answers without the photos that could not be uploaded.
    const known = [{ ...unanswered, ...basis }, uploadedTexts(answers)];
    const { merged, collided } = laidOver<AnswerTexts>(current, answerTexts(answers), known);
    return {
      newer: withKeys(answers, differing(merged, current)),
      collided: withKeys(answers, Object.keys(collided)),
    };
  }

  changed(): void {
    this.isChanged = true;
  }

  end(): void {
    if (this.isChanged) void this.sendUnlessHandedIn();
  }

  private get onScreen(): PhoneAnswers {
    return { answers: this.session.answersIn(), basis: this.basis, savedAt: Date.now() };
  }

  /** A hand-in that was not clearly refused may have been stored, and a draft sent after it would hide it. */
  private async sendUnlessHandedIn(): Promise<void> {
    const { session } = this;
    await this.handIn.ended();
    if (session.state.stage.phase !== 'answering' || !session.isOwner()) return;
    try {
      await this.send();
      if (session.state.unused.length > 0) session.toast('部分答案已在别处修改，本机的答案已另行保留');
    } catch (failure) {
      // Another phone has saved the draft since this one has fetched it.
      if (newerRecord(failure)) return this.sendUnlessHandedIn();
      // The request has already told the student that the login has ended, and the network is not at fault.
      if (lacksLogin(failure) || !session.isOwner()) return;
      const unsaved = mayHaveArrived(failure) ? '草稿同步尚未确认，答案仍在本机' : '草稿保存失败，请检查网络';
      session.toast(isFinalRefusal(failure) ? failureText(failure, unsaved) : unsaved);
    }
  }
}
