// What a mock exam that is handed in becomes: a record with every answer, its verdicts and the place that it earned.
import { isOptionLetter, isSubjective } from '@/questions/bank/question';
import { othersIn, type Paper, type PaperQuestion } from '../samples/papers';
import { durationText, timeText } from '../time';
import type { PaperAnswer, PaperRecord } from './paperRecords';

/** What a student gave as an answer: a letter, or photos of what was written. */
export interface Given {
  question: PaperQuestion;
  letter: string;
  images: string[];
  seconds: number;
}

export interface HandIn {
  student: { userOpenid: string; nickName: string };
  paper: Paper;
  given: Given[];
  /** From the start of the exam to its end, breaks included. */
  elapsedSeconds: number;
  at: Date;
  /** What a teacher gave for the written answers; absent while nobody has marked them. */
  written?: { score: number; remark: string }[];
}

export const isAnswered = ({ letter, images }: Given) => letter !== '' || images.length > 0;

const isRight = ({ question, letter }: Given) =>
  isOptionLetter(letter) && !isSubjective(question) && letter === question.rightAnswer;

const markup = (image: string) =>
  `<img src='${image.replaceAll("'", '%27')}' class='wscnph' alt='' width='auto' height='auto' /><br />`;

export const sum = (numbers: number[]) => numbers.reduce((total, one) => total + one, 0);

/** The place among all who have sat the paper, by the whole score once the written answers are marked. */
export function rankOf(paper: Paper, selectScore: number, paperScore: number, isMarked: boolean) {
  const others = othersIn(paper);
  const better = others.filter((other) =>
    isMarked ? other.paperScore > paperScore : other.selectScore > selectScore,
  );
  return { examRank: better.length + 1, examUserNums: others.length + 1 };
}

export function recordOf({
  student,
  paper,
  given,
  elapsedSeconds,
  at,
  written,
}: HandIn): Omit<PaperRecord, 'id'> {
  const objective = given.filter(({ question }) => !isSubjective(question));
  const subjective = given.filter(({ question }) => isSubjective(question));
  const hasPhotos = subjective.some(({ images }) => images.length > 0);
  const isMarked = !hasPhotos || written !== undefined;

  const scoreOf = (one: Given) => {
    if (isSubjective(one.question)) return written?.[subjective.indexOf(one)]?.score ?? 0;
    return isRight(one) ? one.question.score : 0;
  };
  const userAns = given.map((one): PaperAnswer => ({
    key: one.question.key,
    queId: one.question.id,
    queType: one.question.queType,
    subject: one.question.subject,
    userAnswer: isSubjective(one.question) ? one.images.map(markup).join('') : one.letter,
    score: scoreOf(one),
    answerTime: one.seconds,
    tchEvaluate: written?.[subjective.indexOf(one)]?.remark,
  }));
  const selectScore = sum(objective.map(scoreOf));
  const paperScore = sum(given.map(scoreOf));
  const rightNum = objective.filter(isRight).length;

  return {
    userOpenid: student.userOpenid,
    userNickName: student.nickName,
    paperId: paper.id,
    paperName: paper.name,
    examType: 3,
    examTag: paper.examTag,
    isCorrect: isMarked ? 1 : 0,
    overallIsUp: hasPhotos ? 1 : 0,
    paperScore,
    ...rankOf(paper, selectScore, paperScore, isMarked),
    userAns,
    answerResult: {
      allQueNum: given.length,
      objectiveNum: objective.length,
      subjectiveNum: subjective.length,
      answeredNum: given.filter(isAnswered).length,
      rightNum,
      rightRate: objective.length > 0 ? rightNum / objective.length : 0,
      useTime: durationText(elapsedSeconds),
      elapsedSeconds,
    },
    createTime: timeText(at),
  };
}
