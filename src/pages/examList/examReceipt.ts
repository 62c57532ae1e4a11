// Reads the service's response to a hand-in: the stored record, the result, and the solution of every question.
import { finite, flag, isRecord, list, number, record, shape, text, withRest } from '@/api/read';
import type { ExamQuestion } from '@/questions/papers/examPaper';
import { pointsText, writtenScoreText } from '@/questions/papers/paperResult';
import { isSubjective } from '@/questions/bank/question';

const readAnswer = shape({
  key: text,
  /** The score is undefined until somebody has marked the question. */
  score: finite,
  userAnswer: text,
  rightAnswer: text,
  analysis: text,
});

const readRecord = withRest(
  shape({
    id: (id) => (typeof id === 'number' ? id : text(id)),
    paperScore: finite,
    isCorrect: number,
    overallIsUp: flag,
  }),
);

const readReport = withRest(
  shape({
    elapsedSeconds: finite,
    useTime: text,
    answeredNum: number,
    rightNum: number,
    /** The share of right answers, from 0 to 1. */
    rightRate: number,
    subjectiveNum: number,
  }),
);

export interface ExamReceipt {
  record: ReturnType<typeof readRecord>;
  report: ReturnType<typeof readReport>;
  answers: ReturnType<typeof readAnswer>[];
}

const incomplete = '交卷结果不完整，请重试确认';
const mismatched = '交卷题目不匹配，请重试确认';

/** Throws if the response does not confirm every answer. */
export function readReceipt(reply: unknown, questions: ExamQuestion[]): ExamReceipt {
  const { record: stored, report, answers } = record(normalizeExamReceipt(reply, questions));
  const { id } = record(stored);
  if (!id || !isRecord(report) || list(answers).length !== questions.length) throw new Error(incomplete);
  const read = list(answers).map(readAnswer);
  const keys = new Set(read.map(({ key }) => key));
  if (!questions.every(({ key }) => keys.has(key))) throw new Error(mismatched);
  return { record: readRecord(stored), report: readReport(report), answers: read };
}

/** Expands the short response format, which has only keys and scores. The other fields are taken from the questions. */
function normalizeExamReceipt(reply: unknown, questions: ExamQuestion[]): unknown {
  if (!isRecord(reply) || reply.format !== 'compact-v1') return reply;
  const { results } = reply;
  if (!Array.isArray(results) || results.length !== questions.length) throw new Error(incomplete);
  const open = new Map(questions.map((question) => [question.key, question]));
  const answers = results.map((entry: unknown) => {
    const [key, score, ...others] = list(entry);
    const question = typeof key === 'string' ? open.get(key) : undefined;
    const isScore = typeof score === 'number' && Number.isInteger(score) && score >= 0;
    if (!question || !isScore || others.length > 0) throw new Error(mismatched);
    open.delete(question.key);
    const { userAnswer, rightAnswer, analysis } = question;
    return { key: question.key, score, userAnswer, rightAnswer, analysis };
  });
  return { ...reply, answers };
}

/** Copies the solutions from the response into the questions. A solution that came with the paper is kept. */
export function applyReceipt(questions: ExamQuestion[], { answers }: ExamReceipt): void {
  const byKey = new Map(answers.map((answer) => [answer.key, answer]));
  for (const question of questions) {
    const answer = byKey.get(question.key);
    if (!answer) continue;
    for (const solution of question.withheld) question[solution] = answer[solution];
    if (!isSubjective(question)) question.userAnswer = answer.userAnswer;
  }
}

/** Returns the question's score, such as "85分", or the state of its marking. */
export function scoreText(question: ExamQuestion | undefined, receipt: ExamReceipt | undefined): string {
  if (!question || !receipt) return '—';
  const score = receipt.answers.find(({ key }) => key === question.key)?.score;
  return isSubjective(question) ? writtenScoreText(score, receipt.record.isCorrect) : pointsText(score);
}
