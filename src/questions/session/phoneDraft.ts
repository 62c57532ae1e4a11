// A student's unfinished work, kept on this phone under one key: soon after a change, every five seconds, and when the page
// hides. Only what the disk has confirmed counts as kept.
//
// One window works on it at a time. When another one writes it, this one writes nothing more until the student takes over.
import type { Json } from '@/api/read';
import type { ModalOptions } from '@/platform/dialogs';
import { storage, type StorageKey } from '@/platform/storage';
import type { AnySession, Drafts } from './questionSession';

type DraftKey = Extract<StorageKey, `qrv:practice:${string}` | `qrv:exam:${string}`>;

type Host = Pick<AnySession, 'state' | 'hasWork' | 'ifAllAnswer' | 'toast' | 'ask' | 'rest' | 'reopen'>;

/** ms after which even a slow phone has drawn the answer. */
const afterPainting = 50;

/** ms between the saves that only keep the times. */
const saveInterval = 5000;

export class PhoneDraft implements Drafts {
  /** The student has chosen what another window stored, and needs no question about it. */
  isTakenOver = false;

  /** Another window has written since this one last read. */
  private isOvertaken = false;
  private isEnded = false;
  private isWarned = false;
  private lastTickSave = -Infinity;
  private saving: ReturnType<typeof setTimeout> | undefined;
  private readonly stopListening: () => void;

  constructor(
    private readonly session: Host,
    readonly key: DraftKey,
    /** The form in which the present state is kept. */
    private readonly draft: () => Json,
    /** Said when a save has failed: once, and again only after one has worked. */
    private readonly warning: string,
    /** False while the service has all of it. */
    private readonly isNeeded = () => true,
  ) {
    this.stopListening = storage.onChange((changed) => {
      if (changed !== key) return;
      this.isOvertaken = true;
      if (this.holdsQuestions() && !session.state.loading) this.giveWay();
    });
  }

  /** What is stored now. A draft that can't be read, such as one of a later version, is set aside. */
  read<Draft>(isReadable: (stored: unknown) => stored is Draft): Draft | undefined {
    this.isOvertaken = false;
    const stored = storage.get(this.key);
    if (stored === undefined) return undefined;
    if (isReadable(stored)) return stored;
    storage.set(`${this.key}:unreadable:${Date.now()}`, stored);
    storage.remove(this.key);
    this.session.toast('上次的草稿无法读取，已另行保留');
    return undefined;
  }

  /** Asks whether to go on with the draft. Read it again afterwards: another window may have worked on meanwhile. */
  async isWanted(question: ModalOptions): Promise<boolean> {
    return this.isTakenOver || this.session.ask({ ...question, mustAnswer: true });
  }

  /** Writing a long list takes longer than a frame, so what the student did is painted first. */
  changed(): void {
    clearTimeout(this.saving);
    this.saving = setTimeout(() => void this.save(), afterPainting);
  }

  moved(): void {
    this.changed();
  }

  secondPassed(): void {
    // A clock that was set back must not put the saves off until it has caught up.
    if (Math.abs(Date.now() - this.lastTickSave) < saveInterval) return;
    this.lastTickSave = Date.now();
    void this.save();
  }

  /** The key names the owner, so it is written whoever is signed in by now. */
  async save(): Promise<boolean> {
    clearTimeout(this.saving);
    if (this.isEnded || !this.holdsQuestions()) return true;
    this.isTakenOver = false;
    if (this.isOvertaken) this.giveWay();
    else if (this.session.hasWork && this.isNeeded()) return this.write();
    else this.remove();
    return true;
  }

  /** Not what another window has written, and nothing that is not there: other windows would hear of it. */
  remove(): void {
    if (!this.isOvertaken && storage.keys().includes(this.key)) storage.remove(this.key);
  }

  async takeOver(): Promise<void> {
    this.isTakenOver = true;
    this.session.state.elsewhere = false;
    await this.session.reopen();
  }

  end(): void {
    this.isEnded = true;
    clearTimeout(this.saving);
    this.stopListening();
  }

  private holdsQuestions(): boolean {
    return this.session.state.questionList.length > 0 && !this.session.ifAllAnswer;
  }

  private giveWay(): void {
    this.session.rest();
    this.session.state.elsewhere = true;
  }

  private async write(): Promise<boolean> {
    try {
      await storage.save(this.key, this.draft());
      this.isWarned = false;
      return true;
    } catch {
      if (!this.isWarned) this.session.toast(this.warning);
      this.isWarned = true;
      return false;
    }
  }
}
