// The papers that students have sat: mock exams and past papers.
import { calls } from '../call';
import { kind, type Stored } from '../records';
import { sampleExams } from '../samples/mockExams';

export interface PaperRecord extends Stored {
  userOpenid: string;
  paperName: string;
  /** 3 is a mock exam. */
  examType: number;
  /** 1 once it is marked. */
  isCorrect: number;
  paperScore: number;
  examRank: number;
  examUserNums: number;
  answerResult: {
    allQueNum: number;
    rightNum: number;
    rightRate: number;
    useTime: string;
    elapsedSeconds: number;
  };
  createTime: string;
}

export const paperRecords = kind<PaperRecord>('userTest', sampleExams);

export default calls({
  'GET /api/exam/userTest/pageByOpenid/:page/:size': (call) =>
    call.page(call.records(paperRecords).where({ userOpenid: call.owner() })),
});
