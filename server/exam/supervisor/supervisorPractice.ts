// The study supervisor's practices. A hand-in is judged and stored like any other, and finishes its day task in the
// same transaction, so that nothing is lost when the app is killed before it has sent the task's report.
import { number, record, text } from '@/api/read';
import { practiceRecordName, questionTypes } from '@/features/supervisor/dayTask';
import { toTenths } from '@/questions/bank/figures';
import { isOptionLetter } from '@/questions/bank/question';
import { formatTime2 } from '@/utils/dateUtils';
import { calls, refuseForGood, type Call } from '../../call';
import { secondsOfAnswer } from '../../limits';
import { supervisedBank } from '../../plan/supervisor/aiCourses';
import { activeMember } from '../../plan/supervisor/members';
import {
  finishTask,
  markOpened,
  possibleSeconds,
  readTaskTag,
  taskOf,
  type Task,
} from '../../plan/supervisor/plans';
import {
  fewestQuestions,
  freshQuestions,
  latestAnswers,
  pointsIn,
  questionSet,
  questionsOn,
  weakestFirst,
} from '../../plan/supervisor/progress';
import { daysApart } from '../../plan/supervisor/stages';
import type { Bank } from '../banks/banks';
import { withStatistics } from '../banks/questionStatistics';
import { keepAnswers } from '../practice/keepAnswers';
import { practiceOf, type Given, type Practice } from '../practice/marking';
import { mainDayOf, studyRecords } from '../study/studyData';

/**
 * Both the size of a batch and the step from one batch to the next.
 */
const pointsOfBatch = 3;

/** The weakest points come first, but those without questions that the member has not had lately come last. */
function recommendedPoints(call: Call) {
  const member = activeMember(call);
  const bank = supervisedBank(call.text('subject'));
  const latest = latestAnswers(call, member, bank);
  // A copy of the bank that holds only the fresh questions, so that questionsOn can count what is
  // left on each point.
  const fresh = { ...bank, questions: freshQuestions(bank.questions, latest, formatTime2(call.now)) };
  const isUsedUp = ({ name }: { name: string }) => questionsOn(fresh, [name]).length < fewestQuestions;
  // The sort is stable, so the weakest-first order survives within both groups: points with enough
  // fresh questions, then the used-up ones.
  const points = weakestFirst(pointsIn(member, bank, latest)).toSorted(
    (one, other) => Number(isUsedUp(one)) - Number(isUsedUp(other)),
  );
  // Batches go round in a circle. With 7 points, batch 2 starts at index 6 and shows points 6, 0
  // and 1; batch 3 starts at 9 % 7 = 2. The doubled list below lets the slice run past the end.
  // Negative or fractional batch numbers are made whole and positive first.
  const first = (Math.abs(Math.trunc(call.number('batchIndex'))) * pointsOfBatch) % points.length;
  return {
    points: [...points, ...points].slice(first, first + pointsOfBatch).map(({ name, rate, lastDay }) => ({
      examPointName: name,
      masteryRate: rate === undefined ? null : 100 * rate,
      daysSinceLastPractice: lastDay ? daysApart(lastDay, formatTime2(call.now)) : null,
    })),
  };
}

function questionsOfTask(call: Call) {
  const [planId, sort] = [call.number('id'), call.number('sort')];
  const { subject, queIds, taskType } = taskOf(call, planId, sort, questionTypes);
  // Comes after taskOf, so a task that cannot be read is not marked as opened.
  markOpened(call, planId, sort, { isOpened: true });
  const { all } = supervisedBank(subject);
  // Keeps the order stored in the task and skips ids that the bank doesn't have.
  const questions = queIds.flatMap((queId) => all.find(({ id }) => id === queId) ?? []);
  return { taskType, questions: withStatistics(call, questions) };
}

function questionsOfPoint(call: Call) {
  const member = activeMember(call);
  const bank = supervisedBank(call.text('subject'));
  // Only the pool is limited to the chosen points; the point figures passed to questionSet are
  // taken over the whole bank.
  const pool = questionsOn(bank, call.list('selectedExamPoints').map(text));
  const latest = latestAnswers(call, member, bank);
  const questions = questionSet(pool, pointsIn(member, bank, latest), latest, formatTime2(call.now));
  return { taskType: 'practice_special', questions: withStatistics(call, questions) };
}

/**
 * Ends the request, which lets it stand after `??` and in a conditional where a value is expected.
 */
const unfit = () => refuseForGood('答案与题目不符，请返回重新进入');

/**
 * Turns what the phone sent into typed answers, in the order sent, or refuses the whole hand-in:
 * one unknown question or invalid letter is enough. The verdict is not read from the phone.
 */
function readAnswers(call: Call, bank: Bank): Given[] {
  const sent = call.list('answers').map(record);
  // A question that is answered twice would count twice in the day's figures.
  if (sent.length === 0 || new Set(sent.map(({ queId }) => number(queId))).size < sent.length) unfit();
  // The phone reports one time for the whole hand-in, so each answer's seconds are worked out from
  // that total, the number of answers and its position.
  return sent.map(({ queId, userAnswer }, index) => ({
    question: bank.all.find(({ id }) => id === number(queId)) ?? unfit(),
    letter: isOptionLetter(userAnswer) ? userAnswer : unfit(),
    seconds: secondsOfAnswer(call.number('useTime'), sent.length, index),
  }));
}

/** A special practice may be on any one exam point. Every other task has stored its questions. */
function fitsTask({ taskType, queIds }: Task, given: Given[]): boolean {
  // Equal length and membership prove a full match only because readAnswers has refused
  // duplicates. For a task with questions 4, 7 and 9, answers to 9, 4 and 7 fit in any order,
  // while 4 and 7 alone do not.
  const questions = given.map(({ question }) => question);
  return taskType === 'practice_special'
    ? new Set(questions.map(({ examPoints }) => examPoints)).size === 1
    : questions.length === queIds.length && questions.every(({ id }) => queIds.includes(id));
}

/**
 * The practice is added first because the answers are stored with reference to it.
 */
function keepPractice(call: Call, bank: Bank, given: Given[], taskType: string): Practice {
  const practice = studyRecords(call).practices.add({
    ...practiceOf(call.owner(), call.text('sessionId'), bank, given, call.now),
    recordName: practiceRecordName(taskType),
  });
  keepAnswers(call, given, practice);
  return practice;
}

/** It tells which answers were stored, for a retry that sends others. */
const receiptOf = ({ id, reply: { report } }: Practice, given: Given[]) => ({
  total: report.allQueNum,
  correctCount: report.rightNum,
  doqueRecordId: id,
  answers: given.map(({ question, letter }) => ({ queId: question.id, userAnswer: letter })),
});

function handInTask(call: Call) {
  // Holds the plan's id and the task's place in the plan, in the order that taskOf and finishTask
  // take them.
  const place = readTaskTag(call.text('taskTag'));
  const task = taskOf(call, ...place, questionTypes);
  const bank = supervisedBank(task.subject);
  const given = readAnswers(call, bank);
  // Must precede keepPractice, so that answers to the wrong questions are refused before anything
  // is stored.
  if (!fitsTask(task, given)) unfit();
  const practice = keepPractice(call, bank, given, task.taskType);
  const receipt = receiptOf(practice, given);
  // The task keeps its time in minutes: 750 seconds become 12.5. possibleSeconds gets the plan's
  // id because its result, not the raw practice time, goes into the task.
  const result = {
    useTime: toTenths(possibleSeconds(call, place[0], practice.seconds) / 60),
    queNum: receipt.total,
    rightNum: receipt.correctCount,
    doqueRecordId: practice.id,
  };
  // Reads back what keepPractice has just stored, since the day that the task is credited to is
  // derived from the stored answers.
  const answers = studyRecords(call).answers.where({ practice: practice.id });
  finishTask(call, ...place, result, mainDayOf(answers));
  return receipt;
}

/**
 * Belongs to no day task, so it skips fitsTask and finishTask, and its questions may span several
 * exam points. It is stored under the record name of a special practice.
 */
function handInFreePractice(call: Call) {
  activeMember(call);
  const bank = supervisedBank(call.text('subject'));
  const given = readAnswers(call, bank);
  return receiptOf(keepPractice(call, bank, given, 'practice_special'), given);
}

/**
 * Both hand-ins run inside `call.once`, because carrying one out twice would add a second practice
 * with its answers.
 */
export default calls({
  'POST /api/AiSupervisorQue/special/recommendPoints': recommendedPoints,
  'POST /api/AiSupervisorQue/special/questions': questionsOfPoint,
  'POST /api/AiSupervisorQue/getAiSupervisorPracticeQuestions': questionsOfTask,
  'POST /api/AiSupervisorQue/submitAiSupervisorQueAnswers': (call) => call.once(() => handInTask(call)),
  'POST /api/AiSupervisorQue/submitAiQueAnswers': (call) => call.once(() => handInFreePractice(call)),
});
