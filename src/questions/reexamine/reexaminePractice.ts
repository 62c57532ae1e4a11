// The session of all practices in the interview round and the certificates. Questions are answered with letters, words
// and photos, judged on the phone and handed in together. Until the service has confirmed the hand-in, the answers are
// kept in a draft on this phone.
import type { Json } from '@/api/read';
import { isFinalRefusal } from '@/api/refusal';
import { isUploadPending, type Photo } from '@/components/photos/photos';
import { AnswerImages } from '../answers/answerImages';
import { reexamineDraftKey } from '../bank/practiceDrafts';
import { sessionId } from '../bank/practiceKit';
import { studiedPeriods } from '../bank/timing';
import { HandIn } from '../session/handIn';
import { LeavingDraft } from '../session/leavingDraft';
import { PhoneDraft } from '../session/phoneDraft';
import { QuestionBodies } from '../session/questionBodies';
import { QuestionSession, type LeavingQuestion, type SessionPhone } from '../session/questionSession';
import type { SessionState } from '../session/sessionState';
import type { Opened, Work } from './handedIn';
import { askedOf, noQuestionsText, practiceTexts, reexamineTexts, type PracticeKind } from './kinds';
import { answerResult, markAnswers } from './marking';
import { commitReexamImages, reexamineQuestionKey, writePart, type ReexamineQuestion } from './question';
import { firstFailedPhoto, firstGap, reexamineAnswers } from './reexamineAnswers';
import {
  isReexamineDraft,
  readReexamineDraft,
  reexamineDraftVersion,
  type ReexamineDraft,
  type ReexamineSubmission,
} from './reexamineDraft';
import type { ReportSummary } from './report';
import type { VoiceAnswer } from './voiceAnswer';

/**
 * A practice that comes from the service with a result is marked in `beginAnew` without a `reply`,
 * so code that runs after marking must cope with its absence.
 */
interface ReexamineMarked {
  result: ReportSummary;
  /** The service's response to the hand-in. */
  reply?: unknown;
}

type Drawn = Awaited<ReturnType<PracticeKind['draw']>>;

/**
 * Goes from the questions to their photo rows and on to the attachments. Questions without photos
 * add nothing, so the result may be empty, and a check with `every` then holds.
 */
const photosOf = (questions: ReexamineQuestion[]): Photo[] =>
  questions.flatMap(({ photos }) => photos).flatMap(({ attachments }) => attachments);

/**
 * For kinds with `sendDraft` the service keeps unfinished work, and for the others the phone's
 * draft does, so `load` takes a different path for each. Both paths gather their data first and
 * return a step that changes the state. Answers pass through `answerGiven` to `serviceDraft`, and
 * a hand-in goes from `finishAnswer` through `handIn` to `followUp`.
 */
export class ReexaminePractice extends QuestionSession<
  ReexamineQuestion,
  ReexamineSubmission,
  ReexamineMarked
> {
  /**
   * `declare` states the type without emitting a field, so nothing is reset here after the base
   * constructor. `load` creates the object once and uses it again in later runs.
   */
  declare drafts: PhoneDraft | undefined;
  /** The page's structured argument. */
  asked: Json = {};
  voice: VoiceAnswer | undefined;
  /**
   * Field initializers run before the rest of the constructor, so `serviceDraft` is not set yet at
   * this point. The `changed` callback relies on being called after construction.
   */
  readonly images = new AnswerImages(this, {
    aPick: 9,
    inAll: Infinity,
    together: 2,
    keeps: true,
    changed: () => {
      this.state.questionList.forEach(commitReexamImages);
      this.serviceDraft.changed();
    },
  });

  protected override readonly answers = reexamineAnswers;
  protected override readonly hidesWorkFromOthers = true;
  protected override readonly texts: typeof reexamineTexts & typeof practiceTexts;
  protected override readonly bodies = new QuestionBodies<ReexamineQuestion>(this, (entries) =>
    Promise.all(entries.map((entry) => this.fetchBody(entry))),
  );

  private readonly handIn: HandIn<ReexamineSubmission, ReexamineMarked>;
  private readonly serviceDraft: LeavingDraft<ReexamineQuestion>;
  /** When the practice began. Time spent on other pages counts, but the time between two visits does not. */
  private startedAt = 0;
  /**
   * Taken from the drawn practice in `loadKept`. While it is true, `sendDraft` sends nothing and
   * `beginAnew` does not call `goOnAfterAnswers`.
   */
  private draftStaysOnPhone = false;

  constructor(
    state: SessionState<ReexamineQuestion, ReexamineSubmission, ReexamineMarked>,
    phone: SessionPhone<ReexamineQuestion>,
    readonly kind: PracticeKind,
  ) {
    super(state, phone);
    // Later spreads win, so a kind's text replaces a shared one of the same name. The texts must
    // be set before the hand-in is created, because `failedText` is read from them at once.
    this.texts = { ...reexamineTexts, ...practiceTexts, ...kind.texts };
    this.handIn = new HandIn(this, {
      submit: ({ body }) => kind.submit(body, this.user.userOpenid, this.asked),
      // The answers are marked on the phone with the seconds of the submission, not with the
      // clock. A practice handed in after 600 seconds and confirmed an hour later is still marked
      // with 600.
      accept: (reply, { seconds }) => ({ result: this.work(seconds).result, reply }),
      isKeptByService: kind.sendDraft !== undefined,
      confirmed: ({ seconds }) => this.followUp(this.work(seconds)),
      recovery: (failure) => (isFinalRefusal(failure) ? 'answer' : 'again'),
      unconfirmedText: '交卷尚未确认，请重试',
      failedText: this.texts.notSubmitted,
    });
    this.serviceDraft = new LeavingDraft(this, this.handIn, () => this.sendDraft());
  }

  get uploadBusy(): boolean {
    return this.photos.some(isUploadPending);
  }

  /** Erasing the only answer is a change that must be saved, too. */
  override get hasWork(): boolean {
    return super.hasWork || this.serviceDraft.hasChanges;
  }

  private get photos(): Photo[] {
    return photosOf(this.state.questionList);
  }

  private get opened(): Opened {
    return { asked: this.asked, user: this.user };
  }

  private get seconds(): number {
    // Part seconds are dropped, so 10,999 ms count as 10. If the phone's clock is set back behind
    // `startedAt`, the time is 0 instead of negative.
    return Math.max(0, Math.floor((Date.now() - this.startedAt) / 1000));
  }

  protected override keyOf(question: ReexamineQuestion): string {
    return reexamineQuestionKey(question);
  }

  protected override async load(): Promise<() => unknown> {
    this.asked = askedOf(this.kind, this.query);
    // The key of the draft depends on `asked`, so `asked` must be read first.
    const drafts = (this.drafts ??= this.openDrafts());
    if (this.kind.sendDraft) return this.loadKept(drafts);
    const find = () => this.findDraft(drafts);
    const draft = await drafts.resume(find, ({ pendingSubmission }) => pendingSubmission !== null);
    if (draft) return () => this.restoreDraft(draft);
    // When the page closes, its open dialog is answered with "no". That must not start a new practice.
    if (this.disposed) return () => undefined;
    // The draft is still stored when the student declines it. It is handed to `beginAnew`, which
    // removes it after the new questions have arrived, so a failed `draw` does not cost the
    // student the old work.
    const declined = find();
    const drawn = await this.draw();
    return () => this.beginAnew(drawn, declined);
  }

  private openDrafts(): PhoneDraft {
    const key = reexamineDraftKey(this.user.userOpenid, this.kind.place(this.asked));
    // Where the service keeps the work, the phone needs a draft only while `serviceDraft` has
    // news. Both functions are evaluated when called, so they see the state of that moment.
    const isNeeded = () => !this.kind.sendDraft || this.serviceDraft.hasNews;
    const stored = () => ({ ...this.draft(), version: reexamineDraftVersion });
    return new PhoneDraft(this, key, stored, '本机进度保存失败，请勿关闭页面', isNeeded);
  }

  /** Loads work that the service keeps. This phone has a draft only if the last changes did not reach the service. */
  private async loadKept(drafts: PhoneDraft): Promise<() => unknown> {
    // The draft is read before and after the questions are loaded, because the last visit may still be sending its
    // changes. It removes the draft afterwards, when the questions may have been loaded without these changes.
    const earlier = this.findDraft(drafts);
    const drawn = await this.draw();
    // The hand-in of the last visit was confirmed meanwhile, which this response may not show yet.
    if (earlier?.pendingSubmission && !this.findDraft(drafts)) return this.loadKept(drafts);
    return () => {
      this.draftStaysOnPhone = drawn.draftStaysOnPhone === true;
      // This must come before `continueKept`, which lays the draft's answers over these same
      // question objects. Afterwards the answers that came from the service could no longer be
      // told apart.
      this.serviceDraft.startFrom(drawn.questions);
      // The draft may have been removed while the questions were loading, and `earlier` then still
      // holds its changes. A pending hand-in is restored with its own questions, while other
      // drafts are merged into the drawn ones.
      const draft = this.findDraft(drafts) ?? earlier;
      if (!draft) this.beginAnew(drawn);
      else if (draft.pendingSubmission) this.restoreDraft(draft);
      else this.continueKept(drawn, draft);
    };
  }

  /**
   * Combines the service's questions with the answers, position and times of the phone's draft. If
   * the practice already has a result, it opens as marked and the draft is dropped.
   */
  private continueKept(drawn: Drawn, draft: ReexamineDraft): void {
    const { questions } = drawn;
    const answers = this.answersIn(draft.questions);
    this.serviceDraft.layOver(questions, { ...draft, answers }, Boolean(drawn.result));
    if (drawn.result) return this.beginAnew(drawn, draft);
    // Questions are matched by key, so their order may differ from the draft's. One that the draft
    // lacks starts at tab 0 with no elapsed time.
    const left = new Map(draft.questions.map((question) => [this.keyOf(question), question]));
    for (const question of questions) {
      const { tab = 0, elapsedMs = 0, studied } = left.get(this.keyOf(question)) ?? {};
      Object.assign(question, { tab, elapsedMs, studied });
    }
    this.restoreDraft({ ...draft, questions });
  }

  private async draw(): Promise<Drawn> {
    const drawn = await this.kind.draw(this.opened);
    // An empty practice counts as a failure, so the steps that follow can rely on at least one
    // question. After a marked practice the message says that there are no more questions.
    if (drawn.questions.length === 0) throw new Error(this.marked ? '暂时没有更多题目了' : noQuestionsText);
    return drawn;
  }

  private beginAnew({ questions, result }: Drawn, dropped?: ReexamineDraft): void {
    this.beginAt(questions, sessionId(), 0, 0);
    if (result) this.state.stage = { phase: 'marked', marked: { result }, showReport: true };
    else if (!this.draftStaysOnPhone) this.goOnAfterAnswers();
    // The state holds the new questions by now, so the photos to remove must come from the dropped
    // draft itself.
    if (dropped) this.drafts?.remove(photosOf(dropped.questions));
  }

  private beginAt(questions: ReexamineQuestion[], session: string, index: number, seconds: number): void {
    this.images.end();
    this.begin(questions, session, index);
    // Moves the start back by the time already spent. A draft with 90 seconds that is continued
    // for 30 seconds therefore reads 120.
    this.startedAt = Date.now() - 1000 * seconds;
  }

  private async fetchBody(entry: ReexamineQuestion): Promise<ReexamineQuestion | undefined> {
    const question = await this.kind.fetchQuestion?.(entry, this.opened);
    // The loaded question replaces the entry, but `errorNum` is carried over from the entry. A
    // kind without `fetchQuestion` gives undefined.
    return question && { ...question, errorNum: entry.errorNum };
  }

  private findDraft(drafts: PhoneDraft): ReexamineDraft | undefined {
    const stored = drafts.read(isReexamineDraft);
    const draft = stored && readReexamineDraft(stored);
    // The running session's own draft is ignored, so that a practice is not offered to itself for
    // resuming when `load` runs again.
    return draft?.sessionId === this.state.session ? undefined : draft;
  }

  /**
   * Begins the session first, because `begin` sets up the questions to which the held hand-in and
   * the repeated uploads belong.
   */
  private restoreDraft({ questions, sessionId, index, seconds, pendingSubmission }: ReexamineDraft): void {
    this.beginAt(questions, sessionId, index, seconds);
    this.serviceDraft.changed();
    if (pendingSubmission) this.handIn.hold(pendingSubmission, '上次交卷尚未确认，答案已保存，请重试');
    if (this.marked) return;
    this.toast(pendingSubmission ? '已恢复待确认交卷' : '已恢复上次答题进度');
    void this.saveDraft();
    // Failed uploads are tried again without a tap. They are not awaited, so the practice can be
    // used meanwhile.
    for (const row of this.state.questionList.flatMap(({ photos }) => photos)) {
      for (const photo of row.attachments) if (photo.status === 'error') void this.images.upload(row, photo);
    }
  }

  private draft(): Omit<ReexamineDraft, 'savedAt'> {
    const { session, questionList, queIndex } = this.state;
    return {
      sessionId: session,
      index: queIndex,
      seconds: this.seconds,
      questions: questionList,
      basis: this.serviceDraft.basis,
      pendingSubmission: this.pendingSubmission,
    };
  }

  /** Sends the unfinished work. The phone's draft is then removed, unless a photo or the study time has not arrived. */
  private async sendDraft(): Promise<void> {
    if (!this.kind.sendDraft || this.draftStaysOnPhone || !this.hasWork || this.state.elsewhere) return;
    // The kind gets a function instead of finished questions, so that this phone's changes can be
    // laid over the `current` ones it passes in. They are changed in place and returned.
    const withChanges = (current: ReexamineQuestion[]) => {
      this.serviceDraft.layOver(current);
      return current;
    };
    await this.kind.sendDraft(withChanges, this.opened);
    // Without photos `every` is true, so such a draft depends on the study time alone. Only an
    // explicit `false` from `timeCounted` keeps the draft; undefined does not.
    if (this.photos.every(({ status }) => status === 'done') && (await this.timeCounted) !== false)
      this.drafts?.remove(this.photos);
  }

  /** Replaces the text of a question or of its sub-question `child`. */
  writeAnswer(question: ReexamineQuestion, child: number, words: string): void {
    // Recognised speech arrives after a wait, when the practice may have been locked or replaced.
    // Words for a question that is no longer in the list are ignored.
    if (this.locked || !this.isAwaited() || !this.state.questionList.includes(question)) return;
    writePart(question, child, words);
    if (this.submissionError) this.state.stage = { phase: 'answering' };
    this.answerGiven({ question, isSettled: false });
  }

  protected override answerGiven(given: { question: ReexamineQuestion; isSettled: boolean }): void {
    super.answerGiven(given);
    this.serviceDraft.changed();
  }

  protected override emptyScreen(): void {
    this.beginAt([], '', 0, 0);
  }

  override moveTo(index: number): void {
    // Only recording holds the student on the question. While words are being recognised the move
    // goes ahead, and `VoiceAnswer` cancels the recognition when the question changes.
    if (!this.voice?.isTalking) super.moveTo(index);
  }

  override dispose(): void {
    if (this.disposed) return;
    // Recognition under way is aborted first, so its words cannot arrive as an answer after the
    // service draft has ended.
    this.voice?.cancel();
    this.images.end();
    super.dispose();
    this.serviceDraft.end();
  }

  override handleBack(): void {
    const { stage, panel } = this.state;
    // For kinds that show the report once, the first step back closes the report and the second
    // leaves the page. An open panel is left to the base class.
    if (!this.kind.showsReportOnce || stage.phase !== 'marked' || panel) super.handleBack();
    else if (stage.showReport) stage.showReport = false;
    else void this.goBack();
  }

  /** Loads the missing questions one after the other, because many requests at once would time out. */
  private async loadMissing(): Promise<void> {
    const { questionList } = this.state;
    const failed = questionList.findIndex(({ isLoaded, loadError }) => isLoaded === false && loadError);
    // Shows the first question that failed to load before the requests are repeated.
    if (failed >= 0) this.selectQue(failed);
    for (const index of questionList.keys()) await this.loadQuestion(index);
  }

  /**
   * Returns the first reason that applies, or undefined if the hand-in may go ahead. A question
   * counts as missing only if `isLoaded` is exactly false, so one without the flag passes.
   */
  private reasonToWait(): string | undefined {
    const { questionList } = this.state;
    if (this.submitting) return this.texts.submitting;
    if (this.ifAllAnswer) return '本次作答已提交';
    if (questionList.length === 0 || questionList.some(({ isLoaded }) => isLoaded === false))
      return '请先等待题目加载完成';
    if (this.voice?.isBusy) return '请先结束语音输入，等待识别完成后交卷';
    if (this.uploadBusy) return '图片正在上传，请稍候再交卷';
    return undefined;
  }

  /** Hands the practice in. An unconfirmed hand-in is sent again unchanged. */
  override async finishAnswer(): Promise<void> {
    if (!this.isOwner()) return this.toast('登录账号已变化，请重新进入练习');
    const reason = this.reasonToWait();
    if (reason) {
      this.toast(reason);
      return this.loadMissing();
    }
    const failed = firstFailedPhoto(this.state.questionList);
    if (failed) {
      this.toast('请先重试或删除上传失败的图片');
      return this.showFailedPhoto(failed.index, failed.child);
    }
    const gap = firstGap(this.state.questionList);
    if (gap) {
      this.toast('请先完成所有客观题后再交卷');
      return this.selectQue(gap.index, gap.child);
    }
    // The time is read once, so that the body and the submission beside it carry the same number
    // even if a second passes in between.
    const { seconds } = this;
    const studied = studiedPeriods(this.state.questionList);
    // A function, so that the answers are not marked again when a pending submission is sent with
    // its stored body.
    const body = () => ({ ...this.kind.body(this.work(seconds)), studied });
    await this.handIn.send(this.pendingSubmission ?? { body: body(), seconds });
  }

  /**
   * Marks the current answers anew at each call. The body, the accepted result and the follow-up
   * agree because they pass the same seconds and the same answers.
   */
  private work(seconds: number): Work {
    const { marking } = this.kind;
    const marked = markAnswers(this.state.questionList, marking.rule);
    return {
      ...this.opened,
      marking,
      marked,
      seconds,
      result: { ...answerResult(marked, seconds, marking.groupOf), studySeconds: this.timeData },
    };
  }

  private async followUp(work: Work): Promise<void> {
    const { kind, texts } = this;
    const reply = this.marked?.reply;
    // The draft goes before the follow-up requests start, so a failure there does not bring a
    // confirmed practice back as unfinished.
    this.drafts?.remove(this.photos);
    if (texts.submitted) this.toast(texts.submitted);
    await Promise.all([
      Promise.all(kind.follow?.(work, reply) ?? []).catch(
        () => this.isOwner() && this.toast(texts.notFollowed),
      ),
      // A page that fails to reload shows the failure itself.
      Promise.allSettled([kind.tell?.(work, reply)]),
    ]);
  }

  async continueAnswer(): Promise<void> {
    if (this.marked && !this.state.loading && this.mayAct()) await this.getQueData();
  }

  protected override leavingQuestion(isKept: boolean): LeavingQuestion | undefined {
    const { leaving } = this.texts;
    if (this.state.questionList.length === 0 || !leaving) return undefined;
    const content = this.leavingText(isKept);
    // Leaving gives the work up only if the student was shown the plain leaving text. With a kept,
    // unconfirmed hand-in the content differs, so `givesUp` is false even for a kind that
    // discards.
    return { title: '温馨提示', content, givesUp: this.kind.discardsOnLeaving && content === leaving };
  }

  /**
   * The order matters: speech that would be lost is mentioned before a pending hand-in, and that
   * before saved progress. The promise of a draft on this phone is made only for kinds that
   * neither send nor discard their work.
   */
  private leavingText(isKept: boolean): string {
    if (this.marked) return '确定返回吗？';
    if (this.voice?.isBusy) return '语音正在转为文字，现在返回将丢失这段话。确定返回吗？';
    if (this.pendingSubmission && isKept) return '交卷结果尚未确认，已保留答案，下次可继续重试。确定返回吗？';
    if (this.hasWork && isKept && !this.kind.sendDraft && !this.kind.discardsOnLeaving)
      return '确定返回吗？答题进度已保存在本机，下次进入可继续。';
    return this.texts.leaving;
  }
}
