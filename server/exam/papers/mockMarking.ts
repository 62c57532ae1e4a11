// Marks a paper that was handed in, and builds its record with every answer and its score.
import { isOptionLetter, isSubjective } from '@/questions/bank/question';
import { durationText } from '@/utils/durations';
import { sum } from '@/utils/lists';
import { answerPictures } from '@/utils/pictureMarkup';
import type { Paper, PaperQuestion } from '../../catalogue/exams/papers';
import type { TruePaper } from '../../catalogue/exams/truePapers';
import { timeText } from '../../time';
import type { PaperAnswer, PaperRecord } from './paperRecords';

/** What a student gave as an answer: a letter, or photos of what was written. */
export interface Given {
  question: PaperQuestion;
  letter: string;
  images: string[];
  seconds: number;
}

interface HandIn {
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

/** The full score of the choice questions, which counts while nobody has marked the written answers. */
export const choicePoints = (questions: PaperQuestion[]): number =>
  sum(questions.filter((question) => !isSubjective(question)).map(({ score }) => score));

const isRight = ({ question, letter }: Given) =>
  isOptionLetter(letter) && !isSubjective(question) && letter === question.rightAnswer;

/** The fields of a record that are calculated from its answers. */
function marked({ student, given, elapsedSeconds, at, written }: Omit<HandIn, 'paper'>) {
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
    userAnswer: isSubjective(one.question) ? answerPictures(one.images) : one.letter,
    score: scoreOf(one),
    answerTime: one.seconds,
    tchEvaluate: written?.[subjective.indexOf(one)]?.remark,
  }));
  const rightNum = objective.filter(isRight).length;

  return {
    userOpenid: student.userOpenid,
    userNickName: student.nickName,
    isCorrect: isMarked ? 1 : 0,
    overallIsUp: hasPhotos ? 1 : 0,
    paperScore: sum(given.map(scoreOf)),
    selectScore: sum(objective.map(scoreOf)),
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

export function recordOf({ paper, ...handIn }: HandIn): Omit<PaperRecord, 'id'> {
  return {
    ...marked(handIn),
    paperId: paper.id,
    paperName: paper.name,
    examType: 3,
    examTag: paper.examTag,
  };
}

/** A past paper can be answered any number of times, so it has no ranks. */
export function trueRecordOf(
  student: HandIn['student'],
  { name, subject }: TruePaper,
  given: Given[],
  at: Date,
): Omit<PaperRecord, 'id'> {
  return {
    ...marked({ student, given, at, elapsedSeconds: sum(given.map(({ seconds }) => seconds)) }),
    paperId: 0,
    paperName: name,
    examType: 1,
    examTag: 2,
    subject,
    selData: given.filter(({ question }) => !isSubjective(question)).map((one) => Number(isRight(one))),
  };
}
