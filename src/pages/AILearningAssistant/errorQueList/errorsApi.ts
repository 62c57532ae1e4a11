// The requests of the supervisor's error book.
import { readPage } from '@/api/pages';
import { isRecord, listOf, number, record, shape, text } from '@/api/read';
import { CannotOpen } from '@/api/refusal';
import { examUrl } from '@/api/roots';
import { service } from '@/api/service';
import { currentOwner } from '@/api/user';
import { readQuestion } from '@/questions/bank/question';

/**
 * Both question banks and the error book's own records are reached through this one service.
 */
const exam = service(examUrl);
const root = '/api/AiSupervisorQue/wrongQuestion';

export const pageSize = 10;

/**
 * Joins the names into one string, so points named 甲 and 乙 read "甲、乙". An empty list gives an
 * empty string.
 */
const readPointNames = (value: unknown) =>
  listOf((point) => text(record(point).examPoints))(value).join('、');

const readStatistics = shape({
  totalCount: number,
  highFreqCount: number,
  mathTopPoints: readPointNames,
  logicTopPoints: readPointNames,
});

export const getErrorAnalysis = async () =>
  readStatistics(await exam.get(`${root}/userStat`, { userOpenid: currentOwner() }));

const readWrongQuestion = shape({
  id: number,
  queId: number,
  myAnswer: text,
  question: text,
  section: text,
  examPoints: text,
  wrongCount: number,
});
export type WrongQuestion = ReturnType<typeof readWrongQuestion>;

/**
 * The page number and size travel in the path, while the owner and the subject go in the body.
 */
export async function getQuePage(page: number, subject: string) {
  const asked = { userOpenid: currentOwner(), subject };
  return readPage(await exam.post(`${root}/pageByItems/${page}/${pageSize}`, asked), readWrongQuestion);
}

/** Resolves with false when the service no longer holds the record. */
export const delQue = async ({ id }: WrongQuestion) =>
  (await exam.delete(`${root}/removeById/${id}`)) === true;

/** `accuracy` is the share of everybody's answers that were right, from 0 to 1. */
export async function getQuestion({ queId, myAnswer }: WrongQuestion, subject: string) {
  // Only '数学' selects the mathematics bank; every other subject is looked up in the logic bank.
  const bank = subject === '数学' ? 'queSelectMath' : 'queSelectLogicNew';
  const found = await exam.get(`/api/exam/${bank}/getById/${queId}`);
  // Stops here when the bank has no record, before `readQuestion` and `accuracy` are read from it.
  if (!isRecord(found)) throw new CannotOpen('暂无该题目');
  // The member's answer comes from the error-book entry and stands after the spread, so it
  // replaces any `userAnswer` that `readQuestion` sets.
  return { ...readQuestion(found), userAnswer: myAnswer, accuracy: found.accuracy };
}
