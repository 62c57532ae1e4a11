// Reads the report of a certificate paper: its score, one row for each type of question, and one cell for each answer.
import { flag, isRecord, list, listOf, number, record, shape, text, type Json } from '@/api/read';
import { stateWord, type AnswerCell, type AnswerState } from '@/questions/answers/answerStates';
import { nestedRecord } from '@/questions/papers/paperResult';
import { addPrecision, divPrecision, mulPrecision } from '@/utils/decimalUtils';
import { nested } from '@/utils/json';

const writtenTypes = ['简答题', '综合题', '计算分析题'];
const shownTypes = ['单选题', '多选题', '判断题', '不定项选择题', ...writtenTypes];

const readTypeResult = shape({
  queType: text,
  rightNum: number,
  total: number,
  score: number,
  fullScore: number,
});

/** A type of written questions gets no score, because nobody has marked the answers. */
function typeRow({ queType, rightNum, total, score, fullScore }: ReturnType<typeof readTypeResult>) {
  const isWritten = writtenTypes.includes(queType);
  const percent = Math.round(divPrecision(mulPrecision(score, 100), fullScore));
  return {
    queType,
    right: `${isWritten ? '--' : rightNum}/${total}`,
    score: isWritten ? '--' : score,
    fullScore,
    rate: isWritten || fullScore === 0 ? '--' : `${percent}%`,
  };
}

function verdict({ isRight }: Json): AnswerState {
  if (flag(isRight)) return 'correct';
  return isRight === 0 || isRight === '0' || isRight === false ? 'wrong' : 'unknown';
}

const writtenState = ({ answerText, answerImage, answerImages }: Json): AnswerState =>
  text(answerText) || text(answerImage) || list(answerImages).length > 0 ? 'answered' : 'blank';

/** Each cell is numbered within its question type, and opens the question at its index in the paper. */
function cellsOf(answer: Json & { queNo: number }, place: number): AnswerCell[] {
  const cell = (state: AnswerState, label: string, child?: number) => ({
    index: answer.queNo,
    child,
    label,
    state,
    word: stateWord(state, true),
  });
  const isWritten = writtenTypes.includes(text(answer.queType));
  if (!isWritten && answer.queType !== '不定项选择题') return [cell(verdict(answer), `${place + 1}`)];
  return list(nested(answer.userAnswer))
    .map(record)
    .map((part, child) =>
      cell(isWritten ? writtenState(part) : verdict(part), `${place + 1}-${child + 1}`, child),
    );
}

/** Returns undefined if the record was deleted, can't be read, or belongs to another student. */
export function readCertificateReport(reply: unknown, owner: string) {
  const { userOpenid = owner, paperId, paperName, paperScore, selData, ...stored } = record(reply);
  const answers = nested(stored.userAns);
  const { rightNum, answerDataList, errorKnows } = nestedRecord(stored.answerResult);
  const isReadable = Array.isArray(answers) && answers.every(isRecord) && Array.isArray(answerDataList);
  if (!isReadable || text(userOpenid) !== owner) return undefined;
  const userAns = answers.map((answer, queNo): Json & { queNo: number } => ({ ...answer, queNo }));
  const types = listOf(readTypeResult)(answerDataList);
  return {
    paperId: number(paperId),
    paperName: text(paperName),
    paperScore: number(paperScore),
    totalScore: types.reduce((sum, { fullScore }) => addPrecision(sum, fullScore), 0),
    objectiveNum: list(nested(selData)).length,
    rightNum: number(rightNum),
    rows: types.map(typeRow),
    errorKnows: listOf(text)(errorKnows).filter(Boolean),
    userAns,
    parts: shownTypes
      .map((title) => ({ title, cells: userAns.filter(({ queType }) => queType === title).flatMap(cellsOf) }))
      .filter(({ cells }) => cells.length > 0),
  };
}
