// Stores what a student has answered in a practice, an exam or a review.
import { list, number, record } from '@/api/read';
import { readPeriods, type Period } from '@/questions/bank/timing';
import { formatTime2 } from '@/utils/dateUtils';
import { grouped, sum } from '@/utils/lists';
import { refuse, type Call, type Handler } from '../../call';
import { cappedSeconds, longestExam, refuseRepeats } from '../../limits';
import { clockLead, isUsable } from '../../sentDates';
import { timeText } from '../../time';
import type { Question } from '../banks/banks';
import { errorEntries, fileVerdict } from '../books/errorBook';
import { answerOf, type Answer, type Given, type Practice } from './marking';
import { countAnswer } from '../banks/questionStatistics';
import { countOnItsDay } from '../study/answerCounts';
import { studyRecords } from '../study/studyData';
import { addHandIn, secondsIn } from '../study/studyTime';

/** An answer every thirty seconds for sixteen hours. What a phone could not send the day before is part of them. */
const mostAnswersADay = 2000;

function refuseCountless(call: Call, count: number): void {
  const handedIn = { userOpenid: call.account.userOpenid, arrivedOn: formatTime2(call.now) };
  const [before] = studyRecords(call).answers.tally(handedIn, { by: 'userOpenid', sum: 'seconds' });
  if (count + (before?.count ?? 0) > mostAnswersADay)
    refuse('今天提交的题目太多了，答案会保留，请明天再提交');
}

/**
 * When the phone had each question on screen, by its id. In a request whose body is a list, its entries say so. If the phone's
 * clock is fast, all of it is moved back. What the phone timed before its clock was set is left out.
 */
function sentPeriods(call: Call): Map<number, Period[]> {
  const sent = Array.isArray(call.body)
    ? list(call.body)
        .map(record)
        .map(({ queId, inputQueId = queId, studied }): [unknown, unknown] => [inputQueId, studied])
    : Object.entries(call.record('studied'));
  const read = sent.map(([id, value]): [number, Period[]] => [
    number(id),
    readPeriods(value).filter((period) => period.every(isUsable)),
  ]);
  const ends = read.flatMap(([, periods]) => periods.map(([, to]) => to));
  const lead = clockLead(call, ends);
  const past = ([from, to]: Period): Period => [Math.min(from, to) - lead, to - lead];
  return new Map(read.map(([id, periods]) => [id, periods.map(past)]));
}

/**
 * Tells by a question's id when it was answered: at the end of the time on the day with most of it. Whoever looks at an answer
 * again before the hand-in does not move it.
 */
export function answerTimes(call: Call, sent = sentPeriods(call)): (queId: number) => Date {
  return (queId) => {
    const [longest] = grouped(sent.get(queId) ?? [], ([, to]) => formatTime2(new Date(to)))
      .map(([, those]) => those)
      .sort((one, other) => secondsIn(other) - secondsIn(one));
    return longest ? new Date(Math.max(...longest.map(([, to]) => to))) : call.now;
  };
}

/**
 * Counts the study time, and adds to each answer when it was given. Time that the phone does not place has passed just now.
 */
function timed(call: Call, given: Given[]): (Given & { at: Date })[] {
  const periods = sentPeriods(call);
  const placed = [...periods.values()].flat();
  const total = sum(given.map(({ seconds }) => cappedSeconds(seconds)));
  const share = Math.min(1, longestExam / (total || 1));
  const left = Math.max(0, total * share - secondsIn(placed));
  const now = call.now.getTime();
  addHandIn(call, call.account.userOpenid, [...placed, [now - 1000 * left, now]]);
  const answeredAt = answerTimes(call, periods);
  return given.map((one) => ({
    ...one,
    seconds: cappedSeconds(one.seconds) * share,
    at: answeredAt(one.question.id),
  }));
}

/** Counts the time on questions whose answers are not stored, such as photographed ones. */
export function addSentTime(call: Call): void {
  addHandIn(call, call.account.userOpenid, [...sentPeriods(call).values()].flat());
}

/**
 * Stores an answer and counts it on its day. In the question's public statistics, each student counts once, with her first
 * answer.
 */
function addAnswer(call: Call, answer: Omit<Answer, 'id'>): Answer {
  const { userOpenid, queId, day, right, seconds } = answer;
  const { answers } = studyRecords(call);
  const earlier = answers.pick({ userOpenid, queId }, ['day']);
  if (right !== undefined && earlier.length === 0) countAnswer(call, queId, right, seconds);
  countOnItsDay(call, answer, earlier.filter((one) => one.day === day).length);
  return answers.add({ ...answer, arrivedOn: formatTime2(call.now) });
}

interface KeepOptions {
  /** The app will report the wrong answers again in a request of its own. */
  isToldAgain?: boolean;
  /** Questions that nobody has answered or can judge. Only their time counts. */
  open?: Given[];
}

/**
 * Judges and stores the caller's answers, adds the wrong ones to the error book, and counts each in its question's
 * statistics. The answers of a chapter `practice` also count in the chapter tree.
 */
export function keepAnswers(
  call: Call,
  given: Given[],
  practice?: Pick<Practice, 'id' | 'type'>,
  { isToldAgain, open = [] }: KeepOptions = {},
): void {
  refuseRepeats(given.map(({ question }) => question.id));
  refuseCountless(call, given.length);
  const { userOpenid } = call.account;
  // The error book is opened first, because its samples are derived from the answers that are already stored.
  const book = call.records(errorEntries);
  const answers = timed(call, [...given, ...open]);
  for (const one of answers.slice(0, given.length)) {
    const answer = addAnswer(call, answerOf(one, userOpenid, formatTime2(one.at), practice));
    fileVerdict(book, { ...answer, time: timeText(one.at), isToldAgain });
  }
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
  const answers = timed(call, [{ question, letter: right ? question.rightAnswer : '', seconds }]);
  for (const one of answers) addAnswer(call, { ...answerOf(one, userOpenid, formatTime2(one.at)), right });
}

/**
 * The handler of a report about answers. A report with a session id is counted once, however often it arrives. Without
 * one, the same answers again are new answers.
 */
export const countedOnce =
  (write: (call: Call) => true): Handler =>
  (call) =>
    call.has('sessionId') ? call.once(() => write(call)) : write(call);
