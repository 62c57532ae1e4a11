// Builds the parts of the requests that follow a finished practice: the record, the day's summary, the entries of the
// error book and the statistics.
import type { Json } from '@/api/read';
import { formatTime2 } from '@/utils/dateUtils';
import { divPrecision } from '@/utils/decimalUtils';
import { grouped } from '@/utils/lists';
import {
  hundredths,
  scored,
  type AnswerResult,
  type MarkedQuestion,
  type Marking,
  type ScoredQuestion,
} from './marking';
import { isListAnswered, type ReexamineQuestion } from './question';

/** The arguments of a page, and the student who has opened it. */
export interface Opened {
  /** The page's structured argument. */
  asked: Json;
  user: { userOpenid: string; nickName: string };
}

/** Everything from which the requests after a practice are built. */
export interface Work extends Opened {
  marking: Marking;
  marked: MarkedQuestion[];
  /** How long the practice has taken. The time in the background counts. */
  seconds: number;
  /** `studySeconds` is the time that counts as study time: that in which a question was on screen. */
  result: AnswerResult & { studySeconds: number };
}

const averageTime = ({ seconds, marked }: Work) => Math.floor(seconds / marked.length);
const queRate = ({ result }: Work) => divPrecision(result.rightRate, 100);
const largestId = (those: MarkedQuestion[]) =>
  Math.max(0, ...those.map(({ question }) => Number(question.id)));
const wrongCount = (those: ScoredQuestion[]) => those.filter(({ score }) => score < 1).length;

/** The fields that identify a question in the error book, the collection and the statistics. */
export const aboutQuestion = (question: ReexamineQuestion, userOpenid: string) => {
  const { id: queId, queType, courseType, subject, chapter, section, examPoints } = question;
  return { userOpenid, queId, queType, courseType, subject, chapter, section, examPoints };
};

export const givenAnswer = (question: ReexamineQuestion) =>
  isListAnswered(question) ? { calcuAnswer: question.userAnswer } : { myAnswer: question.userAnswer };

export const userAns = (marked: MarkedQuestion[]) =>
  marked.map(({ question: { queType, id, userAnswer }, score }) => ({
    queType,
    queId: id,
    userAnswer,
    ...(score !== undefined && { ifRight: hundredths(score) }),
  }));

/** The summary of the practice for the day's study record. */
export const recordDao = (work: Work) => ({
  nickName: work.user.nickName,
  userOpenid: work.user.userOpenid,
  studyDate: formatTime2(new Date()),
  queNum: work.marked.length,
  queRate: queRate(work),
  learnTime: 0,
});

/** The practice's record. The page adds `recordName`, `type` and its other fields. */
export const practiceRecord = (work: Work) => ({
  userOpenid: work.user.userOpenid,
  useTime: work.seconds,
  userAns: userAns(work.marked),
  subject: work.marked[0]?.question.subject,
  answerResult: work.result,
  isFinish: 2,
  queNum: work.marked.length,
  queRate: queRate(work),
});

/**
 * Builds an entry of the error book. If partly right answers earn a share, the entry also tells whether the answer was
 * partly right.
 */
export const errorEntry = ({ question, score }: ScoredQuestion, { user, marking }: Work) => ({
  ...aboutQuestion(question, user.userOpenid),
  ...givenAnswer(question),
  errorNum: score < 1 ? 1 : 0,
  ...(marking.rule(question) === 'shares' && { errorType: score === 0 ? 'wrong' : 'partial' }),
});

export const errorEntries = (work: Work) =>
  scored(work.marked)
    .filter(({ score }) => score < 1)
    .map((wrong) => errorEntry(wrong, work));

/**
 * The bank has no statistics for questions whose letters belong to sub-questions. They are counted with the written
 * ones.
 */
const isCounted = ({ question }: MarkedQuestion) => !isListAnswered(question);

/** `levelOf` returns the level under which the exam points are counted. */
export function statistics(work: Work, levelOf = ({ section }: ReexamineQuestion) => section) {
  const judged = scored(work.marked);
  const points = grouped(judged, ({ question }) => `${levelOf(question)}-${question.examPoints}`);
  return {
    userChapDataDao: points.map(([, those]) => {
      const { queType, subject, chapter, section, examPoints } = those[0].question;
      const about = { queId: largestId(those), queType, subject, chapter, section, examPoints };
      return {
        userOpenid: work.user.userOpenid,
        ...about,
        ansNum: those.length,
        wrongNum: wrongCount(those),
      };
    }),
    queSelectReexaminationDaos: judged.filter(isCounted).map(({ question, score }) => ({
      id: question.id,
      rightNum: score === 1 ? 1 : 0,
      averageTime: averageTime(work),
    })),
  };
}

/** Returns the student's progress in each section or exam point. */
export function chapterRecords(work: Work) {
  const groups = grouped(work.marked, ({ question }) => work.marking.groupOf(question));
  return groups.map(([section, those]) => {
    const { courseType, subject, chapter } = those[0].question;
    const objective = scored(those).filter(isCounted);
    const others = those.filter((one) => one.score === undefined || !isCounted(one));
    return {
      userOpenid: work.user.userOpenid,
      queTypeId: work.asked.queTypeId,
      courseType,
      subject,
      chapter,
      section,
      queObjNo: objective.length,
      queSubNo: others.length,
      queIdObj: largestId(objective),
      queIdSub: largestId(others),
      ansNum: objective.length,
      wrongNum: wrongCount(objective),
      avgTime: averageTime(work),
    };
  });
}
