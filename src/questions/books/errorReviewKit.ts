// The rules for reviewing the error book: the page's argument, the questions of a batch, its report, and the
// correction of an entry.
import { finite, isRecord, number, record, text, type Json } from '@/api/read';
import { durationText } from '@/utils/durations';
import { jsonArg } from '@/utils/json';
import { isId } from '../bank/figures';
import type { BankQuestion } from '../bank/question';
import type { PracticeReportData } from '../bank/report';
import { allBankSubjects, recordedSubject, type QuestionBank } from '../bank/subjects';
import { workedMs } from '../bank/timing';
import { entryMarks, isAnsweredRight } from './bookApi';
import { mergeBookQuestion, sentSubject, unloadedQuestion, type BookQuestion } from './bookQuestionKit';

export const invalidParameters = '刷题参数无效，请返回列表重新进入';

/** The number of a batch and the number of all batches. */
export interface Paging {
  current: number;
  pages: number;
}

export const readPaging = ({ current, pages }: Json): Paging => ({
  current: Math.max(1, number(current)),
  pages: Math.max(1, number(pages)),
});

interface ErrorReviewInfo extends Json, Paging {
  /** In mode 0, the batch is practised and handed in. In mode 1, it is recited, and each tap is final. */
  mode: 0 | 1;
  subject: string;
  courseType: string;
}

export const errorReviewBank = ({ courseType }: { courseType: string }): QuestionBank =>
  courseType === '396经济类联考' ? 'legacy' : 'new';

/** Reads and checks the page's argument. Unknown fields are kept. */
export function errorReviewInfo(queinfo: string | undefined): ErrorReviewInfo {
  const given = record(jsonArg(queinfo));
  const [mode, subject, courseType] = [finite(given.mode), text(given.subject), text(given.courseType)];
  const isKnown = recordedSubject(subject) && allBankSubjects.some((one) => one.courseType === courseType);
  if (!isKnown || (mode !== 0 && mode !== 1)) throw new Error(invalidParameters);
  return { ...given, ...readPaging(given), mode, subject: sentSubject(subject), courseType };
}

/**
 * Returns the key of an entry. It includes the kind of question, because own questions and the bank's questions are
 * numbered separately.
 */
export function errorEntryKey(entry: unknown, course: { courseType: string }): string {
  const { queId, isUserInput } = record(entry);
  return `${errorReviewBank(course)}:${number(isUserInput) === 1 ? 1 : 0}:${text(queId)}`;
}

export function errorReviewQuestions(
  items: unknown,
  { subject, courseType }: Pick<ErrorReviewInfo, 'subject' | 'courseType'>,
): BookQuestion[] {
  const given = items ?? [];
  if (!Array.isArray(given)) throw new Error('错题列表格式无效，请返回列表重新进入');
  const byKey = new Map<string, BookQuestion>();
  for (const item of given) {
    if (!isRecord(item) || !isId(item.queId) || !isId(item.errorId)) {
      throw new Error('错题信息不完整，请返回列表刷新');
    }
    const isUserInput = number(item.isUserInput) === 1 ? 1 : 0;
    const key = errorEntryKey(item, { courseType });
    if (byKey.has(key)) continue;
    byKey.set(key, {
      ...unloadedQuestion(text(item.queId), subject, key),
      courseType,
      isUserInput,
      errorId: text(item.errorId),
      errorNum: Math.max(0, number(item.errorNum)),
    });
  }
  return [...byKey.values()];
}

export const mergeErrorReviewQuestion = (entry: BookQuestion, body: unknown): BookQuestion => ({
  ...mergeBookQuestion(entry, body, '题目答案暂未完善，请返回列表检查'),
  courseType: entry.courseType,
});

/** The weak points are exam points in logic, and sections in all other subjects. */
const weakPointOf = ({ subject, examPoints, section }: BankQuestion): string =>
  (subject === '逻辑' ? examPoints : section) || '未分类';

function tally(questions: BankQuestion[]) {
  const rightNum = questions.filter(isAnsweredRight).length;
  return { allQueNum: questions.length, rightNum, rightRate: rightNum / (questions.length || 1) };
}

export function errorReviewReport(
  questions: BankQuestion[],
  seconds = Math.floor(workedMs(questions) / 1000),
): PracticeReportData {
  return {
    ...tally(questions),
    useTime: durationText(seconds),
    sectionList: [...new Set(questions.map(weakPointOf))].map((section) => {
      const row = tally(questions.filter((question) => weakPointOf(question) === section));
      return { section, ...row, rightRate: (100 * row.rightRate).toFixed(1) };
    }),
  };
}

/**
 * Builds the corrected entry. Only a wrong answer increases the number of errors. The time on a question of the bank is
 * reported with the bank's statistics, and that on an own question here.
 */
export function errorCorrection(question: BookQuestion, userOpenid: string) {
  const { id, errorId, errorNum, isUserInput, studied } = question;
  const isRight = isAnsweredRight(question);
  return {
    id: errorId,
    userOpenid,
    ...entryMarks(question),
    isUserInput,
    errorNum: errorNum + Number(!isRight),
    isCorrect: Number(isRight),
    ...(isUserInput ? { inputQueId: id, studied } : { queId: id }),
  };
}
