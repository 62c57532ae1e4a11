// A stored practice, looked at again question by question. Nothing is timed, answered or kept here.
import { CannotOpen } from '@/api/refusal';
import { recordedAnswers } from '@/questions/answers/answerForms';
import {
  fetchHistoryQuestion,
  fetchPracticeHistory,
  normalizePracticeHistory,
  type HistoryQuestion,
  type PracticeHistory,
} from '@/questions/bank/practiceHistory';
import { QuestionBodies } from '@/questions/session/questionBodies';
import { QuestionSession, sessionTexts } from '@/questions/session/questionSession';
import { jsonArg } from '@/utils/json';

export class HistoryReview extends QuestionSession<HistoryQuestion> {
  protected override readonly answers = recordedAnswers;
  protected override readonly texts = { ...sessionTexts, notLoaded: '练习记录加载失败，请重试' };
  protected override readonly bodies: QuestionBodies<HistoryQuestion> = new QuestionBodies(this, (entries) =>
    Promise.all(entries.map((entry) => fetchHistoryQuestion(entry, this.user.userOpenid))),
  );
  private historySeconds = 0;

  /** As the record has it, which may differ from the sum of its answers. */
  override get timeData(): number {
    return this.historySeconds;
  }

  protected override async load(): Promise<() => unknown> {
    const history = await this.readHistory();
    return () => this.showHistory(history);
  }

  /** From the service, or out of the page's arguments. */
  private async readHistory(): Promise<PracticeHistory> {
    const { recordId, subject, userAns } = this.query;
    const { userOpenid } = this.user;
    if (recordId) return fetchPracticeHistory(recordId, userOpenid);
    const answers = jsonArg(userAns);
    if (answers === undefined) throw new CannotOpen('练习记录参数无效，请返回报告重新进入');
    return normalizePracticeHistory({ subject, userAns: answers }, userOpenid);
  }

  private showHistory({ questions, seconds }: PracticeHistory): void {
    const { type, queIndex } = this.query;
    const firstWrong = type === 'error' ? questions.findIndex((one) => !this.answers.isRight(one)) : -1;
    const asked = questions[Number(queIndex)] ? Number(queIndex) : 0;
    this.historySeconds = seconds;
    if (firstWrong < 0) this.takeQuestions(questions, 'history', asked);
    else this.takeQuestions(questions, 'history', firstWrong, 'error');
  }
}
