// Builds everything that is sent after a past paper is finished: the record, the report, the errors and the
// statistics.
import { isUploaded, photographedAnswers } from '@/questions/answers/answerForms';
import { wholeSeconds } from '@/questions/bank/practiceKit';
import { isSubjective } from '@/questions/bank/question';
import { studiedPeriods, workedMs } from '@/questions/bank/timing';
import { isAnsweredRight } from '@/questions/books/bookApi';
import { errorReviewReport } from '@/questions/books/errorReviewKit';
import { type TrueQuestionItem, type TrueQuestionOptions } from '@/questions/papers/truePaper';
import { trueBanks, trueSubject } from '@/questions/papers/trueSubjects';
import { sum } from '@/utils/lists';

export interface Student {
  userOpenid: string;
  nickName: string;
}

/** A choice question without an answer is a gap. A written question may be left without a photo. */
export const isGap = (question: TrueQuestionItem): boolean =>
  !question.isLoaded || (!isSubjective(question) && !photographedAnswers.isGiven(question));

/**
 * `every` is true for an empty list, so a question without photos holds nothing up.
 */
export const awaitsUpload = ({ attachments }: TrueQuestionItem): boolean => !attachments.every(isUploaded);

/**
 * A question earns its full score or nothing; there are no partial points.
 */
const pointsOf = (question: TrueQuestionItem): number => (isAnsweredRight(question) ? question.score : 0);

/**
 * Both lists must come from the questions with rounded times, so that the report's duration equals
 * the sum of the answer times in the record.
 */
function reportOf(questions: TrueQuestionItem[], objective: TrueQuestionItem[]) {
  const elapsedSeconds = workedMs(questions) / 1000;
  // An empty exam point falls back to the section, so the question is still grouped by something.
  // The change is made on copies, because `chapterData` needs the original exam point to tell
  // places apart.
  const withPoints = objective.map((one) => ({ ...one, examPoints: one.examPoints || one.section }));
  const report = errorReviewReport(withPoints, elapsedSeconds);
  // The counts follow the spread so that they win over fields of the same name. With 3 choice
  // questions, 2 of them right, and an essay, they are 4 in all, 3 objective, 1 subjective and 1
  // wrong.
  return {
    ...report,
    allQueNum: questions.length,
    objectiveNum: objective.length,
    subjectiveNum: questions.length - objective.length,
    wrongNum: objective.length - report.rightNum,
    elapsedSeconds,
  };
}

function chapterData(objective: TrueQuestionItem[], userOpenid: string) {
  const placeOf = ({ subject, chapter, section, examPoints }: TrueQuestionItem) => ({
    subject,
    chapter,
    section,
    examPoints,
  });
  // A `Map` compares objects by identity, so the place is turned into text. Equal places give
  // equal text because `placeOf` lists the fields in a fixed order.
  const keyOf = (question: TrueQuestionItem) => JSON.stringify(placeOf(question));
  const places = new Map(objective.map((question) => [keyOf(question), placeOf(question)]));
  return Array.from(places, ([key, place]) => {
    // This is never empty, since each key was taken from one of these questions, so `reduce` needs
    // no initial value. `BigInt` throws on an id that isn't a whole number, which would stop the
    // hand-in from being built.
    const those = objective.filter((question) => keyOf(question) === key);
    return {
      userOpenid,
      // `BigInt` is needed because an id can be too long for a number.
      queId: String(those.map(({ id }) => BigInt(id)).reduce((one, other) => (other > one ? other : one))),
      ...place,
      ansNum: those.length,
      wrongNum: those.filter((question) => !isAnsweredRight(question)).length,
    };
  });
}

export type TrueSubmission = ReturnType<typeof trueQuestionSubmission>;

/** The paper must have no gaps, and all its photos must be uploaded. `cid` is the push client id of this phone. */
export function trueQuestionSubmission(
  { timuType, subject }: TrueQuestionOptions,
  answered: TrueQuestionItem[],
  { userOpenid, nickName }: Student,
  cid: string,
) {
  // The seconds are shared out over the whole paper at once, since rounding each time alone could
  // shift the total. The same answers must give the same seconds again, because a lost hand-in is
  // recognised in the records by them.
  const seconds = wholeSeconds(answered.map(({ elapsedMs }) => elapsedMs));
  // These are copies, so the session keeps its exact milliseconds, and `studiedPeriods` below
  // still gets the unrounded questions.
  const questions = answered.map((question, place) => ({
    ...question,
    elapsedMs: 1000 * (seconds[place] ?? 0),
  }));
  // The order of the paper is kept, so `selData` and `bankAnswers` line up with each other. Their
  // indexes differ from those of `userAns` once a written question comes in between.
  const objective = questions.filter((question) => !isSubjective(question));
  // A single photo on any question sets `isCorrect` to 0 and `overallIsUp` to 1; without photos it
  // is the other way round.
  const hasPhotos = questions.some(({ attachments }) => attachments.length > 0);
  const report = reportOf(questions, objective);
  const { table } = trueBanks[trueSubject(subject)];
  // The report is included twice: inside the record, and beside it for the statistics that are
  // sent after the hand-in is confirmed.
  return {
    record: {
      paperId: 0,
      paperName: timuType,
      paperScore: sum(objective.map((question) => pointsOf(question))),
      isCorrect: Number(!hasPhotos),
      userOpenid,
      userNickName: nickName,
      userAns: questions.map((question) => ({
        userAnswer: photographedAnswers.stored(question),
        score: pointsOf(question),
        queId: question.id,
        key: `${table}:${question.id}`,
        queType: question.queType,
        subject: question.subject,
        answerTime: question.elapsedMs / 1000,
      })),
      selData: objective.map((question) => Number(isAnsweredRight(question))),
      overallIsUp: Number(hasPhotos),
      examTag: 2,
      subject,
      cid,
      studied: studiedPeriods(answered),
      answerResult: report,
    },
    report,
    errors: objective.filter((question) => !isAnsweredRight(question)),
    learning: chapterData(objective, userOpenid),
    bankAnswers: objective,
  };
}
