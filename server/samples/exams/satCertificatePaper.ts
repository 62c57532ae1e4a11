// What the sample student has answered in the certificate paper.
import { isPartRight, reexamineQuestionWrong } from '@/questions/reexamine/marking';
import {
  isObjectiveQuestion,
  partOf,
  partsOf,
  readReexamineQuestion,
  type Part,
  type ReexamineQuestion,
} from '@/questions/reexamine/question';
import { DateAddDay } from '@/utils/dateUtils';
import { durationText } from '@/utils/durations';
import { grouped, sum } from '@/utils/lists';
import { certificatePaper } from '../../catalogue/exams/certificatePaper';
import type { CertificateAnswer, PaperRecord } from '../../exam/papers/paperRecords';
import { atTime, timeText } from '../../time';

/**
 * Marks for a whole question of each type; a type that is missing here counts 0. Parts share the
 * marks equally in earned, so a 不定项选择题 of three parts with two right brings 12 * 2 / 3 = 8.
 */
const points: Record<string, number> = { 单选题: 4, 多选题: 6, 判断题: 3, 不定项选择题: 12, 计算分析题: 14 };

const inParts = (...parts: string[]) => parts.map((answerText) => ({ answerText }));
/**
 * Matched to the questions of certificatePaper by position alone, so a question added or moved
 * there needs the same change here. An inParts entry belongs to a question with subproblems, and
 * its strings follow the order of the parts.
 */
const given = [
  'C',
  'B',
  'A',
  'B',
  'ABD',
  'ACD',
  'A',
  'B',
  inParts('B', 'AC', 'D'),
  inParts('75－3＝72（万元）', ''),
];

/**
 * The score comes after the spread, so the marks from points win over a score that the read
 * question may carry.
 */
const questions = certificatePaper.questions.map((question, index) => ({
  ...readReexamineQuestion({ ...question, userAnswer: given[index] }),
  score: points[question.queType] ?? 0,
}));

/**
 * A written question is never right here, though that does not make it wrong. Whoever collects
 * mistakes must therefore filter for objective questions first, as errorKnows does.
 */
const isRight = (question: ReexamineQuestion) =>
  isObjectiveQuestion(question) && !reexamineQuestionWrong(question);

/** Nobody has marked what was written. */
const earned = (question: ReexamineQuestion & { score: number }) =>
  (question.score * partsOf(question).filter(isPartRight).length) / partsOf(question).length;

/**
 * The stored answer has two shapes. A question without subproblems keeps its answer and verdict at
 * the top level; one with subproblems keeps a list with a verdict for each part, so a half right
 * question shows which part failed.
 */
function answerTo(question: ReexamineQuestion): CertificateAnswer {
  const named = { queId: Number(question.id), queType: question.queType };
  // For a written question the field is left out rather than set to 0, since 0 is what a wrong
  // answer gets.
  const verdict = (part: Part): Pick<CertificateAnswer, 'isRight'> =>
    isObjectiveQuestion(question) ? { isRight: isPartRight(part) ? 1 : 0 } : {};
  if (question.subproblem.length === 0) {
    const whole = partOf(question, 0);
    return { ...named, userAnswer: whole.given, ...verdict(whole) };
  }
  const userAnswer = partsOf(question).map((part) => ({
    answerText: part.given,
    answerImage: '',
    ...verdict(part),
  }));
  return { ...named, userAnswer };
}

/**
 * Returned without an id, because sampleExams numbers all records only after it has put the list
 * together.
 */
export function satCertificatePaper(
  student: { userOpenid: string; nickName: string },
  now: Date,
): Omit<PaperRecord, 'id'> {
  // The select score, selData and the right rate rest on these alone, while paperScore adds up
  // every question. The paper needs at least one of them, or rightRate would divide by zero.
  const objective = questions.filter(isObjectiveQuestion);
  const rightNum = objective.filter(isRight).length;
  // 1600 seconds; the text in useTime and the number in elapsedSeconds both derive from it, so
  // they cannot drift apart.
  const elapsedSeconds = 26 * 60 + 40;
  return {
    userOpenid: student.userOpenid,
    userNickName: student.nickName,
    paperId: certificatePaper.id,
    paperName: certificatePaper.name,
    examType: 4,
    examTag: 1,
    isCorrect: 1,
    overallIsUp: 0,
    paperScore: sum(questions.map(earned)),
    selectScore: sum(objective.map(earned)),
    userAns: [],
    selData: objective.map((question) => Number(isRight(question))),
    certificate: {
      userAns: questions.map(answerTo),
      answerDataList: grouped(questions, ({ queType }) => queType).map(([queType, those]) => ({
        queType,
        rightNum: those.filter(isRight).length,
        total: those.length,
        score: sum(those.map(earned)),
        fullScore: sum(those.map(({ score }) => score)),
      })),
      errorKnows: objective.filter((question) => !isRight(question)).map(({ examPoints }) => examPoints),
    },
    answerResult: {
      allQueNum: questions.length,
      objectiveNum: objective.length,
      subjectiveNum: questions.length - objective.length,
      answeredNum: questions.length,
      rightNum,
      rightRate: rightNum / objective.length,
      useTime: durationText(elapsedSeconds),
      elapsedSeconds,
    },
    createTime: timeText(atTime(DateAddDay(now, -3), 20, 15)),
  };
}
