// Saves a student's unfinished work on this phone, under one storage key. It saves shortly after each change, every
// five seconds, and when the page is hidden. A save counts only once the disk has confirmed it.
//
// Only one window edits a draft at a time. After another window has written it, this one stops saving until the student
// takes the work over.
import type { Json } from '@/api/read';
import type { ModalOptions } from '@/platform/dialogs';
import { storage, type StorageKey } from '@/platform/storage';
import type { AnySession, Drafts } from './questionSession';

type DraftKey = Extract<StorageKey, `qrv:practice:${string}` | `qrv:exam:${string}`>;

type Host = Pick<AnySession, 'state' | 'hasWork' | 'ifAllAnswer' | 'toast' | 'ask' | 'rest' | 'reopen'>;

/** The delay in ms after which even a slow phone has painted the answer. */
const afterPainting = 50;

/** The interval in ms of the saves that only record the time spent. */
const saveInterval = 5000;

export class PhoneDraft implements Drafts {
  /** The student has chosen to continue another window's draft, so no dialog needs to ask about it. */
  isTakenOver = false;

  /** Another window has written the draft since this window last read it. */
  private isOvertaken = false;
  private isEnded = false;
  private isWarned = false;
  private lastTickSave = -Infinity;
  private saving: ReturnType<typeof setTimeout> | undefined;
  private readonly stopListening: () => void;

  constructor(
    private readonly session: Host,
    readonly key: DraftKey,
    /** Builds the value to store from the session's current state. */
    private readonly draft: () => Json,
    /** The toast for a failed save. It is shown once, and again only after a save has succeeded in between. */
    private readonly warning: string,
    /** Returns false while the service has all of the work, so that no draft is needed. */
    private readonly isNeeded = () => true,
  ) {
    this.stopListening = storage.onChange((changed) => {
      if (changed !== key) return;
      this.isOvertaken = true;
      if (this.holdsQuestions() && !session.state.loading) this.giveWay();
    });
  }

  /** Reads the stored draft. An unreadable draft, such as one from a later version, is moved to a backup key. */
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

  /**
   * Asks the student whether to continue the draft. Read it again afterwards, as another window may have changed it.
   */
  async isWanted(question: ModalOptions): Promise<boolean> {
    return this.isTakenOver || this.session.ask({ ...question, mustAnswer: true });
  }

  /** Schedules a save. Writing a long list takes more than a frame, so the student's answer is painted first. */
  changed(): void {
    clearTimeout(this.saving);
    this.saving = setTimeout(() => void this.save(), afterPainting);
  }

  moved(): void {
    this.changed();
  }

  secondPassed(): void {
    // The absolute value keeps the saves going after the phone's clock has been set back.
    if (Math.abs(Date.now() - this.lastTickSave) < saveInterval) return;
    this.lastTickSave = Date.now();
    void this.save();
  }

  /** Saves the draft even if another account has signed in meanwhile, because the key names the draft's owner. */
  async save(): Promise<boolean> {
    clearTimeout(this.saving);
    if (this.isEnded || !this.holdsQuestions()) return true;
    this.isTakenOver = false;
    if (this.isOvertaken) this.giveWay();
    else if (this.session.hasWork && this.isNeeded()) return this.write();
    else this.remove();
    return true;
  }

  /**
   * Removes the draft, unless another window has written it. A missing key is left alone, because other windows would
   * be notified of its removal.
   */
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
