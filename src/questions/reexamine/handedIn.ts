// What the service is told about finished work: the record, the day's summary, the error book's entries, the statistics.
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

/** What a page was opened with, and for whom. */
export interface Opened {
  /** Its structured argument. */
  asked: Json;
  user: { userOpenid: string; nickName: string };
}

/** All that is known at a hand-in. */
export interface Work extends Opened {
  marking: Marking;
  marked: MarkedQuestion[];
  seconds: number;
  result: AnswerResult;
}

const averageTime = ({ seconds, marked }: Work) => Math.floor(seconds / marked.length);
const queRate = ({ result }: Work) => divPrecision(result.rightRate, 100);
const largestId = (those: MarkedQuestion[]) =>
  Math.max(0, ...those.map(({ question }) => Number(question.id)));
const wrongCount = (those: ScoredQuestion[]) => those.filter(({ score }) => score < 1).length;

/** What tells a question in the error book, the collection and the statistics. */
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

/** The day's study summary. */
export const recordDao = (work: Work) => ({
  nickName: work.user.nickName,
  userOpenid: work.user.userOpenid,
  studyDate: formatTime2(new Date()),
  queNum: work.marked.length,
  queRate: queRate(work),
  learnTime: 0,
});

/** A page adds `recordName`, `type` and what else it knows. */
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

/** Under the rule of shares the book is told whether an answer was right in part. */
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

/** The bank keeps no figures of a question whose letters belong to sub-questions, and counts it with the subjective ones. */
const isCounted = ({ question }: MarkedQuestion) => !isListAnswered(question);

/** `levelOf` names what an exam point is counted under. */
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

/** How far the student has come in each section, or exam point. */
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
