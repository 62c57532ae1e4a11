// Saves a student's unfinished work on this phone, under one storage key. It saves shortly after each change, every
// five seconds, and when the page is hidden. A save counts only once the disk has confirmed it.
//
// The phone lets go of its copy in two cases only:
//
//   remove()   The service holds exactly this work.
//   giveUp()   The student has agreed to lose it, in a dialog that says what will be lost.
//
// A newer version at the service, a hand-in on another phone, a refusal, a reload or a closed page deletes nothing.
// Answers that the work cannot take any more go to `unused`, from where the screen offers them.
//
// When the draft is removed after a hand-in, a copy stays for a reload of the page; see `reloadCopy`.
//
// Every draft says when it was saved (`savedAt`). Where the service keeps the work too, the draft also says what the
// service held when this phone began; see `LeavingDraft`.
//
// Only one window edits a draft at a time. After another window has written it, this one stops saving until the student
// takes the work over.
import { list, number, record, type Json } from '@/api/read';
import { CannotOpen } from '@/api/refusal';
import { forgetPhotos, type Photo } from '@/components/photos/photos';
import type { ModalOptions } from '@/platform/dialogs';
import { storage } from '@/platform/storage';
import { formatTime } from '@/utils/dateUtils';
import { addStudiedTime } from '../bank/practiceApi';
import { readPeriods } from '../bank/timing';
import type { AnySession, Confirmed, Drafts } from './questionSession';
import { keepCopy, readCopy } from './reloadCopy';
import { UnusedAnswers, type DraftKey } from './unusedAnswers';

type Host = Pick<
  AnySession,
  | 'state'
  | 'hasWork'
  | 'isOver'
  | 'toast'
  | 'ask'
  | 'rest'
  | 'reopen'
  | 'answersIn'
  | 'takeAnswers'
  | 'saveDraft'
>;

/** The delay in ms after which even a slow phone has painted the answer. */
const afterPainting = 50;

/** The interval in ms of the saves that only record the time spent. */
const saveInterval = 5000;

/** The time at which something was saved, such as "03/09 08:05". */
export const savedTime = (savedAt: number): string => formatTime(new Date(savedAt)).slice(5, 16);

export class PhoneDraft implements Drafts {
  /** The student has chosen to continue another window's draft in this one, so no dialog needs to ask about it. */
  isWantedHere = false;
  readonly unused: UnusedAnswers;
  confirmed: Confirmed | undefined;

  /** Another window has written the draft since this window last read it. */
  private isWrittenElsewhere = false;
  private isEnded = false;
  private isWarned = false;
  private lastTickSave = -Infinity;
  private saving: ReturnType<typeof setTimeout> | undefined;
  /** When the draft was saved that this page has read or written last. */
  private savedAt = 0;
  /** When the draft was saved that the student does not want to continue. It stays until new questions have arrived. */
  private declinedAt: number | undefined;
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
    this.unused = new UnusedAnswers(session, `${key}:unused`);
    this.stopListening = storage.onChange((changed) => {
      if (changed !== key) return;
      this.isWrittenElsewhere = true;
      if (this.holdsQuestions() && !session.state.loading) this.giveWay();
    });
  }

  /**
   * Reads the stored draft, or after a reload the copy of the work that the page has shown. An unreadable draft, such as
   * one from a later version, is moved to a backup key.
   */
  read<Draft>(isReadable: (stored: unknown) => stored is Draft): Draft | undefined {
    const { copy, questionList } = this.session.state;
    this.confirmed = undefined;
    if (copy && questionList.length === 0) return this.readCopy(copy, isReadable);
    this.isWrittenElsewhere = false;
    const stored = storage.get(this.key);
    this.savedAt = number(stored?.savedAt);
    if (stored === undefined) return undefined;
    if (isReadable(stored)) return stored;
    storage.set(`${this.key}:unreadable:${Date.now()}`, stored);
    storage.remove(this.key);
    this.session.toast('上次的答题进度无法读取，请重新作答');
    return undefined;
  }

  private readCopy<Draft>(id: string, isReadable: (stored: unknown) => stored is Draft): Draft {
    const copy = readCopy(this.session.state.user.userOpenid, id);
    if (!isReadable(copy)) throw new CannotOpen('本机已没有这次练习的报告，请返回查看做题记录');
    const { pendingSubmission, reply, savedAt } = record(copy);
    this.confirmed = { pendingSubmission, reply };
    this.isWrittenElsewhere = number(storage.get(this.key)?.savedAt) > number(savedAt);
    return copy;
  }

  /** Keeps the work on screen for a reload of the page, because the service has taken it. */
  keepCopy(confirmed: Confirmed = {}): void {
    const { state } = this.session;
    this.confirmed = confirmed;
    state.copy = state.session;
    this.updateCopy();
  }

  private updateCopy(): void {
    const { copy, user } = this.session.state;
    if (copy && this.confirmed) keepCopy(user.userOpenid, copy, { ...this.draft(), ...this.confirmed });
  }

  /**
   * Asks whether to continue the work that `find` reads from the draft. Work that was handed in needs no question,
   * because it has to be confirmed first. Resolves with undefined if the session is to begin anew.
   */
  async resume<Draft>(
    find: () => Draft | undefined,
    isHandedIn: (draft: Draft) => boolean,
    question = '发现未完成的练习，是否恢复答案和答题进度？',
  ): Promise<Draft | undefined> {
    const found = find();
    if (found === undefined || this.confirmed || isHandedIn(found)) return found;
    if (this.savedAt === this.declinedAt) return undefined;
    const goesOn = await this.isWanted({
      title: '继续上次练习',
      content: question,
      confirmText: '继续练习',
      cancelText: '重新开始',
    });
    // Another window may have changed the draft while the dialog was open.
    const newest = find();
    if (goesOn) return newest;
    this.declinedAt = this.savedAt;
    return undefined;
  }

  /**
   * Asks the student whether to continue the draft, and says what is deleted otherwise. Read the draft again afterwards,
   * because another window may have changed it.
   */
  async isWanted(question: ModalOptions): Promise<boolean> {
    if (this.isWantedHere) return true;
    const when = this.savedAt > 0 ? `${savedTime(this.savedAt)}保存的` : '上次的';
    const content = `${question.content ?? ''}${question.cancelText ?? '取消'}将删除${when}答案。`;
    const isWanted = await this.session.ask({ ...question, content, mustAnswer: true });
    // A dialog that closes with its page deletes nothing.
    if (!isWanted && !this.isEnded) this.countDeclinedTime();
    return isWanted;
  }

  /** The draft's answers will never be handed in, but their time counts all the same. */
  private countDeclinedTime(): void {
    const questions = list(storage.get(this.key)?.questions).map((question, id) => ({
      id,
      studied: readPeriods(record(question).studied),
    }));
    void addStudiedTime(questions, this.session.state.user.userOpenid);
  }

  /** Schedules a save. Writing a long list takes more than a frame, so the student's answer is painted first. */
  changed(): void {
    clearTimeout(this.saving);
    this.saving = setTimeout(() => void this.save(), afterPainting);
  }

  moved(): void {
    if (!this.session.isOver) this.changed();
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
    if (this.isEnded) return true;
    const saved = this.holdsQuestions() ? this.saveWork() : true;
    this.updateCopy();
    return saved;
  }

  private saveWork(): boolean | Promise<boolean> {
    this.isWantedHere = false;
    if (this.isWrittenElsewhere) this.giveWay();
    else if (this.session.hasWork && this.isNeeded()) return this.write();
    else this.remove();
    return true;
  }

  /**
   * Removes the draft, because the service holds exactly this work, and with it the phone's copies of these photos. A
   * newer draft stays: another window may have written it, or the same page, opened again.
   */
  remove(photos: Photo[] = []): void {
    const stored = storage.get(this.key);
    if (this.isWrittenElsewhere || (stored && number(stored.savedAt) !== this.savedAt)) return;
    // A missing key is left alone, because other windows would be notified of its removal.
    if (stored) storage.remove(this.key);
    const needed = this.session.state.unused.flatMap((answer) => answer.photos.map(({ path }) => path));
    forgetPhotos(photos.filter(({ path }) => !needed.includes(path)));
  }

  /** Deletes the work on screen. The student has agreed to that in a dialog. */
  giveUp(): void {
    this.end();
    this.remove(Object.values(this.session.answersIn()).flatMap(({ photos }) => photos));
  }

  async takeOver(): Promise<void> {
    this.isWantedHere = true;
    this.session.state.elsewhere = false;
    await this.session.reopen();
  }

  end(): void {
    this.isEnded = true;
    clearTimeout(this.saving);
    this.stopListening();
  }

  private holdsQuestions(): boolean {
    return this.session.state.questionList.length > 0 && !this.session.isOver;
  }

  private giveWay(): void {
    this.session.rest();
    this.session.state.elsewhere = true;
  }

  private async write(): Promise<boolean> {
    try {
      this.savedAt = Date.now();
      await storage.save(this.key, { ...this.draft(), savedAt: this.savedAt });
      this.isWarned = false;
      return true;
    } catch {
      if (!this.isWarned) this.session.toast(this.warning);
      this.isWarned = true;
      return false;
    }
  }
}
