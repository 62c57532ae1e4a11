// The session of a chapter practice. The student answers a batch of questions, hands it in, reads the report and the
// analyses, and continues with the next batch. Until the service has confirmed the hand-in, the answers are kept in a
// draft on this phone.
import { isRecord, listOf, number, record, shape, text, type Json } from '@/api/read';
import { CannotOpen, isFinalRefusal } from '@/api/refusal';
import type { ModalOptions } from '@/platform/dialogs';
import { letterAnswers } from '@/questions/answers/answerForms';
import { holdsWork, unfinishedKey } from '@/questions/bank/practiceDrafts';
import {
  draftKey,
  DRAFT_VERSION,
  isSubmission,
  makeSubmission,
  readParameters,
  sessionId,
  validDraft,
  type PracticeDraft,
  type PracticeParameters,
  type PracticeSubmission,
  type StoredDraft,
} from '@/questions/bank/practiceKit';
import {
  isOptionLetter,
  normalizeQuestions,
  readQuestion,
  type BankQuestion,
} from '@/questions/bank/question';
import { readReport, type PracticeReportData } from '@/questions/bank/report';
import type { QuestionBank } from '@/questions/bank/subjects';
import { HandIn } from '@/questions/session/handIn';
import { PhoneDraft } from '@/questions/session/phoneDraft';
import { QuestionSession, type SessionPhone } from '@/questions/session/questionSession';
import type { SessionState } from '@/questions/session/sessionState';
import { jsonArg } from '@/utils/json';

/**
 * Adds the calls that a chapter practice needs to those of any session. The tests pass mock
 * functions in their place.
 */
export interface PracticePhone extends SessionPhone {
  drawBatch: (queinfo: PracticeParameters, userOpenid: string) => Promise<unknown[]>;
  submitPractice: (submission: PracticeSubmission, userOpenid: string) => Promise<Json>;
  /** Lets the page below update the progress of this subject. */
  tellPageBelow: (subject: unknown) => unknown;
}

export class ChapterPractice extends QuestionSession<BankQuestion, PracticeSubmission, PracticeReportData> {
  /**
   * With `declare` this narrows the type and creates no field. A plain declaration could reset to
   * undefined what the base class has set.
   */
  declare drafts: PhoneDraft | undefined;
  protected override readonly answers = letterAnswers;
  /**
   * The callbacks read the phone, the user and the settings when they run, so they fit the batch
   * that is open then. `accept` throws on an incomplete reply, and in that case the draft is not
   * removed.
   */
  private readonly handIn = new HandIn<PracticeSubmission, PracticeReportData>(this, {
    submit: (submission) => this.phone.submitPractice(submission, this.user.userOpenid),
    accept: (reply) => acceptMarks(reply, this.state.questionList),
    confirmed: () => {
      this.drafts?.remove();
      this.phone.tellPageBelow(this.queinfo.subject);
    },
    recovery: (failure) => (isFinalRefusal(failure) ? 'anew' : 'again'),
    unconfirmedText: '交卷未确认，答案已保存，请重试',
  });
  private queinfo: PracticeParameters = {};

  constructor(
    state: SessionState<BankQuestion, PracticeSubmission, PracticeReportData>,
    protected override readonly phone: PracticePhone,
    private readonly bank: QuestionBank,
  ) {
    super(state, phone);
  }

  /**
   * Does what can fail first and returns the step that changes the session. If no new batch can be
   * drawn, the report or the unconfirmed answers on screen stay as they were.
   */
  protected override async load(): Promise<() => unknown> {
    const queinfo = jsonArg(this.query.queinfo);
    if (queinfo === undefined) throw new CannotOpen('练习参数无效，请返回重新选择');
    if (!isRecord(queinfo)) throw new CannotOpen('练习参数无效');
    this.queinfo = readParameters(queinfo);
    const drafts = this.openDrafts();
    const draft = await drafts.resume(
      () => this.findDraft(drafts),
      ({ pendingSubmission }) => isSubmission(pendingSubmission),
    );
    if (draft) return () => this.restoreDraft(draft);
    // When the page closes, its open dialog is answered with "no". That must not start a new practice.
    if (this.disposed) return () => undefined;
    const batch = normalizeQuestions(await this.phone.drawBatch(this.queinfo, this.user.userOpenid));
    if (batch.length === 0) throw new Error('暂时没有更多题目了');
    return () => {
      this.begin(batch, sessionId());
      void this.saveDraft();
    };
  }

  /** Finds an unfinished practice under the settings with which it was started, which may have changed since. */
  private openDrafts(): PhoneDraft {
    const asked = [this.user.userOpenid, this.bank, this.queinfo] as const;
    // A hand-in without a confirmed result stays with the draft that holds it, even if the
    // settings now lead to another key.
    if (this.drafts && this.pendingSubmission) return this.drafts;
    // An unfinished practice wins over the key of the current settings. One begun with 3 questions
    // is thus found when 10 are asked for.
    const key = unfinishedKey(...asked) ?? draftKey(...asked);
    if (this.drafts?.key === key) return this.drafts;
    // The old draft is ended before another takes its place, so that two of them do not act for
    // one session.
    this.drafts?.end();
    this.drafts = new PhoneDraft(this, key, () => this.draft(), '本机进度保存失败，请勿关闭页面');
    return this.drafts;
  }

  /**
   * Skips the draft of the session that is already open. Otherwise giving up or continuing, which
   * load again, would offer the very answers that the student is leaving behind.
   */
  private findDraft(drafts: PhoneDraft): StoredDraft | undefined {
    const draft = drafts.read((stored) => validDraft(stored, this.user.userOpenid, this.bank));
    return holdsWork(draft) && draft?.sessionId !== this.state.session ? draft : undefined;
  }

  private restoreDraft({ sessionId: session, questions, index, pendingSubmission }: StoredDraft): void {
    const isPending = isSubmission(pendingSubmission);
    this.begin(questions.map(readQuestion), session, number(index));
    // Comes after `begin`, which sets up the questions that the held submission belongs to.
    if (isPending) this.handIn.hold(pendingSubmission, '上次交卷尚未确认，答案已保存，请重试');
    if (this.marked) return;
    this.toast(isPending ? '已恢复待确认交卷' : '已恢复上次答题进度');
    void this.saveDraft();
  }

  /**
   * Describes the session as it is to be stored. The pending submission is part of it, which lets
   * a restart send the same one again.
   */
  private draft(): Json {
    const { session, questionList, queIndex } = this.state;
    const draft: Omit<PracticeDraft, 'savedAt'> = {
      version: DRAFT_VERSION,
      userId: this.user.userOpenid,
      bank: this.bank,
      sessionId: session,
      index: queIndex,
      questions: questionList,
      pendingSubmission: this.pendingSubmission,
    };
    return { ...draft };
  }

  /** Hands the batch in. An unconfirmed hand-in is sent again unchanged. */
  override async finishAnswer(): Promise<void> {
    const { session, questionList } = this.state;
    if (!this.handIn.maySend()) return;
    // Looks for the first gap, so with answers at 0 and 2 the student is taken to index 1.
    const unanswered = questionList.findIndex((question) => !this.answers.isGiven(question));
    if (unanswered >= 0) {
      this.toast('请先完成所有题目后再交卷');
      return this.selectQue(unanswered);
    }
    this.rest();
    // A pending submission is reused as it is. Building a new one could send different figures for
    // a hand-in that the service may already have counted.
    await this.handIn.send(
      this.pendingSubmission ?? makeSubmission(session, this.bank, this.queinfo, questionList),
    );
  }

  async giveUp(): Promise<void> {
    const isSure = await this.ask({
      title: '放弃并重新开始',
      content: '这次的答案不再交卷，也不计入练习记录。确定放弃吗？',
      confirmText: '放弃',
    });
    // The dialog may stay open for a while, so the conditions are checked again after it: giving
    // up needs a refusal that was final.
    if (!isSure || !this.isAwaited() || this.recovery !== 'anew') return;
    this.state.panel = null;
    // Draws the new batch first. If that fails, the refused submission is still in the draft.
    await this.getQueData();
  }

  async continueAnswer(): Promise<void> {
    if (this.state.loading || !this.marked) return;
    // With each question, the service sends the number of new questions beyond the batch.
    const isThrough = record(this.currentQuestion).newLeft === 0;
    // Needs an exact 0. If the service sends no number, the student gets the ordinary question.
    const content = isThrough ? '本章节的题目已全部练过，接下来是做过的题，错题优先。' : '开始下一组题目？';
    if ((await this.ask({ title: '继续练习', content, confirmText: '继续练习' })) && !this.disposed) {
      await this.getQueData();
    }
  }

  /**
   * Returns nothing where no work would be left behind, and the page is then left without a
   * dialog.
   */
  protected override leavingQuestion(isKept: boolean): ModalOptions | undefined {
    return this.hasWork ? { title: '返回练习列表', content: this.leavingText(isKept) } : undefined;
  }

  private leavingText(isKept: boolean): string {
    // The order matters. A marked batch needs no draft, so a failed save no longer counts. Before
    // that, a failed save comes ahead of both texts that promise kept answers.
    if (this.marked) return '练习已保存，确定返回？';
    if (!isKept) return '本机进度保存失败，返回后答案会丢失。确定返回？';
    return this.pendingSubmission
      ? '交卷结果尚未确认，已保留答案，下次可继续重试。确定返回？'
      : '答题进度已保存在本机，下次进入可继续。确定返回？';
  }
}

/**
 * Reads ids as texts, because the marks are looked up by `String(id)`, and a number as key would
 * not be found.
 */
const readMark = shape({ queId: text, rightAnswer: text, userAnswer: text });

/**
 * Sets the right answer and the stored answer of each question. Throws if the response does not match exactly these
 * questions.
 */
function acceptMarks(reply: unknown, questions: BankQuestion[]): PracticeReportData {
  // The map keeps one mark for each id. For the questions 1, 2 and 3, marks for 1, 2 and 2 give a
  // size of 2 and are refused. Equal size and a letter for each question together rule out missing
  // and foreign ids.
  const { report, answers } = record(reply);
  const marks = new Map(listOf(readMark)(answers).map((mark) => [mark.queId, mark]));
  const isComplete =
    marks.size === questions.length &&
    questions.every(({ id }) => isOptionLetter(marks.get(String(id))?.rightAnswer));
  if (!isRecord(report) || !isComplete) throw new Error('交卷结果不完整，请重试确认');
  // Starts after all checks have passed, so a refused reply leaves no question half marked.
  for (const question of questions) {
    const { rightAnswer = '', userAnswer } = marks.get(String(question.id)) ?? {};
    question.rightAnswer = rightAnswer;
    // An empty stored answer keeps what the student gave, as when the reply carries right answers
    // alone.
    if (userAnswer) question.userAnswer = userAnswer;
  }
  return readReport(report);
}
