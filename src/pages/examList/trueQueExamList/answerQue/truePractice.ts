// A past paper that is being answered. It comes ten questions at a time, is scored on this phone, and has no draft. A
// hand-in of which nothing is heard is never sent again: the student looks it up in the records.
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
import { QuestionBodies } from '@/questions/session/questionBodies';
import { CannotOpen, QuestionSession, sessionTexts } from '@/questions/session/questionSession';
import {
  recordTrueQuestion,
  storedNothing,
  syncTrueQuestionStats,
  trueQuestionPage,
  uncertainText,
} from './trueQuestionApi';
import { awaitsUpload, isGap, trueQuestionSubmission, type TrueSubmission } from './trueSubmission';

interface Scored {
  report: PracticeReportData;
  /** How the writes stand that follow the record; empty once all are confirmed. */
  statsNotice: string;
}

const gapText = '请先完成所有题目后再交卷';
const uploadText = '请等待图片上传完成，或重试/删除上传失败的图片';

export class TruePractice extends QuestionSession<TrueQuestionItem, TrueSubmission, Scored> {
  protected override readonly answers = photographedAnswers;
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
    changed: () => this.photosChanged(),
  });
  private readonly handIn: HandIn<TrueSubmission, Scored> = new HandIn(this, {
    submit: (submission) => recordTrueQuestion(submission, this.user.userOpenid),
    accept: (_, { report }): Scored => ({ report, statsNotice: '练习数据同步中…' }),
    confirmed: (submission) => this.syncStats(submission),
    wayOn: (failure) => (storedNothing(failure) ? 'answer' : 'records'),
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
    const reply = await trueQuestionPage(options, 1, this.user.userOpenid);
    const questions = mergeTrueQuestionPage([], reply, 1, options.subject);
    return () => this.begin(questions, options.timuType);
  }

  private async fetchPage(slots: TrueQuestionItem[]): Promise<TrueQuestionItem[]> {
    const { options, state } = this;
    const start = state.questionList.findIndex((slot) => slot === slots[0]);
    const page = start / TRUE_PAGE_SIZE + 1;
    const reply = await trueQuestionPage(options, page, this.user.userOpenid);
    return mergeTrueQuestionPage(state.questionList, reply, page, options.subject).slice(start);
  }

  /** Without a draft there is nothing to keep for its owner, and another student must not see the paper. */
  override activate(): void {
    super.activate();
    if (!this.user.userOpenid || this.isOwner()) return;
    this.begin([], '');
    Object.assign(this.state, { loading: false, loadError: this.texts.accountChanged, loadWay: 'none' });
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
    if (questionList.some(awaitsUpload)) return this.holdBack(uploadText);
    await this.alone(async () => {
      const isSure = await this.ask({
        title: '交卷',
        content: '确定提交本套真题吗？',
        confirmText: '确认交卷',
      });
      if (!isSure || !this.isAwaited()) return;
      const cid = storage.get('clientid') ?? '';
      await this.handIn.send(trueQuestionSubmission(this.options, questionList, this.user, cid));
    }, '交卷失败，请检查答案');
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
    const isConfirmed = await syncTrueQuestionStats(submission, this.user);
    const { marked } = this;
    if (marked) marked.statsNotice = isConfirmed ? '' : '答题记录已保存，部分练习数据同步未确认，请稍后检查';
  }

  protected override leavingQuestion(): ModalOptions | undefined {
    if (this.marked || !this.hasWork) return undefined;
    const content =
      this.wayOn === 'records'
        ? '交卷结果未确认，请到考试记录核实。确定返回吗？'
        : '本套尚未交卷，返回后不会保留本次答案，确定返回吗？';
    return { title: '返回列表', content };
  }
}
