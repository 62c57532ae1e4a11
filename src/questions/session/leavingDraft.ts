// Unfinished work that the service keeps: it is sent when the page closes, if something changed and nothing was handed in.
// Until the service has taken it, a `PhoneDraft` keeps the news.
import { Refusal } from '@/api/refusal';
import type { AnySession, Drafts } from './questionSession';

export class LeavingDraft implements Drafts {
  private isChanged = false;

  constructor(
    private readonly session: Pick<AnySession, 'state' | 'isOwner' | 'toast'>,
    private readonly handIn: { ended(): Promise<void> },
    /** Builds the draft and sends it. */
    private readonly send: () => Promise<unknown>,
  ) {}

  /** Whether there is something that the service has not got. Work that was only looked at is no news. */
  get hasNews(): boolean {
    return this.isChanged || this.session.state.stage.phase !== 'answering';
  }

  changed(): void {
    this.isChanged = true;
  }

  end(): void {
    if (this.isChanged) void this.sendUnlessHandedIn();
  }

  /** A hand-in without a clear refusal may have arrived, and a draft would lie over it. */
  private async sendUnlessHandedIn(): Promise<void> {
    const { session } = this;
    await this.handIn.ended();
    if (session.state.stage.phase !== 'answering' || !session.isOwner()) return;
    try {
      await this.send();
    } catch (failure) {
      // The call has said so itself, and the network is not to blame.
      if (failure instanceof Refusal && failure.needsLogin) return;
      if (session.isOwner()) session.toast('草稿保存失败，请检查网络');
    }
  }
}
