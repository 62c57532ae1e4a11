// Scores a supervisor's practice on the phone, and builds what is sent about it.
import { practiceRecordName, type SupervisorChatParam } from '@/features/supervisor/dayTask';
import { toTenths } from '@/questions/bank/figures';
import type { BankQuestion } from '@/questions/bank/question';
import { studiedPeriods } from '@/questions/bank/timing';
import { formatNumber } from '@/utils/dateUtils';
import { grouped } from '@/utils/lists';
import type { PracticeTask } from './practiceApi';

const isCorrect = ({ userAnswer, rightAnswer }: BankQuestion) => userAnswer === rightAnswer;

function countOf(questions: BankQuestion[]) {
  const [allQueNum, rightNum] = [questions.length, questions.filter(isCorrect).length];
  return { allQueNum, rightNum, rightRate: allQueNum > 0 ? toTenths((100 * rightNum) / allQueNum) : 0 };
}

/** The rates are percentages with one decimal. */
export const answerResultOf = (questions: BankQuestion[], seconds: number) => ({
  ...countOf(questions),
  useTime: `${formatNumber(Math.floor(seconds / 60))}分${formatNumber(seconds % 60)}秒`,
  sectionList: grouped(questions, ({ section, examPoints }) => section || examPoints || '未知考点').map(
    ([section, those]) => ({ section, ...countOf(those), rightRate: countOf(those).rightRate.toFixed(1) }),
  ),
});

/** The report on screen. Its counts are the service's, and its rates are the phone's. */
export type ShowResult = ReturnType<typeof answerResultOf> & { doqueRecordId: number | null };

/** `taskType` is the type that came with the questions. */
export const submissionOf = (
  task: PracticeTask,
  taskType: string,
  questions: BankQuestion[],
  seconds: number,
) => ({
  taskType,
  subject: task.subject,
  courseId: task.courseId || null,
  ...(!task.isFree && { taskTag: task.taskTag || null }),
  answers: questions.map((question) => {
    const { id: queId, queType, examPoints, chapter, section, userAnswer } = question;
    return { queId, queType, examPoints, chapter, section, userAnswer, isCorrect: isCorrect(question) };
  }),
  recordName: practiceRecordName(taskType),
  useTime: seconds,
  studied: studiedPeriods(questions),
  answerResult: answerResultOf(questions, seconds),
});
export type Submission = ReturnType<typeof submissionOf>;

/** What the supervisor's chat needs to comment on the practice. */
export const taskReviewOf = (result: ShowResult, seconds: number, title: string): SupervisorChatParam => ({
  mode: 'taskReview',
  accuracy: result.rightRate,
  total_questions: result.allQueNum,
  correct_questions: result.rightNum,
  wrong_questions: result.allQueNum - result.rightNum,
  task_duration: result.useTime,
  avg_time_per_question: seconds / (60 * result.allQueNum),
  subtopic: result.sectionList.map(({ section }) => section).join('、'),
  task_type: title,
});
