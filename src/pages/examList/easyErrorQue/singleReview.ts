// Shows a single question with its analysis. It takes no answers and keeps no time.
import { finite, isRecord, number, record, text } from '@/api/read';
import { CannotOpen } from '@/api/refusal';
import { letterAnswers, type AnswerForm } from '@/questions/answers/answerForms';
import { isId, reportPercent } from '@/questions/bank/figures';
import { isOptionLetter, readQuestion } from '@/questions/bank/question';
import { recordedSubject, type QuestionBank } from '@/questions/bank/subjects';
import { bookRequest, subjectIn } from '@/questions/books/bookApi';
import { ownPictures, ownQuestionPath } from '@/questions/books/ownQuestion';
import { QuestionSession, sessionTexts } from '@/questions/session/questionSession';
import { divPrecision } from '@/utils/decimalUtils';
import { jsonArg } from '@/utils/json';

/**
 * The page's parameters once `singleReviewOptions` has checked them.
 */
interface ReviewOptions {
  queId: string;
  subject: string;
  bank: QuestionBank;
  isUserInput: 0 | 1;
  /** The review shows the student's answer, and says so if there was none. */
  hasUserAnswer: boolean;
  /**
   * Empty if the list passed on something other than an option letter.
   */
  userAnswer: string;
  /** The accuracy in percent that the list has shown for the question. */
  accuracy: number | undefined;
}

/**
 * Throws `CannotOpen` for a bad id or an unknown subject, before anything is requested. Other
 * fields fall back instead: without an `examTag` of 0 the bank is "new", and an unreadable
 * accuracy becomes undefined.
 */
export function singleReviewOptions(queinfo: string | undefined): ReviewOptions {
  const given = record(jsonArg(queinfo));
  const subject = recordedSubject(given.subject)?.subject;
  if (!isId(given.queId) || !subject) throw new CannotOpen('题目信息无效，请返回列表重新进入');
  return {
    queId: text(given.queId),
    subject,
    bank: finite(given.examTag) === 0 ? 'legacy' : 'new',
    isUserInput: number(given.isUserInput) === 1 ? 1 : 0,
    hasUserAnswer: given.pagePath === 'examList' && (given.userAnswer ?? null) !== null,
    userAnswer: isOptionLetter(given.userAnswer) ? given.userAnswer : '',
    accuracy: finite(given.accuracy),
  };
}

/**
 * An own question is found by its id alone, so its bank and subject play no part in the address.
 */
function singleQuestionRequest({ queId, subject, bank, isUserInput }: ReviewOptions, userOpenid: string) {
  if (isUserInput) return { url: ownQuestionPath(queId), data: {} };
  // The subject is sent for the new bank only; for the old one the spread of `false` adds nothing.
  const data = { queId, userOpenid, ...(bank === 'new' && { subject }) };
  return { url: `${subjectIn(bank, subject).path}/getQueById`, data };
}

/** Returns the accuracy from the list or, if the list had none, the question's own accuracy, which is a fraction. */
export function singleReviewAccuracy({ accuracy }: ReviewOptions, own: unknown): string {
  // A listed accuracy of 0 is still a figure and is not replaced by `own`. For example, 66.66
  // becomes 0.6666 and is shown as 66.7%.
  const share = accuracy === undefined ? finite(own) : divPrecision(accuracy, 100);
  return share === undefined || share < 0 || share > 1 ? '—' : reportPercent(share);
}

/**
 * Joins the reply with what the list handed over. The student's answer comes from the options,
 * never from the reply, and an own question gets an empty accuracy text.
 */
function singleReviewQuestion(options: ReviewOptions, reply: unknown) {
  const { queId, bank, isUserInput, hasUserAnswer, userAnswer } = options;
  // The reply's id must equal the requested one as text, so an empty reply or another question is
  // refused here.
  if (!isRecord(reply) || text(reply.id) !== queId) throw new Error('题目已删除或暂不可用');
  return {
    ...readQuestion(reply),
    ...ownPictures(isUserInput ? reply.annex : undefined),
    id: queId,
    subject: text(reply.subject) || options.subject,
    queType: text(reply.queType) || '单选题',
    userAnswer: hasUserAnswer ? userAnswer : '',
    hasUserAnswer,
    bank,
    isUserInput,
    accuracyText: isUserInput ? '' : singleReviewAccuracy(options, reply.accuracy),
  };
}

type ReviewedQuestion = ReturnType<typeof singleReviewQuestion>;

export class SingleReview extends QuestionSession<ReviewedQuestion> {
  protected override readonly answers: AnswerForm<ReviewedQuestion> = letterAnswers;
  protected override readonly texts = {
    ...sessionTexts,
    guest: '请登录后查看题目',
    notLoaded: '题目加载失败，请重试',
    notCollected: '收藏操作失败，请重试',
  };

  /**
   * Checks the address, requests the question and checks the reply, in this order. The questions
   * are taken over only when the caller runs the returned function, so a failure on the way leaves
   * the session's questions untouched.
   */
  protected override async load(): Promise<() => unknown> {
    const { userOpenid } = this.user;
    const options = singleReviewOptions(this.query.queinfo);
    const { url, data } = singleQuestionRequest(options, userOpenid);
    const question = singleReviewQuestion(options, await bookRequest('get', url, data, userOpenid));
    return () => this.takeQuestions([question], 'single');
  }
}
