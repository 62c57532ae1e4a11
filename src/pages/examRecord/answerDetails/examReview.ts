// The session that reviews a stored mock exam question by question. It takes no answers and keeps no time.
import { finite, list, number, record, text, type Json } from '@/api/read';
import { CannotOpen } from '@/api/refusal';
import { recordedAnswers, type AnswerForm } from '@/questions/answers/answerForms';
import { isId } from '@/questions/bank/figures';
import { formatExamDuration } from '@/questions/papers/examPaper';
import { examRequest } from '@/questions/papers/examRequest';
import { nestedRecord, pointsText, writtenScoreText } from '@/questions/papers/paperResult';
import { QuestionSession, sessionTexts } from '@/questions/session/questionSession';
import { jsonArg, nested } from '@/utils/json';
import { fetchRecord, fetchRecordDetail } from '../recordsApi';
import { keyedAnswers, mergeExamHistory, type ReviewQuestion } from './examHistory';

/**
 * A written question gets the neutral cell even if a score is stored, because it has no verdict of
 * right or wrong.
 */
const reviewedAnswers: AnswerForm<ReviewQuestion> = {
  ...recordedAnswers,
  cells: (question) => (question.subjective ? ['subjective'] : recordedAnswers.cells(question, true)),
};

async function fetchExamReviewQuestions(paperId: string, userOpenid: string): Promise<Json[]> {
  const asked = { paperId, userOpenid };
  const questions = await examRequest('get', '/api/exam/link/getExamQueListById', asked, userOpenid);
  // A reply that is no list must fail here. Read as an empty paper, it would make keyed answers
  // look as if their questions had been removed.
  if (!Array.isArray(questions)) throw new Error('试卷题目加载失败，请重试');
  return questions.map(record);
}

/**
 * The order of mathematics, logic and writing matters, because mergeExamHistory matches rows
 * without ids by their place in the paper.
 */
async function fetchReportRows(recordId: string): Promise<unknown[]> {
  const { mathList, logicList, writeList } = record(await fetchRecordDetail(recordId));
  return [mathList, logicList, writeList].flatMap(list);
}

export class ExamReview extends QuestionSession<ReviewQuestion> {
  protected override readonly answers = reviewedAnswers;
  protected override readonly texts = {
    ...sessionTexts,
    guest: '请登录后再进入考试',
    accountChanged: '登录账号已变化，请重新进入考试',
    notLoaded: '试卷解析加载失败，请重试',
    uncollected: '已取消收藏',
    notCollected: '收藏失败，请重试',
  };
  /** The stored record. It is not reactive, but it changes only together with the questions, which are. */
  private stored: Json = {};

  /**
   * Undefined until a record is loaded, and also when the record's tag is not a number.
   */
  get examTag(): number | undefined {
    return finite(this.stored.examTag);
  }

  /** Whether a teacher has marked the written answers. */
  get isMarked(): boolean {
    return number(this.stored.isCorrect) === 1;
  }

  /**
   * A numeric elapsedSeconds comes first, even 0. Without it, the stored useTime is shown as it
   * stands, and timeData is formatted as the last resort.
   */
  get timerText(): string {
    const { elapsedSeconds, useTime } = nestedRecord(this.stored.answerResult);
    const seconds = finite(elapsedSeconds);
    return (seconds === undefined && text(useTime)) || formatExamDuration(seconds ?? this.timeData);
  }

  /**
   * The marking state matters for written questions alone. It is read from the record, since a
   * question carries just its own score.
   */
  scoreOf({ subjective, recordScore }: ReviewQuestion): string {
    return subjective
      ? writtenScoreText(recordScore, number(this.stored.isCorrect))
      : pointsText(recordScore);
  }

  /** Exam points, comments and feedback exist only for questions of the new bank. */
  supportsDiscussion({ isRemoved }: ReviewQuestion): boolean {
    return this.examTag === 1 && !isRemoved;
  }

  protected override keyOf({ key }: ReviewQuestion): string {
    return key;
  }

  /**
   * Reads and checks everything before anything changes. The session is altered only by the
   * returned function, so a failed request or a refused record leaves the former questions and
   * record in place.
   */
  protected override async load(): Promise<() => unknown> {
    const param = record(jsonArg(this.query.param));
    const paperId = text(param.paperId);
    if (!isId(paperId)) throw new CannotOpen('考试记录参数无效，请返回重新进入');
    const { stored, rows } = await this.readRecord(param);
    const paper = await fetchExamReviewQuestions(paperId, this.user.userOpenid);
    const questions = mergeExamHistory(paper, stored, rows);
    // queNo is an index from 0. In a paper of two questions, 1 opens the second, while 2, 1.5 or
    // -1 falls back to the first.
    const first = number(param.queNo);
    return () => {
      // Must come before takeQuestions: the record is not reactive, so a view redrawn by the new
      // questions would otherwise read the old one.
      this.stored = stored;
      this.takeQuestions(
        questions,
        `exam-history:${text(param.recordId) || paperId}`,
        questions[first] ? first : 0,
      );
    };
  }

  /** If the address has no record id, the page's other arguments are used as the record. */
  private async readRecord({
    recordId,
    paperId,
    examTag,
    isCorrect,
    queList,
  }: Json): Promise<{ stored: Json; rows: unknown }> {
    if ((recordId ?? null) === null) return { stored: { examTag, isCorrect }, rows: queList };
    const id = text(recordId);
    if (!isId(id)) throw new CannotOpen('考试记录编号无效');
    const stored = record(await fetchRecord(id));
    // Compared as text, because the record may hold the paper id as the number 12 while the
    // address has "12".
    if (text(stored.userOpenid) !== this.user.userOpenid || text(stored.paperId) !== text(paperId)) {
      throw new CannotOpen('无法查看该考试记录，请返回重新选择');
    }
    // The report costs another request, so it is fetched only if neither the address nor the
    // record provides usable answers.
    const hasAnswers = list(nested(queList)).length > 0 || keyedAnswers(stored) !== undefined;
    return { stored, rows: hasAnswers ? queList : await fetchReportRows(id) };
  }
}
