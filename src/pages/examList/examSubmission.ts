// Builds the request body of a mock exam's hand-in. It is built once, and every retry sends the same body.
import { isRecord } from '@/api/read';
import { isUploaded } from '@/questions/answers/answerForms';
import { invalidQuestions, type ExamPaper, type ExamQuestion } from '@/questions/papers/examPaper';
import { wholeSeconds } from '@/questions/bank/practiceKit';
import { isSubjective } from '@/questions/bank/question';
import { studiedPeriods, type Period } from '@/questions/bank/timing';

interface HandedIn {
  sessionId: string;
  paperId: ExamPaper['id'];
  version: unknown;
  /** The time from the start of the exam to its end, including time spent elsewhere. */
  elapsedSeconds: number;
  /** Whether the exam was handed in after its deadline. */
  expired: boolean;
  studied: Record<string, Period[]>;
  /** The push client id of this phone. */
  cid?: string;
}

interface ExamAnswer {
  key: string;
  queId: number | string;
  userAnswer: string;
  answerTime: number;
  images: string[];
}

type CompactAnswer = [key: string, userAnswer: string, answerTime: number, images?: string[]];

export type ExamSubmission = HandedIn &
  ({ answers: ExamAnswer[] } | { format: 'compact-v1'; items: CompactAnswer[] });

/** A stored hand-in is sent unchanged, so its fields are not read one by one. */
export const isExamSubmission = (value: unknown): value is ExamSubmission =>
  isRecord(value) && typeof value.sessionId === 'string';

export const completedQuestion = (question: ExamQuestion): boolean =>
  isSubjective(question) ? question.attachments.some(isUploaded) : question.userAnswer !== '';

export function examSnapshot(
  sessionId: string,
  paper: ExamPaper,
  questions: ExamQuestion[],
  elapsedSeconds: number,
  expired: boolean,
): ExamSubmission {
  const seconds = wholeSeconds(questions.map(({ elapsedMs }) => elapsedMs));
  const answers = questions.map((question, index) => {
    const { key, id, userAnswer, attachments } = question;
    const isPhotographed = isSubjective(question);
    return {
      key,
      queId: id,
      userAnswer: isPhotographed ? '' : userAnswer,
      answerTime: seconds[index] ?? 0,
      images: isPhotographed ? attachments.filter(isUploaded).map(({ url }) => url) : [],
    };
  });
  const about = { sessionId, paperId: paper.id, version: paper.version, elapsedSeconds, expired };
  const handedIn = { ...about, studied: studiedPeriods(questions) };
  if (paper.submitFormat !== 'compact-v1') return { ...handedIn, answers };
  return { ...handedIn, format: 'compact-v1', items: answers.map(compactAnswer) };
}

const compactAnswer = ({ key, userAnswer, answerTime, images }: ExamAnswer): CompactAnswer =>
  images.length > 0
    ? [compactKey(key), userAnswer, answerTime, images]
    : [compactKey(key), userAnswer, answerTime];

const tableCodes = new Map([
  ['exam_que_select_math', 'm'],
  ['exam_que_select_logic', 'l'],
  ['exam_que_write_logic', 'w'],
]);

/** Shortens "exam_que_select_math:123" to "m:123". Only the tables of the new bank have such a code. */
function compactKey(key: string): string {
  const [, table = '', id = ''] = /^([^:]*):([1-9]\d*)$/.exec(key) ?? [];
  const code = tableCodes.get(table);
  if (!code) throw new Error(invalidQuestions);
  return `${code}:${id}`;
}

/** Throws at the start of the exam if its questions have keys that could not be handed in at the end. */
export function checkKeys(paper: ExamPaper, questions: ExamQuestion[]): void {
  if (paper.submitFormat === 'compact-v1') questions.forEach(({ key }) => compactKey(key));
}
