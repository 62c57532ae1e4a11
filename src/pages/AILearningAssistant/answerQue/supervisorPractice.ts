// A short practice whose questions the supervisor picks. It keeps no draft: leaving before the hand-in drops the answers.
import { isRecord } from '@/api/read';
import { CannotOpen, isFinalRefusal } from '@/api/refusal';
import { reportDayTask } from '@/features/supervisor/reportDayTask';
import type { ModalOptions } from '@/platform/dialogs';
import { letterAnswers } from '@/questions/answers/answerForms';
import { toTenths } from '@/questions/bank/figures';
import type { BankQuestion } from '@/questions/bank/question';
import { HandIn } from '@/questions/session/handIn';
import { QuestionSession, sessionTexts, type SessionPhone } from '@/questions/session/questionSession';
import type { SessionState } from '@/questions/session/sessionState';
import { jsonArg } from '@/utils/json';
import { randomId } from '@/utils/randomId';
import { fetchQuestions, readPracticeTask, readReceipt, submitAnswers } from './practiceApi';
import { submissionOf, type ShowResult, type Submission } from './practiceResult';

export const noQuestionsText = '暂无相关题目..';

interface PracticePhone extends SessionPhone {
  /** Goes back one page, which is what the phone's back key does here. */
  back: () => Promise<unknown>;
  /** Whether the chapter preview covers the questions. The clock stands still meanwhile. */
  isPreviewing: () => boolean;
}

export class SupervisorPractice extends QuestionSession<BankQuestion, Submission, ShowResult> {
  protected override readonly answers = letterAnswers;
  protected override readonly hidesWorkFromOthers = true;
  protected override readonly texts = {
    ...sessionTexts,
    notLoaded: '题目加载失败，请重试',
    allRight: '恭喜你，全部回答正确！',
  };

  private task = readPracticeTask({});
  /** The task type that came with the questions. */
  private taskType = '';
  private readonly handIn = new HandIn<Submission, ShowResult>(this, {
    submit: (submission) => submitAnswers(this.task, submission, this.state.session, this.user.userOpenid),
    accept: (reply, { answerResult }) => {
      const { total, correctCount, doqueRecordId } = readReceipt(reply);
      return {
        ...answerResult,
        allQueNum: total,
        rightNum: correctCount,
        doqueRecordId: doqueRecordId || null,
      };
    },
    confirmed: (submission) => {
      this.toast('提交成功');
      return this.task.isFree ? undefined : this.updateQueTaskInfo(submission);
    },
    recovery: (failure) => (isFinalRefusal(failure) ? 'answer' : 'again'),
    unconfirmedText: '提交结果未确认，请重试',
  });

  constructor(
    state: SessionState<BankQuestion, Submission, ShowResult>,
    protected override readonly phone: PracticePhone,
  ) {
    super(state, phone);
  }

  protected override async load(): Promise<() => unknown> {
    const req = jsonArg(this.query.req);
    if (!isRecord(req)) throw new CannotOpen('练习参数无效，请返回重新选择');
    this.task = readPracticeTask(req);
    const { taskType, questions } = await fetchQuestions(this.task, this.user.userOpenid);
    if (questions.length === 0) throw new Error(noQuestionsText);
    return () => {
      this.taskType = taskType;
      this.begin(questions, randomId());
    };
  }

  protected override isOpen(): boolean {
    return super.isOpen() && !this.phone.isPreviewing();
  }

  /** After the last question the page stays, because that question has its own button for the hand-in. */
  protected override nextQue(): void {
    this.moveTo(this.queIndex + 1);
  }

  /** The index of the next (1) or the previous (-1) question. A review of the wrong answers skips the right ones. */
  neighbour(by: 1 | -1): number | undefined {
    const indexes = this.swiperQuestions.map(({ index }) => index);
    return indexes[indexes.indexOf(this.queIndex) + by];
  }

  /** Handles the buttons "上一题" and "下一题". */
  turn(by: 1 | -1): void {
    const target = this.neighbour(by);
    if (target !== undefined) this.moveTo(target);
    else if (this.state.questionList[this.queIndex + by]) this.toast('没有更多错题了');
  }

  /** Tells the student why a swipe has led nowhere. */
  swipeBeyond(by: 1 | -1): void {
    if (this.state.questionList[this.queIndex + by]) this.turn(by);
    else this.toast(by === 1 ? '当前为最后一题' : '当前为第一题');
  }

  /** After the hand-in, the answer card's button leads to the report. */
  override togglePanel(panel: 'card' | 'scratch'): void {
    const { stage } = this.state;
    if (panel !== 'card' || stage.phase !== 'marked') return super.togglePanel(panel);
    this.state.panel = null;
    stage.showReport = true;
  }

  override async finishAnswer(): Promise<void> {
    const { questionList } = this.state;
    if (questionList.length === 0 || !this.handIn.maySend()) return;
    if (!questionList.every((one) => this.answers.isGiven(one)))
      return this.toast('请先完成所有题目后再交卷');
    this.rest();
    await this.handIn.send(
      this.pendingSubmission ?? submissionOf(this.task, this.taskType, questionList, this.timeData),
    );
  }

  /** A failure loses nothing, because the hand-in has finished the task on the service already. */
  private async updateQueTaskInfo({ useTime, answerResult }: Submission): Promise<void> {
    try {
      await reportDayTask(this.task, {
        subject: this.task.subject,
        useTime: toTenths(useTime / 60),
        queNum: answerResult.allQueNum,
        rightRate: answerResult.rightRate,
        doqueRecordId: this.marked?.doqueRecordId ?? null,
      });
    } catch {
      console.info('The practice could not be reported to its day task.');
    }
  }

  override handleBack(): void {
    if (this.submitting || this.state.panel) super.handleBack();
    else void this.goBack();
  }

  override handleBackKey(): void {
    if (this.submitting || this.state.panel) super.handleBack();
    else void this.phone.back();
  }

  protected override leavingQuestion(): ModalOptions | undefined {
    if (this.state.questionList.length === 0) return undefined;
    const content = this.showReport ? '确定返回吗？' : '确定返回吗？未提交的题目做题记录不会被保存哦~';
    return { title: '温馨提示', content };
  }
}
