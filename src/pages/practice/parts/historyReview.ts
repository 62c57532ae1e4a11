// The session that reviews a stored practice question by question. It takes no answers and keeps no time.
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

  /** The time comes from the record, because it may differ from the sum of the answers' times. */
  override get timeData(): number {
    return this.historySeconds;
  }

  protected override async load(): Promise<() => unknown> {
    const history = await this.readHistory();
    return () => this.showHistory(history);
  }

  /** Loads the practice from the service or, without a record id, from the page's arguments. */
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
