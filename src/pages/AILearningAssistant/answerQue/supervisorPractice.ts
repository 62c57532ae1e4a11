// A short practice whose questions the supervisor picks. The answers lie in a draft on the phone until they are handed in,
// or until the student leaves and agrees to lose them.
import { isRecord, list, number, record, text, type Json } from '@/api/read';
import { CannotOpen, isFinalRefusal } from '@/api/refusal';
import { reportDayTask } from '@/features/supervisor/reportDayTask';
import { letterAnswers } from '@/questions/answers/answerForms';
import { toTenths } from '@/questions/bank/figures';
import { hasAnswerContent, readQuestion, type BankQuestion } from '@/questions/bank/question';
import { HandIn } from '@/questions/session/handIn';
import { PhoneDraft } from '@/questions/session/phoneDraft';
import {
  QuestionSession,
  sessionTexts,
  type LeavingQuestion,
  type SessionPhone,
} from '@/questions/session/questionSession';
import type { SessionState } from '@/questions/session/sessionState';
import { jsonArg } from '@/utils/json';
import { ownedKey } from '@/utils/ownedKey';
import { randomId } from '@/utils/randomId';
import { fetchQuestions, readPracticeTask, readReceipt, submitAnswers } from './practiceApi';
import { answerResultOf, submissionOf, type ShowResult, type Submission } from './practiceResult';

export const noQuestionsText = '暂无相关题目..';
const unconfirmedText = '提交结果未确认，请重试';

interface PracticePhone extends SessionPhone {
  /** Goes back one page, which is what the phone's back key does here. */
  back: () => Promise<unknown>;
  /** Whether the chapter preview covers the questions. The clock stands still meanwhile. */
  isPreviewing: () => boolean;
}

/** Stored drafts outlive versions of the app: their form changes only together with this number. */
const draftVersion = 1;

const isDraft = (stored: unknown): stored is Json => {
  const { version, questions } = record(stored);
  return version === draftVersion && hasAnswerContent(questions);
};

/** A hand-in is sent again as it was stored, so nothing of it is read anew. */
const isSubmission = (value: unknown): value is Submission => list(record(value).answers).length > 0;

export class SupervisorPractice extends QuestionSession<BankQuestion, Submission, ShowResult> {
  declare drafts: PhoneDraft | undefined;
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
    accept: (reply, { useTime }) => {
      const { total, correctCount, doqueRecordId, answers } = readReceipt(reply);
      const { questionList } = this.state;
      for (const { queId, userAnswer } of answers) {
        const question = questionList.find(({ id }) => String(id) === queId);
        if (question) question.userAnswer = userAnswer;
      }
      return {
        ...answerResultOf(questionList, useTime),
        allQueNum: total,
        rightNum: correctCount,
        doqueRecordId: doqueRecordId || null,
      };
    },
    confirmed: (submission) => {
      this.drafts?.remove();
      this.toast('提交成功');
      return this.task.isFree ? undefined : this.updateQueTaskInfo(submission);
    },
    recovery: (failure) => (isFinalRefusal(failure) ? 'answer' : 'again'),
    unconfirmedText,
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
    const drafts = (this.drafts ??= this.openDrafts());
    const draft = await drafts.resume(
      () => drafts.read(isDraft),
      ({ pendingSubmission }) => isSubmission(pendingSubmission),
    );
    if (draft) return () => this.restoreDraft(draft);
    const { taskType, questions } = await fetchQuestions(this.task, this.user.userOpenid);
    if (questions.length === 0) throw new Error(noQuestionsText);
    return () => {
      this.taskType = taskType;
      this.begin(questions, randomId());
      void this.saveDraft();
    };
  }

  private openDrafts(): PhoneDraft {
    const { taskType, id, sort, subject, selectedExamPoints } = this.task;
    const place = [taskType, id, sort, subject, ...selectedExamPoints];
    const key = ownedKey('practice:supervisor', this.user.userOpenid, place);
    const draft = () => ({
      version: draftVersion,
      sessionId: this.state.session,
      taskType: this.taskType,
      index: this.queIndex,
      questions: this.state.questionList,
      pendingSubmission: this.pendingSubmission,
    });
    return new PhoneDraft(this, key, draft, '本机进度保存失败，请勿关闭页面');
  }

  private restoreDraft({ sessionId, taskType, index, questions, pendingSubmission }: Json): void {
    this.taskType = text(taskType);
    this.begin(list(questions).map(readQuestion), text(sessionId), number(index));
    if (isSubmission(pendingSubmission)) this.handIn.hold(pendingSubmission, unconfirmedText);
    void this.saveDraft();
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
    else this.toast('没有更多错题了');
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
    if (this.state.panel) super.handleBack();
    else void this.goBack();
  }

  override handleBackKey(): void {
    if (this.state.panel) super.handleBack();
    else void this.phone.back();
  }

  protected override leavingQuestion(isKept: boolean): LeavingQuestion | undefined {
    const title = '温馨提示';
    if (this.state.questionList.length === 0) return undefined;
    if (this.showReport) return { title, content: '确定返回吗？' };
    if (this.pendingSubmission && isKept)
      return { title, content: '提交结果未确认，已保留答案，下次进入可重试。确定返回吗？' };
    return {
      title,
      content: '确定返回吗？未提交的题目做题记录不会被保存哦~',
      givesUp: !this.pendingSubmission,
    };
  }
}
