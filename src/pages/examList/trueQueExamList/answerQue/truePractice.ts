// The session of a past paper. Its questions are loaded ten at a time and scored on this phone, and the answers are
// saved in a draft. A hand-in without a response is never sent again, not even after a restart. Instead, the session
// looks for it in the student's records. If it arrived, the report is shown. Otherwise the student can unlock the paper
// and keep the answers.
import { CannotOpen } from '@/api/refusal';
import type { ModalOptions } from '@/platform/dialogs';
import { storage } from '@/platform/storage';
import { photographedAnswers } from '@/questions/answers/answerForms';
import { AnswerImages } from '@/questions/answers/answerImages';
import type { PracticeReportData } from '@/questions/bank/report';
import {
  invalidOptions,
  mergeTrueQuestionPage,
  TRUE_PAGE_SIZE,
  trueQuestionOptions,
  type TrueQuestionItem,
  type TrueQuestionOptions,
} from '@/questions/papers/truePaper';
import { HandIn } from '@/questions/session/handIn';
import { PhoneDraft } from '@/questions/session/phoneDraft';
import { QuestionBodies } from '@/questions/session/questionBodies';
import { QuestionSession, sessionTexts } from '@/questions/session/questionSession';
import { isTrueDraft, readTrueDraft, storedTrueDraft, trueDraftKey, type TrueDraft } from '../trueDraft';
import {
  awaitTrueRecord,
  findTrueRecord,
  recordTrueQuestion,
  storedNothing,
  syncTrueQuestionStats,
  trueQuestionPage,
  uncertainText,
} from './trueQuestionApi';
import { awaitsUpload, isGap, trueQuestionSubmission, type TrueSubmission } from './trueSubmission';

interface Scored {
  report: PracticeReportData;
  /** The state of the requests that follow the hand-in. The text is empty once all of them are confirmed. */
  statsNotice: string;
  /** The response was lost, and the hand-in was found in the records. */
  isFound: boolean;
}

const gapText = '请先完成所有题目后再交卷';
const uploadText = '请等待图片上传完成，或重试/删除上传失败的图片';

export class TruePractice extends QuestionSession<TrueQuestionItem, TrueSubmission, Scored> {
  declare drafts: PhoneDraft | undefined;
  protected override readonly answers = photographedAnswers;
  protected override readonly hidesWorkFromOthers = true;
  protected override readonly texts = {
    ...sessionTexts,
    guest: '请登录后进行真题练习',
    notLoaded: '真题加载失败，请重试',
    allRight: '本套客观题全部答对，没有错题',
  };
  protected override readonly bodies: QuestionBodies<TrueQuestionItem> = new QuestionBodies(
    this,
    (slots) => this.fetchPage(slots),
    TRUE_PAGE_SIZE,
  );
  readonly images: AnswerImages = new AnswerImages(this, {
    aPick: 3,
    inAll: 9,
    keeps: true,
    changed: () => this.photosChanged(),
  });
  /** When the last hand-in was sent, in ms, also if the app was reloaded before its response; otherwise 0. */
  private handedInAt = 0;
  private readonly handIn: HandIn<TrueSubmission, Scored> = new HandIn(this, {
    submit: (submission) => recordTrueQuestion(submission, this.user.userOpenid),
    find: (submission) => awaitTrueRecord(submission, this.user.userOpenid, this.handedInAt),
    accept: (found, { report }): Scored => ({ report, statsNotice: '', isFound: found !== undefined }),
    confirmed: (submission) => {
      this.forgetDraft(this.state.questionList);
      return this.syncStats(submission);
    },
    recovery: (failure) => (storedNothing(failure) ? 'answer' : 'records'),
    unconfirmedText: uncertainText,
  });

  private get options(): TrueQuestionOptions {
    const options = trueQuestionOptions(this.query);
    if (!options) throw new CannotOpen(invalidOptions);
    return options;
  }

  protected override keyOf({ key }: TrueQuestionItem): string {
    return key;
  }

  protected override async load(): Promise<() => unknown> {
    const { options } = this;
    const drafts = (this.drafts ??= this.openDrafts());
    const draft = await drafts.resume(
      () => findDraft(drafts),
      ({ isHandedIn }) => isHandedIn,
      '这套真题还没有做完，是否恢复答案和答题进度？',
    );
    if (draft) return () => this.restoreDraft(draft);
    const declined = findDraft(drafts);
    const reply = await trueQuestionPage(options, 1, this.user.userOpenid);
    const questions = mergeTrueQuestionPage([], reply, 1, options.subject);
    return () => {
      this.forgetDraft(declined?.questions);
      this.begin(questions, options.timuType);
    };
  }

  private openDrafts(): PhoneDraft {
    const { state } = this;
    const draft = () =>
      storedTrueDraft({
        questions: state.questionList,
        index: state.queIndex,
        isHandedIn: this.pendingSubmission !== null,
        awaitedSince: this.submitting ? this.handedInAt : 0,
      });
    const key = trueDraftKey(this.user.userOpenid, this.options);
    return new PhoneDraft(this, key, draft, '本机进度保存失败，请勿关闭页面');
  }

  private restoreDraft({ questions, index, isHandedIn, awaitedSince }: TrueDraft): void {
    this.handedInAt = awaitedSince;
    this.begin(questions, this.options.timuType, index);
    if (isHandedIn || this.drafts?.confirmed) this.handIn.hold(this.submission(), uncertainText, 'records');
    else this.toast('已恢复上次答题进度');
    void this.saveDraft();
  }

  private forgetDraft(questions: TrueQuestionItem[] = []): void {
    this.drafts?.remove(questions.flatMap(({ attachments }) => attachments));
  }

  /** The student may come back from her records, where she has seen the hand-in that is unconfirmed here. */
  override activate(): void {
    super.activate();
    const submission = this.pendingSubmission;
    if (!submission || this.recovery !== 'records') return;
    this.isMissing(submission).catch((failure: unknown) =>
      console.info('The records could not be checked for the hand-in.', failure),
    );
  }

  /** Unlocks a paper whose hand-in got no response, unless the records show that the hand-in has arrived. */
  async unlock(): Promise<void> {
    const submission = this.pendingSubmission;
    if (!submission || this.recovery !== 'records' || !this.mayAct()) return;
    await this.alone(async () => {
      if (!(await this.isMissing(submission))) return;
      this.state.stage = { phase: 'answering' };
      this.toast('答案已保留，可以修改或再次交卷');
      await this.saveDraft();
    }, '暂时无法核实交卷结果，请检查网络后重试');
  }

  /** Resolves with true if the records lack the hand-in, and shows its report otherwise. */
  private async isMissing(submission: TrueSubmission): Promise<boolean> {
    const recordId = await findTrueRecord(submission, this.user.userOpenid);
    // Two checks can run at once, but the first one that finds the record has settled the hand-in.
    const isOpen = this.recovery === 'records' && this.pendingSubmission === submission;
    if (!isOpen || !this.isAwaited() || !this.visible || this.state.elsewhere) return false;
    if (recordId) this.handIn.hold(submission, uncertainText, 'records');
    return !recordId;
  }

  private async fetchPage(slots: TrueQuestionItem[]): Promise<TrueQuestionItem[]> {
    const { options, state } = this;
    const start = state.questionList.findIndex((slot) => slot === slots[0]);
    const page = start / TRUE_PAGE_SIZE + 1;
    const reply = await trueQuestionPage(options, page, this.user.userOpenid);
    return mergeTrueQuestionPage(state.questionList, reply, page, options.subject).slice(start);
  }

  override dispose(): void {
    this.images.end();
    super.dispose();
  }

  override async finishAnswer(): Promise<void> {
    const { questionList } = this.state;
    if (questionList.length === 0 || !this.handIn.maySend()) return;
    const gap = questionList.findIndex(isGap);
    if (gap >= 0) {
      this.selectQue(gap);
      this.toast(gapText);
      return this.holdBack(gapText);
    }
    const uploading = questionList.findIndex(awaitsUpload);
    if (uploading >= 0) {
      this.showFailedPhoto(uploading);
      return this.holdBack(uploadText);
    }
    await this.alone(async () => {
      const isSure = await this.ask({
        title: '交卷',
        content: '确定提交本套真题吗？',
        confirmText: '确认交卷',
        costly: true,
      });
      if (!isSure || !this.isAwaited()) return;
      this.handedInAt = Date.now();
      await this.handIn.send(this.submission());
    }, '交卷失败，请检查答案');
  }

  private submission(): TrueSubmission {
    const cid = storage.get('clientid') ?? '';
    return trueQuestionSubmission(this.options, this.state.questionList, this.user, cid);
  }

  private holdBack(submissionError: string): void {
    this.state.stage = { phase: 'answering', submissionError };
    this.state.panel = 'card';
  }

  private photosChanged(): void {
    const isOver = this.submissionError === uploadText && !this.state.questionList.some(awaitsUpload);
    if (isOver) this.state.stage = { phase: 'answering' };
  }

  private async syncStats(submission: TrueSubmission): Promise<void> {
    const { marked } = this;
    if (marked) marked.statsNotice = '练习数据同步中…';
    // The service has filed the wrong answers of the hand-in itself, and the student may have corrected them since.
    const errors = marked?.isFound ? [] : submission.errors;
    const isConfirmed = await syncTrueQuestionStats({ ...submission, errors }, this.user);
    if (marked) marked.statsNotice = isConfirmed ? '' : '答题记录已保存，部分练习数据同步未确认，请稍后检查';
  }

  protected override leavingQuestion(isKept: boolean): ModalOptions | undefined {
    return this.hasWork && !this.marked
      ? { title: '返回列表', content: this.leavingText(isKept) }
      : undefined;
  }

  private leavingText(isKept: boolean): string {
    if (this.recovery === 'records') return '交卷结果未确认，请到考试记录核实。确定返回吗？';
    return isKept
      ? '本套尚未交卷，答案已保存在本机，下次进入可继续。确定返回吗？'
      : '本套尚未交卷，返回后不会保留本次答案，确定返回吗？';
  }
}

function findDraft(drafts: PhoneDraft): TrueDraft | undefined {
  const stored = drafts.read(isTrueDraft);
  return stored && readTrueDraft(stored);
}
