// The requests about mock exams and the student's results in them.
import {
  asSent,
  finite,
  from,
  isRecord,
  list,
  maybe,
  number,
  record,
  shape,
  text,
  withRest,
} from '@/api/read';
import { examUrl } from '@/api/roots';
import { service } from '@/api/service';
import { readUser } from '@/api/user';
import { storage } from '@/platform/storage';
import { readPaper, type ExamPaper } from '@/questions/papers/examPaper';
import { reportPeriod } from './paperTimes';

const exam = service(examUrl);

const readListing = shape({
  /** The start of the exam, such as "2026-03-14 08:30:00". */
  paperDate: text,
  /** The end of the period in which the exam can be started. It is empty if the service does not send it. */
  endDate: text,
  /** The address of the printable paper. */
  paperPdf: text,
  category: text,
  subject: text,
  major: text,
  introduce: text,
  tips: text,
  /** The time at which the service reminds students who have booked the exam. */
  timeStamp: asSent,
});

/** Reads a paper from a list. Unknown fields are kept, because pages pass the whole paper on. */
export const readListedPaper = (value: unknown) => ({ ...readPaper(value), ...readListing(value) });
export type ListedPaper = ReturnType<typeof readListedPaper>;

const papers = (value: unknown) => list(value).filter(isRecord).map(readListedPaper);

const userOpenid = () => readUser().userOpenid;

const readCurrentPapers = shape({
  running: from('alreadyPapers', papers),
  coming: from('soonPapers', papers),
});

/** Loads the next three papers and the two that are running. */
export async function loadCurrentPapers() {
  const asked = { soonNum: '3', alreadyNum: '2', major: '' };
  return readCurrentPapers(
    await exam.get('/api/exam/paper/wechat/getRecPaperByMajor', asked, { accepts: isRecord }),
  );
}

export async function loadPastPapers(): Promise<ListedPaper[]> {
  return papers(
    await exam.get('/api/exam/paper/wechat/getBefPaperByMajor', { major: '' }, { accepts: Array.isArray }),
  );
}

/** Returns the id of the student's record of a paper, or an empty text if there is none. */
export async function recordOfPaper(paperId: ExamPaper['id'], { indicator = false } = {}): Promise<string> {
  const asked = { paperId, userOpenid: userOpenid() };
  const data = await exam.get('/api/exam/userTest/getUserTestByPaperId', asked, { indicator });
  return text(record(data).id);
}

export async function hasSat(paperId: ExamPaper['id']): Promise<boolean> {
  const asked = { paperId, userOpenid: userOpenid() };
  return (await exam.get('/api/exam/userTest/adjUserTest', asked, { indicator: true })) === true;
}

/** All fields are kept, because the review of the question receives the whole entry. */
const readMissed = withRest(shape({ paperName: text, section: text, accuracy: text, color: text }));
export type MissedQuestion = ReturnType<typeof readMissed>;

export async function loadMostMissed(): Promise<MissedQuestion[]> {
  const asked = { userOpenid: userOpenid() };
  const data = await exam.get('/api/exam/userTest/findTwoPaperTestAccuracy', asked);
  return list(data).filter(isRecord).map(readMissed);
}

export interface SatExam {
  name: string;
  score: number;
  /** The share of other students with a lower rank, from 0 to 1. */
  beaten: number;
}

const readLatest = shape({
  paperScore: text,
  examRank: text,
  examUserNums: text,
  /** 0: score and rank leave the written answers out, because they are not marked. */
  overallIsUp: finite,
});
export type LatestResult = ReturnType<typeof readLatest>;

const readResults = shape({
  latest: from('latestTest', maybe(readLatest)),
  /** The exams in chronological order. The list is empty if the student took none in this period. */
  exams: (_, { examName, scoreList, successList }): SatExam[] =>
    list(examName).map((name, index) => ({
      name: text(name),
      score: number(list(scoreList)[index]),
      beaten: number(list(successList)[index]),
    })),
});

/** Loads the student's mock exams of the last months. */
export async function loadResults(months: number) {
  const asked = { ...reportPeriod(months, Date.now()), userOpenid: userOpenid() };
  return readResults(await exam.get('/api/exam/userTest/getUserTestDataByTimePeriod', asked));
}

export async function isBooked(paperId: ExamPaper['id']): Promise<boolean> {
  const asked = { userOpenid: userOpenid(), paperId };
  return (await exam.get('/api/exam/appt/adjApptExam', asked)) === true;
}

/** Books the paper, so that the service reminds this phone. */
export async function bookPaper({ id, timeStamp }: ListedPaper): Promise<void> {
  const booking = {
    paperId: id,
    userOpenid: userOpenid(),
    pushTime: timeStamp,
    cid: storage.get('clientid') ?? '',
  };
  await exam.post('/api/exam/appt/add', booking, {
    owner: userOpenid(),
    indicator: true,
    accepts: (data) => data === true,
  });
}
