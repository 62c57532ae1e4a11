// Which mock exams there are, and what the service knows of a student's part in them.
import { isRecord, list, number, record, text } from '@/api/read';
import { examUrl } from '@/api/roots';
import { service } from '@/api/service';
import { readUser } from '@/api/user';
import { storage } from '@/platform/storage';
import { readPaper, type ExamPaper } from '@/questions/papers/examPaper';
import { reportPeriod } from './paperTimes';

const exam = service(examUrl);

/** A paper as lists show it. Pages hand it on whole, with all that the service said of it. */
export interface ListedPaper extends ExamPaper {
  /** When it starts, "2026-03-14 08:30:00". */
  paperDate: string;
  /** Until when it counts as running, where the service tells. */
  endDate: string;
  /** The printable paper's address. */
  paperPdf: string;
  category: string;
  subject: string;
  major: string;
  introduce: string;
  tips: string;
  /** When those who booked it are reminded: sent back as it came. */
  timeStamp?: unknown;
}

export function readListedPaper(value: unknown): ListedPaper {
  const paper = readPaper(value);
  const { paperDate, endDate, paperPdf, category, subject, major, introduce, tips } = record(value);
  return {
    ...paper,
    paperDate: text(paperDate),
    endDate: text(endDate),
    paperPdf: text(paperPdf),
    category: text(category),
    subject: text(subject),
    major: text(major),
    introduce: text(introduce),
    tips: text(tips),
  };
}

const papers = (value: unknown) => list(value).filter(isRecord).map(readListedPaper);

const userOpenid = () => readUser().userOpenid;

/** Three that are about to start and two that run. */
export async function loadCurrentPapers(): Promise<{ running: ListedPaper[]; coming: ListedPaper[] }> {
  const asked = { soonNum: '3', alreadyNum: '2', major: '' };
  const data = await exam.get('/api/exam/paper/wechat/getRecPaperByMajor', asked);
  const { soonPapers, alreadyPapers } = record(data);
  return { running: papers(alreadyPapers), coming: papers(soonPapers) };
}

export async function loadPastPapers(): Promise<ListedPaper[]> {
  return papers(await exam.get('/api/exam/paper/wechat/getBefPaperByMajor', { major: '' }));
}

/** The record of a paper that the student has sat; empty when there is none. */
export async function recordOfPaper(paperId: ExamPaper['id'], { indicator = false } = {}): Promise<string> {
  const asked = { paperId, userOpenid: userOpenid() };
  const data = await exam.get('/api/exam/userTest/getUserTestByPaperId', asked, { indicator });
  return text(record(data).id);
}

export async function hasSat(paperId: ExamPaper['id']): Promise<boolean> {
  const asked = { paperId, userOpenid: userOpenid() };
  return (await exam.get('/api/exam/userTest/adjUserTest', asked, { indicator: true })) === true;
}

/** The review of a single question takes the whole entry. */
export type MissedQuestion = Record<string, unknown> &
  Record<'paperName' | 'section' | 'accuracy' | 'color', string>;

export async function loadMostMissed(): Promise<MissedQuestion[]> {
  const asked = { userOpenid: userOpenid() };
  const data = await exam.get('/api/exam/userTest/findTwoPaperTestAccuracy', asked);
  return list(data)
    .filter(isRecord)
    .map((entry) => ({
      ...entry,
      paperName: text(entry.paperName),
      section: text(entry.section),
      accuracy: text(entry.accuracy),
      color: text(entry.color),
    }));
}

export interface SatExam {
  name: string;
  score: number;
  /** The part of the others that the student left behind, from 0 to 1. */
  beaten: number;
}

interface ExamResults {
  latest: Record<'paperScore' | 'examRank' | 'examUserNums', string> | undefined;
  /** In their order; empty: the student sat none in this time. */
  exams: SatExam[];
}

/** The student's mock exams of the last months. */
export async function loadResults(months: number): Promise<ExamResults> {
  const asked = { ...reportPeriod(months, Date.now()), userOpenid: userOpenid() };
  const path = '/api/exam/userTest/getUserTestDataByTimePeriod';
  const { latestTest, examName, scoreList, successList } = record(await exam.get(path, asked));
  const { paperScore, examRank, examUserNums } = record(latestTest);
  const scores = list(scoreList);
  const shares = list(successList);
  return {
    latest: isRecord(latestTest)
      ? { paperScore: text(paperScore), examRank: text(examRank), examUserNums: text(examUserNums) }
      : undefined,
    exams: list(examName).map((name, index) => ({
      name: text(name),
      score: number(scores[index]),
      beaten: number(shares[index]),
    })),
  };
}

export async function isBooked(paperId: ExamPaper['id']): Promise<boolean> {
  const asked = { userOpenid: userOpenid(), paperId };
  return (await exam.get('/api/exam/appt/adjApptExam', asked)) === true;
}

/** The service will remind this phone. */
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
