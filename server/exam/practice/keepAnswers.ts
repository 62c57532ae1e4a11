// Stores what a student has answered in a practice, an exam or a review.
import { formatTime2 } from '@/utils/dateUtils';
import { sum } from '@/utils/lists';
import { refuse, type Call, type Handler } from '../../call';
import { cappedSeconds, longestExam, refuseRepeats } from '../../limits';
import { readPastMoment } from '../../sentDates';
import { timeText } from '../../time';
import type { Question } from '../banks/banks';
import { errorEntries, fileVerdict, type ErrorEntry } from '../books/errorBook';
import { answerOf, type Answer, type Given, type Practice } from './marking';
import { countAnswer } from '../banks/questionStatistics';
import { countOnItsDay } from '../study/answerCounts';
import { latestAnswersTo, studyRecords } from '../study/studyData';
import { addAnsweringTime } from '../study/studyTime';

/** An answer every thirty seconds for sixteen hours. What a phone could not send the day before is part of them. */
const mostAnswersADay = 2000;

function refuseCountless(call: Call, count: number): void {
  const handedIn = { userOpenid: call.account.userOpenid, arrivedOn: formatTime2(call.now) };
  const [before] = studyRecords(call).answers.tally(handedIn, { by: 'userOpenid', sum: 'seconds' });
  if (count + (before?.count ?? 0) > mostAnswersADay)
    refuse('今天提交的题目太多了，答案会保留，请明天再提交');
}

/**
 * Adds when each answer was given, in ms. The request's `answeredAt` names these times by the question's id. A question
 * without one was answered last. No hand-in has taken longer than an exam.
 */
function timed(call: Call, given: Given[]): (Given & { at: number })[] {
  const known = new Map(
    Object.entries(call.record('answeredAt')).map(([id, at]) => [Number(id), readPastMoment(call, at)]),
  );
  const last = known.size > 0 ? Math.max(...known.values()) : call.now.getTime();
  const total = sum(given.map(({ seconds }) => cappedSeconds(seconds)));
  const share = Math.min(1, longestExam / (total || 1));
  return given.map((one) => ({
    ...one,
    seconds: cappedSeconds(one.seconds) * share,
    at: known.get(one.question.id) ?? last,
  }));
}

/**
 * Stores an answer and counts it on its day. In the question's public statistics, each student counts once, with her first
 * answer.
 */
function addAnswer(call: Call, answer: Omit<Answer, 'id'>): Answer {
  const { userOpenid, queId, day, right, seconds } = answer;
  const latest = (lastDay?: string) =>
    latestAnswersTo(call, userOpenid, [{ id: queId }], { lastDay }).get(queId);
  if (right !== undefined && !latest()) countAnswer(call, queId, right, seconds);
  const before = latest(day);
  const times = before?.day === day ? before.times + 1 : 1;
  countOnItsDay(call, { ...answer, times });
  return studyRecords(call).answers.add({ ...answer, times, arrivedOn: formatTime2(call.now) });
}

interface KeepOptions extends Pick<ErrorEntry, 'isToldAgain'> {
  /** Questions that stay open. Only their time counts. */
  open?: Given[];
}

/**
 * Judges and stores the caller's answers, adds the wrong ones to the error book, and counts each in its question's
 * statistics. The answers of a chapter `practice` also count in the chapter tree. Set `isToldAgain` when the app will
 * report the wrong answers again in a request of its own. Returns the seconds of study time that are new.
 */
export function keepAnswers(
  call: Call,
  given: Given[],
  practice?: Pick<Practice, 'id' | 'type'>,
  { isToldAgain, open = [] }: KeepOptions = {},
): number {
  refuseRepeats(given.map(({ question }) => question.id));
  refuseCountless(call, given.length);
  const { userOpenid } = call.account;
  // The error book is opened first, because its samples are derived from the answers that are already stored.
  const book = call.records(errorEntries);
  const all = timed(call, [...given, ...open]);
  const counted = addAnsweringTime(call, userOpenid, all);
  for (const one of all.slice(0, given.length)) {
    const at = new Date(one.at);
    const answer = addAnswer(call, answerOf(one, userOpenid, formatTime2(at), practice));
    fileVerdict(book, { ...answer, time: timeText(at), isToldAgain });
  }
  return counted;
}

/**
 * Stores and counts an answer that the app has judged. The chosen letter is unknown here; the app updates the error
 * book in a separate request.
 */
export function keepVerdict(call: Call, question: Question, right: boolean, seconds: number): void {
  refuseCountless(call, 1);
  // The error book is opened first, for the same reason as in `keepAnswers`.
  call.records(errorEntries);
  const { userOpenid } = call.account;
  const all = timed(call, [{ question, letter: right ? question.rightAnswer : '', seconds }]);
  addAnsweringTime(call, userOpenid, all);
  for (const one of all)
    addAnswer(call, { ...answerOf(one, userOpenid, formatTime2(new Date(one.at))), right });
}

/**
 * The handler of a report about answers. A report with a session id is counted once, however often it arrives. Without
 * one, the same answers again are new answers.
 */
export const countedOnce =
  (write: (call: Call) => true): Handler =>
  (call) =>
    call.has('sessionId') ? call.once(() => write(call)) : write(call);
