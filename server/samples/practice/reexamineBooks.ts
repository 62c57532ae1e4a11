// What the sample student's books of the interview round and the certificates hold from before the last three months.
import { isObjectiveQuestion } from '@/questions/reexamine/question';
import { DateAddDay } from '@/utils/dateUtils';
import { banks, type Question } from '../../exam/banks/banks';
import { atTime, timeText } from '../../time';
import { answered } from './answering';
import { chance } from '../../chance';

const userOpenid = 'qrv100001';

const questions = banks.filter(({ classify }) => classify !== '考研初试').flatMap((bank) => bank.questions);

const longAgo = (now: Date, { id }: Question, round: number) =>
  timeText(atTime(DateAddDay(now, -100 - Math.floor(30 * chance(id, 6 + round))), 19 + round, id % 60));

/** Most objective questions went wrong once, twice or three times. Later practice has corrected some of them. */
export const sampleErrors = (now: Date) =>
  questions
    .filter((question) => isObjectiveQuestion(question) && question.id % 6 !== 0)
    .flatMap((question) =>
      Array.from({ length: 1 + Math.floor(3 * chance(question.id, 9) ** 2) }, (_, round) => ({
        userOpenid,
        queId: question.id,
        letter: answered(question, 0).letter,
        right: false,
        time: longAgo(now, question, round),
      })),
    );

export const sampleCollection = (now: Date) =>
  questions
    .filter(({ id }) => id % 3 !== 1)
    .map((question, place) => ({
      id: place + 1,
      userOpenid,
      bank: question.subject,
      queId: question.id,
      myAnswer: answered(question, 0.6).letter,
      errorNum: 0,
      createTime: longAgo(now, question, 0),
    }));
