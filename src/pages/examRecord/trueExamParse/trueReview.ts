// The session that reviews a stored past paper question by question. It takes no answers and keeps no time.
import { list } from '@/api/read';
import { recordedAnswers, type AnswerForm } from '@/questions/answers/answerForms';
import { isSubjective } from '@/questions/bank/question';
import { bookRequest } from '@/questions/books/bookApi';
import { pointsText, writtenScoreText } from '@/questions/papers/paperResult';
import { trueBanks } from '@/questions/papers/trueSubjects';
import { QuestionBodies } from '@/questions/session/questionBodies';
import { QuestionSession, sessionTexts } from '@/questions/session/questionSession';
import { fetchRecord } from '../recordsApi';
import {
  historyHasIds,
  mergeTrueHistoryQuestion,
  trueHistoryOptions,
  trueHistoryRecord,
  trueHistoryRows,
  type StoredPaper,
  type TrueHistoryRow,
} from './trueHistory';

async function fetchQuestionList({ timuType, subject }: StoredPaper, queNo: number, userOpenid: string) {
  const asked = { timuType, subject, queNo, userOpenid };
  return list(await bookRequest('get', '/api/exam/link/getExamTrueQueListRandom', asked, userOpenid));
}

/** Fetches the question from its bank. The paper's name is added, because the bank does not know it. */
async function fetchQuestion(
  row: TrueHistoryRow,
  paperName: string,
  userOpenid: string,
): Promise<TrueHistoryRow> {
  const { id, subject } = row;
  const { path } = trueBanks[subject === '数学' ? subject : '逻辑'];
  const body = isSubjective(row)
    ? bookRequest('get', `/api/exam/queWriteLogic/getById/${encodeURIComponent(id)}`, {}, userOpenid)
    : bookRequest('get', `${path}/getQueById`, { queId: id, subject, userOpenid }, userOpenid);
  return { ...mergeTrueHistoryQuestion(row, await body), timuType: paperName };
}

export class TrueReview extends QuestionSession<TrueHistoryRow> {
  protected override readonly answers: AnswerForm<TrueHistoryRow> = recordedAnswers;
  protected override readonly texts = {
    ...sessionTexts,
    guest: '请登录后查看真题解析',
    notLoaded: '真题解析加载失败，请重试',
  };
  protected override readonly bodies: QuestionBodies<TrueHistoryRow> = new QuestionBodies(this, (rows) =>
    Promise.all(rows.map((row) => fetchQuestion(row, this.paperName, this.user.userOpenid))),
  );
  /**
   * The marking state of the record. It is not reactive, but it changes only together with the questions, which are.
   */
  private isCorrect = 1;
  private paperName = '';

  get hasTime(): boolean {
    return this.state.questionList.some(({ historyHasTime }) => historyHasTime);
  }

  /**
   * Written answers are stored with 0 points until a teacher has marked them, so their points are hidden until then.
   */
  scoreOf({ recordAnswerHtml, recordScore }: TrueHistoryRow): string {
    return recordAnswerHtml && !recordScore
      ? writtenScoreText(recordScore, this.isCorrect)
      : pointsText(recordScore);
  }

  protected override keyOf({ key }: TrueHistoryRow): string {
    return key;
  }

  protected override async load(): Promise<() => unknown> {
    const { userOpenid } = this.user;
    const asked = trueHistoryOptions(this.query.param);
    const paper =
      'recordId' in asked ? trueHistoryRecord(await fetchRecord(asked.recordId), asked, userOpenid) : asked;
    const listed = historyHasIds(paper.answers)
      ? undefined
      : await fetchQuestionList(paper, asked.queNo, userOpenid);
    const rows = trueHistoryRows(paper.answers, paper.subject, listed);
    if (!rows[asked.queNo]) throw new Error('该题号不在本次真题记录中，请返回报告');
    return () => {
      this.isCorrect = paper.isCorrect;
      this.paperName = paper.timuType;
      this.takeQuestions(rows, paper.timuType, asked.queNo);
    };
  }
}
