// The session of one mock exam, from the first question to the report. The exam has an absolute deadline, so time
// spent elsewhere counts. Nothing is handed in automatically, and a late hand-in is marked as late.
import { isRecord, list, number, record, text, type Json } from '@/api/read';
import { CannotOpen, isRefusedForGood, Refusal } from '@/api/refusal';
import type { ModalOptions } from '@/platform/dialogs';
import { storage } from '@/platform/storage';
import { photographedAnswers } from '@/questions/answers/answerForms';
import { AnswerImages } from '@/questions/answers/answerImages';
import { hasAnswerContent, isSubjective, type ExamAttachment } from '@/questions/bank/question';
import { RequestGate, workedMs } from '@/questions/bank/timing';
import {
  examDraftKey,
  examGroups,
  formatExamDuration,
  normalizeExamQuestions,
  readExamQuestion,
  readPaper,
  type ExamPaper,
  type ExamQuestion,
} from '@/questions/papers/examPaper';
import { HandIn } from '@/questions/session/handIn';
import { PhoneDraft } from '@/questions/session/phoneDraft';
import { QuestionSession, sessionTexts } from '@/questions/session/questionSession';
import type { HandInRecovery } from '@/questions/session/sessionState';
import { jsonArg } from '@/utils/json';
import {
  examSessionId,
  examTime,
  EXAM_DRAFT_VERSION,
  validExamDraft,
  type ExamDraft,
  type StoredExamDraft,
} from './examDraft';
import { applyReceipt, readReceipt, scoreText, type ExamReceipt } from './examReceipt';
import type { ExamPhone, ExamState } from './examState';
import {
  checkKeys,
  completedQuestion,
  examSnapshot,
  isExamSubmission,
  type ExamSubmission,
} from './examSubmission';
import { keepResult, reportToTask, storedResult, type ExamTaskResult } from './examTask';

const satElsewhere = '这份试卷已在别处交卷。本机的作答没有提交，仍可查看';

export class ExamSession extends QuestionSession<ExamQuestion, ExamSubmission, ExamReceipt> {
  declare drafts: PhoneDraft | undefined;
  protected override readonly answers = photographedAnswers;
  protected override readonly texts = {
    ...sessionTexts,
    guest: '请登录后再进入考试',
    accountChanged: '登录账号已变化，请重新进入',
    notLoaded: '加载试卷失败，请重试',
    uncollected: '已取消收藏',
    notCollected: '收藏失败，请重试',
  };
  readonly images: AnswerImages = new AnswerImages(this, { aPick: 3, inAll: 9, keeps: true });
  private readonly handIn = new HandIn<ExamSubmission, ExamReceipt>(this, {
    submit: (submission) => this.phone.submitExam(submission, this.user.userOpenid),
    accept: (reply) => {
      const receipt = readReceipt(reply, this.state.questionList);
      applyReceipt(this.state.questionList, receipt);
      return receipt;
    },
    isKeptByService: true,
    confirmed: () => this.keepOutcome(),
    recovery,
    unconfirmedText: '交卷尚未确认，请重试',
  });
  /** The upload note has a gate of its own, because a new list of questions does not make the note obsolete. */
  private readonly noteGate = new RequestGate();
  private isTimeUpTold = false;
  /** The difference in ms between the phone's time of day and its monotonic clock. */
  private clockOffset: number | undefined;
  private isConfirming = false;
  private isReporting = false;

  constructor(
    override readonly state: ExamState,
    protected override readonly phone: ExamPhone,
    /** Whether the student works on paper and only fills in the answer sheet. */
    private readonly sheet: boolean,
  ) {
    super(state, phone);
  }

  get isSheetShown(): boolean {
    return this.sheet && !this.marked && !this.isLeftOver;
  }

  /** Whether the answers on this phone can no longer be handed in. They stay until the student gives them up. */
  get isLeftOver(): boolean {
    return this.recovery === 'records';
  }

  get uploading(): boolean {
    return this.state.questionList.some(({ attachments }) =>
      attachments.some(({ status }) => status === 'persisting' || status === 'uploading'),
    );
  }

  get groups() {
    return examGroups(this.state.questionList);
  }

  get currentScoreText(): string {
    return scoreText(this.currentQuestion, this.marked);
  }

  private get time() {
    const { startedAt, deadline, now } = this.state;
    return examTime(startedAt, deadline, now);
  }

  /** The remaining time or, after the hand-in, the time that the exam took. */
  get timerText(): string {
    if (!this.marked) return this.time.text;
    const { elapsedSeconds, useTime } = this.marked.report;
    return elapsedSeconds === undefined ? useTime || '00:00' : formatExamDuration(elapsedSeconds);
  }

  get isUrgent(): boolean {
    return !this.marked && this.time.remaining <= 300;
  }

  protected override keyOf({ key }: ExamQuestion): string {
    return key;
  }

  override startClock(): void {
    super.startClock();
    if (this.isOpen()) this.lookAtClock();
  }

  protected override secondPassed(): void {
    super.secondPassed();
    this.lookAtClock();
  }

  private lookAtClock(): void {
    if (!this.isOwner()) return this.rest();
    this.state.now = Date.now();
    this.followClock();
    if (this.time.remaining > 0 || this.isTimeUpTold) return;
    this.isTimeUpTold = true;
    this.toast('考试时间已到，可继续答题，完成后请手动交卷');
  }

  /** Moves the exam's start and end along when somebody changes the phone's clock during the exam. */
  private followClock(): void {
    const { state } = this;
    const offset = state.now - performance.now();
    const setBy = offset - (this.clockOffset ?? offset);
    this.clockOffset = offset;
    if (Math.abs(setBy) < 5000) return;
    state.startedAt += setBy;
    state.deadline += setBy;
  }

  override activate(): void {
    // The monotonic clock stands still while the phone sleeps, so a clock that was set forward cannot be told from
    // sleep. Only a clock that was set back is noticed.
    this.clockOffset = Math.max(this.clockOffset ?? -Infinity, Date.now() - performance.now());
    super.activate();
  }

  protected override async load(): Promise<() => unknown> {
    const drafts = this.drafts ?? this.open();
    const owner = this.user.userOpenid;
    const result = storedResult(owner, this.state.paper.id);
    if (result) return () => this.showResult(result);
    const found = this.findDraft(drafts);
    // An unconfirmed hand-in has to be confirmed first, and a draft from another window was chosen by the student.
    // Both are restored without a question and without loading the paper.
    if (found && (drafts.isWantedHere || isExamSubmission(found.pendingSubmission))) {
      return () => this.restoreDraft(found);
    }
    const opened = await this.phone.openPaper(this.state.paper.id, owner);
    if ('recordId' in opened) {
      const { recordId } = opened;
      return () => (found ? this.showLeftOver(found, satElsewhere, recordId) : this.leaveForRecord(recordId));
    }
    return this.beginOrGoOn(drafts, opened.paper, normalizeExamQuestions(opened.questions));
  }

  /** Reads the page's arguments and opens the draft. This happens only once. */
  private open(): PhoneDraft {
    const { state } = this;
    const { exam, taskInfo } = this.query;
    const paper = jsonArg(exam);
    const task = taskInfo ? jsonArg(taskInfo) : null;
    if (!isRecord(paper) || !paper.id || task === undefined)
      throw new CannotOpen('试卷参数无效，请返回重新进入');
    state.paper = readPaper(paper);
    state.taskInfo = isRecord(task) ? task : null;
    void this.loadUploadNote();
    const key = examDraftKey(this.user.userOpenid, state.paper.id);
    this.drafts = new PhoneDraft(this, key, () => this.draft(), '本机草稿保存失败，请勿关闭页面');
    return this.drafts;
  }

  /**
   * Finds the draft of an earlier visit. A draft without answers does not count, and neither does the draft of the
   * exam on screen.
   */
  private findDraft(drafts: PhoneDraft): StoredExamDraft | undefined {
    const { user, paper, session } = this.state;
    const draft = drafts.read((stored): stored is StoredExamDraft =>
      validExamDraft(stored, user.userOpenid, { ...paper, version: record(stored).paperVersion }),
    );
    if (!draft || draft.session === session) return undefined;
    return draft.pendingSubmission || hasAnswerContent(draft.questions) ? draft : undefined;
  }

  private showResult({ paper, questions, receipt, taskInfo }: ExamTaskResult): void {
    this.takeQuestions(questions, 'stored-result');
    Object.assign(this.state, { paper, taskInfo });
    this.state.stage = { phase: 'marked', marked: receipt, showReport: true };
    void this.syncTask();
  }

  private async beginOrGoOn(drafts: PhoneDraft, paper: ExamPaper, questions: ExamQuestion[]) {
    checkKeys(paper, questions);
    const fits = (draft: unknown) => validExamDraft(draft, this.user.userOpenid, paper);
    const goesOn =
      this.isAwaited() &&
      fits(this.findDraft(drafts)) &&
      (await drafts.isWanted({
        title: '继续上次考试',
        content: '是否恢复本机作答和图片？考试倒计时会继续计算离开期间的时间。',
        confirmText: '恢复作答',
        cancelText: '重新开始',
      }));
    const found = this.findDraft(drafts);
    if (found && !fits(found)) return () => this.showLeftOver(found, '试卷内容已变化，旧草稿未自动套用');
    if (goesOn && found) return () => this.restoreDraft(found);
    // Only a new exam needs its duration, because a restored one has its deadline in the draft.
    const { totalTime = 0 } = paper;
    if (totalTime <= 0) throw new Error('试卷考试时长无效');
    return () => {
      drafts.remove(photosOf([...this.state.questionList, ...list(found?.questions).map(readExamQuestion)]));
      this.start(paper, questions, totalTime);
    };
  }

  private start(paper: ExamPaper, questions: ExamQuestion[], minutes: number): void {
    const { state } = this;
    const startedAt = Date.now();
    const deadline = startedAt + 60_000 * minutes;
    this.isTimeUpTold = false;
    this.begin(questions, examSessionId());
    Object.assign(state, { paper, recordId: '', startedAt, deadline, now: startedAt });
    void this.saveDraft();
    if (storage.keys().includes(`paperId${paper.id}`)) {
      this.toast('检测到旧版草稿，因未记录账号，未自动恢复');
    }
  }

  private restoreDraft(draft: StoredExamDraft): void {
    this.takeDraft(draft);
    this.toast('已恢复本机考试进度');
    if (isExamSubmission(draft.pendingSubmission)) {
      this.handIn.hold(draft.pendingSubmission, '上次交卷尚未确认，答案已保留，请重试');
    }
    void this.saveDraft();
    if (this.isSheetShown) this.scrollSheetTo(this.state.queIndex);
  }

  /** Shows answers that can no longer be handed in. */
  private showLeftOver(draft: StoredExamDraft, because: string, recordId = ''): void {
    this.takeDraft(draft);
    this.state.recordId = recordId;
    this.handIn.hold(this.snapshot(), because, 'records');
  }

  private takeDraft(draft: StoredExamDraft): void {
    const { session, startedAt, deadline, questions, index, taskInfo } = draft;
    const { state } = this;
    state.paper = readPaper(draft.paper);
    if (isRecord(taskInfo)) state.taskInfo = taskInfo;
    const answered = questions.map(readExamQuestion);
    const worked = workedMs(answered);
    const now = Date.now();
    // The elapsed time can't be shorter than the time spent on the questions. If it is, the phone's clock was set
    // back, and the exam must not gain that time.
    const setBack = Math.min(0, now - startedAt - worked);
    Object.assign(state, { startedAt: startedAt + setBack, deadline: deadline + setBack, now });
    this.begin(answered, session, number(index));
  }

  /** Opens the record of the hand-in. This phone has no other answers, or the student has agreed to delete them. */
  private leaveForRecord(recordId: string): void {
    this.forgetDraft();
    // Without this, the closing page would save the draft again.
    this.drafts?.end();
    this.phone.openRecord(recordId);
  }

  private forgetDraft(): void {
    this.drafts?.remove(photosOf(this.state.questionList));
  }

  private draft(): Json {
    const { paper, questionList, queIndex, session, startedAt, deadline, taskInfo } = this.state;
    const draft: ExamDraft = {
      version: EXAM_DRAFT_VERSION,
      owner: this.user.userOpenid,
      paperId: paper.id,
      paperVersion: paper.version,
      paper,
      questions: questionList,
      index: queIndex,
      session,
      startedAt,
      deadline,
      taskInfo,
      pendingSubmission: this.isLeftOver ? null : this.pendingSubmission,
    };
    return { ...draft };
  }

  async loadUploadNote(): Promise<void> {
    const { state } = this;
    const ticket = this.noteGate.next('uploadNote');
    const isLatest = () => !this.disposed && this.noteGate.current('uploadNote', ticket);
    state.uploadNoteLoading = true;
    state.uploadNoteError = false;
    try {
      const note = await this.phone.getUploadNote(state.paper.id, this.user.userOpenid);
      if (isLatest() && this.isOwner()) state.uploadNote = note;
    } catch {
      if (isLatest()) state.uploadNoteError = true;
    } finally {
      if (isLatest()) state.uploadNoteLoading = false;
    }
  }

  /** Any row of the answer sheet can be answered. The time counts for the row that was tapped last. */
  override chooseAnswer(letter: string, index: number): void {
    if (this.isSheetShown) this.focusSheetQuestion(index);
    super.chooseAnswer(letter, index);
  }

  protected override nextQue(): void {
    if (!this.isSheetShown) super.nextQue();
  }

  focusSheetQuestion(index: number): void {
    if (!this.submitting && this.isOwner()) this.moveTo(index);
  }

  override selectQue(index: number): void {
    super.selectQue(index);
    if (this.isSheetShown) this.scrollSheetTo(index);
  }

  /** The target is cleared first, so that the same row can be scrolled to twice in a row. */
  private scrollSheetTo(index: number): void {
    this.state.sheetScrollTarget = '';
    setTimeout(() => (this.state.sheetScrollTarget = `sheet-question-${index}`));
  }

  async addImages(index: number): Promise<void> {
    if (this.isSheetShown) this.focusSheetQuestion(index);
    this.cancelAutoNext();
    const question = this.currentQuestion;
    if (question && index === this.queIndex && isSubjective(question)) await this.images.add(question);
  }

  async uploadFile(index: number, image: ExamAttachment): Promise<void> {
    const question = this.state.questionList[index];
    if (question) await this.images.upload(question, image);
  }

  removeFile(index: number, image: ExamAttachment): void {
    const question = this.state.questionList[index];
    if (question) this.images.remove(question, image);
  }

  override async toggleCollect(): Promise<void> {
    if (this.currentQuestion && !isSubjective(this.currentQuestion)) await super.toggleCollect();
  }

  /** Hands the exam in. An unconfirmed hand-in is sent again unchanged. */
  override async finishAnswer(): Promise<void> {
    if (this.isConfirming || !this.handIn.maySend()) return;
    if (this.pendingSubmission) return this.send(this.pendingSubmission);
    if (this.uploading) {
      this.toast('图片正在上传，请完成后再交卷');
      return;
    }
    this.cancelAutoNext();
    this.isConfirming = true;
    const isSure = await this.ask({
      title: '确认交卷',
      content: this.confirmation(),
      confirmText: '确认交卷',
      costly: true,
    });
    this.isConfirming = false;
    if (isSure) await this.send(this.snapshot());
  }

  private async send(submission: ExamSubmission): Promise<void> {
    await this.handIn.send(submission);
    const { state } = this;
    if (!this.isLeftOver || state.stage.phase !== 'unconfirmed' || !this.isAwaited()) return;
    state.recordId = satRecord(state.stage.failure);
    this.toast(this.submissionError);
    this.phone.openRecord(state.recordId);
  }

  private confirmation(): string {
    const { questionList } = this.state;
    const unanswered = questionList.filter((question) => !completedQuestion(question)).length;
    const isIncomplete = questionList.some(({ attachments }) =>
      attachments.some(({ status }) => status !== 'done'),
    );
    return [
      unanswered > 0 ? `还有 ${unanswered} 题未作答，未答题按零分处理。` : '已完成本轮作答。',
      isIncomplete ? '部分图片未上传成功，将只提交已上传图片。' : '',
      '确定提交试卷吗？',
    ].join('');
  }

  private snapshot(): ExamSubmission {
    const { state } = this;
    this.rest();
    state.now = Date.now();
    const { elapsed, remaining } = this.time;
    const submission = examSnapshot(state.session, state.paper, state.questionList, elapsed, remaining === 0);
    const cid = storage.get('clientid');
    return typeof cid === 'string' ? { ...submission, cid } : submission;
  }

  /**
   * Removes the draft last, because until the day task's result is stored, the draft is the only trace of the hand-in.
   */
  private async keepOutcome(): Promise<void> {
    this.phone.tellHandedIn();
    const result = this.taskResult();
    if (result) {
      await keepResult(result).catch((error: unknown) => console.error('The result was not kept.', error));
    }
    this.forgetDraft();
    await this.syncTask();
  }

  private taskResult(): ExamTaskResult | undefined {
    const { paper, questionList: questions, taskInfo } = this.state;
    const receipt = this.marked;
    return receipt && taskInfo
      ? { owner: this.user.userOpenid, paper, questions, receipt, taskInfo }
      : undefined;
  }

  /** Reports the exam to the day task that asked for it. The report's retry button calls this too. */
  async syncTask(): Promise<void> {
    const { state } = this;
    const result = this.taskResult();
    if (!result || this.isReporting || !this.isOwner()) return;
    this.isReporting = true;
    state.taskError = false;
    state.taskState = '正在同步督学任务…';
    try {
      await reportToTask(result);
      state.taskState = '督学任务已同步';
    } catch {
      state.taskError = true;
      state.taskState = '考试已保存，督学任务暂未同步，可重试';
    } finally {
      this.isReporting = false;
    }
  }

  /**
   * Deletes the answers on this phone after a confirmation, and loads the current paper or the record of the hand-in.
   */
  async reloadRejected(): Promise<void> {
    if (this.recovery !== 'anew' && !this.isLeftOver) return;
    const answered = this.state.questionList.filter((question) => this.answers.isGiven(question));
    const loss = `本机的 ${answered.length} 题作答将被删除，无法找回。`;
    const refused = this.isLeftOver ? '' : '本轮提交已被服务器拒绝，尚未保存。';
    const isSure = await this.ask(
      this.state.recordId
        ? { title: '放弃本机作答', content: loss, confirmText: '放弃作答' }
        : {
            title: '重新载入试卷',
            content: `${refused}${loss}重新载入将开始一轮新的本机作答，确定继续？`,
            confirmText: '重新载入',
          },
    );
    if (!isSure || !this.isAwaited()) return;
    this.state.panel = null;
    await this.getQueData();
  }

  protected override leavingQuestion(isKept: boolean): ModalOptions | undefined {
    if (this.isLeftOver) return undefined;
    return this.marked || this.hasWork
      ? { title: '返回试卷列表', content: this.leavingText(isKept) }
      : undefined;
  }

  private leavingText(isKept: boolean): string {
    if (this.marked) return '考试结果已保存，确定返回？';
    if (!isKept) return '本机草稿保存失败，请勿关闭页面。确定返回？';
    return this.pendingSubmission
      ? '交卷尚未确认，已保留本机作答，下次可继续重试。确定返回？'
      : '本机作答已保存，离开后考试倒计时仍继续。确定返回？';
  }
}

/**
 * Returns the id of the stored record, if the service refused the hand-in because the student has taken this paper
 * already.
 */
const satRecord = (failure: unknown): string =>
  failure instanceof Refusal ? text(record(failure.data).recordId) : '';

function recovery(failure: unknown): HandInRecovery {
  if (satRecord(failure)) return 'records';
  return isRefusedForGood(failure) ? 'anew' : 'again';
}

const photosOf = (questions: ExamQuestion[]): ExamAttachment[] =>
  questions.flatMap(({ attachments }) => attachments);
