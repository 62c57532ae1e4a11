// A question's statistics over all students: its sample figures plus every answer that the service has judged since.
import type { Call } from '../../call';
import { kind, type Stored } from '../../records';
import type { Question } from './banks';

interface Tally extends Stored {
  queId: number;
  answerNum: number;
  rightNum: number;
  seconds: number;
}

const tallies = kind<Tally>('questionTally', undefined, ['queId']);

export function countAnswer(call: Call, queId: number, right: boolean, seconds: number): void {
  const kept = call.records(tallies);
  const before = kept.find({ queId }) ?? kept.add({ queId, answerNum: 0, rightNum: 0, seconds: 0 });
  kept.change(before.id, {
    answerNum: before.answerNum + 1,
    rightNum: before.rightNum + Number(right),
    seconds: before.seconds + seconds,
  });
}

/** Adds the current statistics to the questions. Use it for every question that is sent to a student. */
export function withStatistics<Asked extends Question>(call: Call, questions: Asked[]): Asked[] {
  const counted = new Map(
    call
      .records(tallies)
      .where()
      .map((tally) => [tally.queId, tally]),
  );
  return questions.map((question) => {
    const tally = counted.get(question.id);
    if (!tally) return question;
    const answerNum = question.answerNum + tally.answerNum;
    const rightNum = question.rightNum + tally.rightNum;
    const averageTime = Math.round((question.averageTime * question.answerNum + tally.seconds) / answerNum);
    return {
      ...question,
      answerNum,
      rightNum,
      averageTime,
      accuracy: Number((rightNum / answerNum).toFixed(4)),
    };
  });
}
