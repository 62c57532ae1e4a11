// Joins the answers of a stored exam with the paper's current questions.
import { finite, flag, list, number, record, text, type Json } from '@/api/read';
import { isSubjective } from '@/questions/bank/question';
import { readExamQuestion, type ExamQuestion } from '@/questions/papers/examPaper';
import { nested } from '@/utils/json';

export interface ReviewQuestion extends ExamQuestion {
  subjective: boolean;
  /** The question is no longer part of the paper, so only its answer can be shown. */
  isRemoved: boolean;
  /** The answer to a written question, as HTML. */
  recordAnswerHtml: string;
  recordScore: number | null;
  teacherEvaluation: string;
}

const removedText = '该题已删除或不在当前试卷中，以下保留原作答记录。';

const subjectOfTable = new Map([
  ['exam_que_select_math', '数学'],
  ['exam_que_select_logic', '逻辑'],
]);
const writtenTables = ['exam_que_overall', 'exam_que_write_logic'];

const isWritten = ({ queType }: Json) => isSubjective({ queType: text(queType) });

function tableOf(item: Json, examTag: unknown): string | undefined {
  const isLegacy = finite(examTag) === 0;
  if (isWritten(item) || item.subject === '写作')
    return isLegacy ? 'exam_que_overall' : 'exam_que_write_logic';
  if (isLegacy) return 'exam_que_select';
  return [...subjectOfTable].find(([, subject]) => subject === item.subject)?.[0];
}

/**
 * Returns the key that an answer shares with its question, or an empty text if there is none. The key includes the
 * bank's table, because ids repeat between tables.
 */
export function examHistoryKey(item: Json, examTag: unknown): string {
  const id = text(item.queId) || text(item.id);
  const table = tableOf(item, examTag);
  return text(item.key) || (id && table ? `${table}:${id}` : '');
}

const entriesOf = (stored: unknown): Json[] => list(nested(stored)).map(record);

/** Returns the record's own answers if each of them names its question. */
export function keyedAnswers({ userAns, examTag }: Json): Json[] | undefined {
  const entries = entriesOf(userAns);
  return entries.length > 0 && entries.every((entry) => examHistoryKey(entry, examTag)) ? entries : undefined;
}

/**
 * Returns the verdict of the time of the exam, even if the question's right answer has changed since. Without a
 * verdict in the report, an answer that earned points was right.
 */
function countedVerdict({ isRight, score }: Json): boolean | undefined {
  if ((isRight ?? null) !== null) return flag(isRight);
  return finite(score) === undefined ? undefined : number(score) > 0;
}

function reviewQuestion(entry: Json, key: string, asked: Json | undefined): ReviewQuestion {
  const [table = ''] = key.split(':');
  const subjective = isWritten(asked ?? entry) || writtenTables.includes(table);
  const answer = text(entry.userAnswer);
  return {
    ...readExamQuestion({
      ...(asked ?? { question: removedText }),
      id: entry.queId ?? entry.id ?? asked?.id,
      key,
      subject: text(asked?.subject) || subjectOfTable.get(table) || (subjective ? '写作' : entry.subject),
      queType: text(asked?.queType) || text(entry.queType) || (subjective ? '写作题' : '选择题'),
      userAnswer: subjective ? '' : answer,
      elapsedMs: 1000 * number(entry.answerTime),
      attachments: [],
    }),
    subjective,
    isRemoved: !asked,
    recordAnswerHtml: subjective ? answer : '',
    recordScore: finite(entry.score) ?? null,
    recordCorrect: subjective ? undefined : countedVerdict(entry),
    teacherEvaluation: text(entry.tchEvaluate) || text(entry.remark),
  };
}

/**
 * Returns the questions in the order in which they were answered. `reportRows` are used if the record's own answers
 * don't name their questions.
 */
export function mergeExamHistory(paper: Json[], stored: Json, reportRows: unknown): ReviewQuestion[] {
  const keyOf = (item: Json) => examHistoryKey(item, stored.examTag);
  const rows = entriesOf(reportRows);
  const entries = keyedAnswers(stored) ?? rows;
  if (entries.length === 0) throw new Error('考试记录暂无答题数据');
  const questions = new Map(paper.map((question) => [keyOf(question), question]));
  const verdicts = new Map(rows.map((row) => [keyOf(row), row.isRight]));
  const used = new Set<string>();
  return entries.map((entry, place) => {
    const beside = entries.length === paper.length ? paper[place] : undefined;
    const key = keyOf(entry) || keyOf(beside ?? {});
    if (!key || used.has(key)) throw new Error('考试记录题目标识缺失或重复，请返回报告重新进入');
    used.add(key);
    return reviewQuestion({ isRight: verdicts.get(key), ...entry }, key, questions.get(key));
  });
}
