// The papers that students have sat: mock exams, past papers and certificate papers.
import { calls } from '../../call';
import { searchedOpenid } from '../../staff/namedAccount';
import { kind, type Stored } from '../../records';
import { sampleExams } from '../../samples/exams/mockExams';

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
  /** What the teacher says to a written answer, as HTML. */
  tchEvaluate?: string;
}

/** `isRight` is absent where the answer is words. */
export interface CertificateAnswer {
  queId: number;
  queType: string;
  isRight?: 0 | 1;
  /** Letters, or one entry for each sub-question. */
  userAnswer: string | { answerText: string; answerImage: string; isRight?: 0 | 1 }[];
}

interface CertificateWork {
  userAns: CertificateAnswer[];
  answerDataList: { queType: string; rightNum: number; total: number; score: number; fullScore: number }[];
  /** The exam points of the wrong answers. */
  errorKnows: string[];
}

export interface PaperRecord extends Stored {
  userOpenid: string;
  userNickName: string;
  /** 0 is a past paper, which has no id. */
  paperId: number;
  paperName: string;
  /** 3 is a mock exam. */
  examType: number;
  /** 1: its questions come from the new bank; 2 is a past paper. */
  examTag: number;
  /** 1 once it is marked. */
  isCorrect: number;
  /** 1 when photos of written answers were handed in. */
  overallIsUp: number;
  paperScore: number;
  /** The score in the choice questions. */
  selectScore: number;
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
  /** Only a past paper has these two: its subject's code, and 1 or 0 for each objective answer. */
  subject?: string;
  selData?: number[];
  /** Answers to a certificate paper have a form of their own, and leave `userAns` empty. */
  certificate?: CertificateWork;
  createTime: string;
}

/** What a paper is ranked by is in an index, because reading a thousand students' answers takes too long. */
export const paperRecords = kind<PaperRecord>('userTest', sampleExams, [
  ['userOpenid', 'paperId', 'paperName', 'paperScore'],
  ['userOpenid', 'examType'],
  ['paperId', 'isCorrect', 'selectScore', 'paperScore', 'userOpenid'],
  ['subject', 'paperName', 'paperScore'],
]);

/** The paper's name beside a score. It says when the score leaves the written answers out. */
export const scoredName = ({ paperName, isCorrect }: PaperRecord): string =>
  isCorrect === 1 ? paperName : `${paperName}（选择题）`;

export const withoutAnswers = ({ userAns, certificate, ...listed }: PaperRecord) => listed;

export default calls({
  'GET /api/exam/userTest/pageByOpenid/:page/:size': (call) => {
    const userOpenid = call.holds('examRecord') ? searchedOpenid(call) : call.owner();
    const { records, ...paging } = call.pageOf(call.records(paperRecords), { userOpenid });
    return { ...paging, records: records.map(withoutAnswers) };
  },
});
