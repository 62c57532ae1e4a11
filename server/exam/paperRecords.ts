// The papers that students have sat: mock exams and past papers.
import { calls } from '../call';
import { kind, type Stored } from '../records';
import { sampleExams } from '../samples/mockExams';

export interface PaperAnswer {
  key: string;
  queId: number;
  queType: string;
  subject: string;
  /** A letter, or the photos of what was written as HTML. */
  userAnswer: string;
  score: number;
  /** In seconds. */
  answerTime: number;
}

export interface PaperRecord extends Stored {
  userOpenid: string;
  userNickName: string;
  /** 0 is a past paper, which has no id. */
  paperId: number;
  paperName: string;
  /** 3 is a mock exam. */
  examType: number;
  /** 1: its questions come from the new bank. */
  examTag: number;
  /** 1 once it is marked. */
  isCorrect: number;
  /** 1 when photos of written answers were handed in. */
  overallIsUp: number;
  paperScore: number;
  examRank: number;
  examUserNums: number;
  userAns: PaperAnswer[];
  answerResult: {
    allQueNum: number;
    objectiveNum: number;
    subjectiveNum: number;
    answeredNum: number;
    rightNum: number;
    rightRate: number;
    useTime: string;
    elapsedSeconds: number;
  };
  createTime: string;
}

export const paperRecords = kind<PaperRecord>('userTest', sampleExams, ['userOpenid']);

/** Which part of the others a student has left behind, from 0 to 1. */
export const beaten = ({ examRank, examUserNums }: PaperRecord) => 1 - examRank / examUserNums;

export const withoutAnswers = ({ userAns, ...listed }: PaperRecord) => listed;

export default calls({
  'GET /api/exam/userTest/pageByOpenid/:page/:size': (call) =>
    call.page(call.records(paperRecords).where({ userOpenid: call.owner() }).map(withoutAnswers)),
});
