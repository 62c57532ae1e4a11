// A draft that the service stores. It is sent when the page closes, if an answer has changed and nothing was handed in.
// Until the service has accepted it, a `PhoneDraft` keeps the changes.
import { lacksLogin } from '@/api/refusal';
import type { Photo } from '@/components/photos/photos';
import type { AnySession, Drafts } from './questionSession';

/** The answers of a session by their keys, each as a text that differs when the answer does. */
export type ComparableAnswers = Map<string, string>;

export const comparableAnswer = (given: string, photos: Pick<Photo, 'id' | 'url'>[]): string =>
  JSON.stringify([given, photos.map(({ id, url }) => url || id)]);

export class LeavingDraft implements Drafts {
  private isChanged = false;
  private atService: ComparableAnswers = new Map();

  constructor(
    private readonly session: Pick<AnySession, 'state' | 'isOwner' | 'toast'>,
    private readonly handIn: { ended(): Promise<void> },
    /** Builds the draft and sends it. */
    private readonly send: () => Promise<unknown>,
  ) {}

  /** Whether there are changes that the service does not have. Merely viewing the questions is not a change. */
  get hasNews(): boolean {
    return this.isChanged || this.session.state.stage.phase !== 'answering';
  }

  /** Takes the answers as the service has sent them, before a draft of the phone is laid over them. */
  serviceHas(answers: ComparableAnswers): void {
    this.atService = answers;
  }

  /** The keys of the answers that differ from the service's, erased ones included. Another phone may renew the others. */
  changedAmong(answers: ComparableAnswers): string[] {
    const differs = (key: string) => this.atService.has(key) && this.atService.get(key) !== answers.get(key);
    return [...answers.keys()].filter(differs);
  }

  changed(): void {
    this.isChanged = true;
  }

  end(): void {
    if (this.isChanged) void this.sendUnlessHandedIn();
  }

  /** A hand-in that was not clearly refused may have been stored, and a draft sent after it would hide it. */
  private async sendUnlessHandedIn(): Promise<void> {
    const { session } = this;
    await this.handIn.ended();
    if (session.state.stage.phase !== 'answering' || !session.isOwner()) return;
    try {
      await this.send();
    } catch (failure) {
      // The request has already told the student that the login has ended, and the network is not at fault.
      if (lacksLogin(failure)) return;
      if (session.isOwner()) session.toast('草稿保存失败，请检查网络');
    }
  }
}
