// What the sample student has done in the last three months: most of it for the entrance examination in management,
// a little of every other subject. The first chapters are done, the next ones begun, the last one untouched.
import { optionLetters, optionOf } from '@/questions/bank/question';
import type { Asked } from '@/questions/reexamine/question';
import { DateAddDay } from '@/utils/dateUtils';
import { banks, logicBank, mathBank, type Bank, type Question } from '../exam/banks';
import { answerOf, practiceOf, type Answer, type Given, type Practice } from '../exam/marking';
import { grouped } from '../grouped';
import { atTime } from '../time';
import { chance } from './chance';

const student = 'qrv100001';

const isMain = (bank: Bank) => bank === logicBank || bank === mathBank;

/** By chapter: how much of it was practised, and how likely an answer is right. */
const habits = [
  { covered: 1, skill: 0.9 },
  { covered: 0.9, skill: 0.55 },
  { covered: 0.6, skill: 0.8 },
  { covered: 0.4, skill: 0.7 },
];

const batchSize = 5;

interface Session {
  bank: Bank;
  at: Date;
  given: Given[];
}

/** Of several right letters one is forgotten, a single one is mistaken; words are the beginning of the reference. */
function answerTo(asked: Asked, isKnown: boolean, luck: number): string {
  const offered = optionLetters.filter((letter) => optionOf(asked, letter));
  if (offered.length === 0)
    return (asked.rightAnswer || asked.analysis).replace(/<.+?>/g, '').split(/[。；]/)[0] ?? '';
  if (isKnown) return asked.rightAnswer;
  if (asked.rightAnswer.length > 1) return asked.rightAnswer.slice(0, -1);
  const right = offered.findIndex((letter) => letter === asked.rightAnswer);
  return offered[(right + 1 + Math.floor((offered.length - 1) * luck)) % offered.length] ?? 'A';
}

function answered(question: Question, skill: number): Given {
  const answer = (asked: Asked) => answerTo(asked, chance(question.id, 3) < skill, chance(question.id, 4));
  const parts = question.subproblem?.map((asked) => ({ answerText: answer(asked), answerImage: '' }));
  return {
    question,
    letter: parts ? JSON.stringify(parts) : answer(question),
    seconds: Math.round(question.averageTime * (0.6 + 0.8 * chance(question.id, 5))),
  };
}

function batches(bank: Bank): Given[][] {
  const zeal = isMain(bank) ? 1 : 0.6;
  const chapters = grouped(bank.all, ({ chapter }) => chapter).slice(0, -1);
  return chapters.flatMap(([, questions], index) => {
    const { covered, skill } = habits[index] ?? { covered: 0, skill: 0 };
    const done = questions.slice(0, Math.ceil(questions.length * covered * zeal));
    const given = done.map((question) => answered(question, skill));
    return Array.from({ length: Math.ceil(done.length / batchSize) }, (_, batch) =>
      given.slice(batch * batchSize, (batch + 1) * batchSize),
    );
  });
}

/** The main subjects rarely at first, and of late almost every day; the others now and then, and not last. */
function daysAgo(bank: Bank, left: number, count: number): number {
  const share = left / count;
  return Math.floor(isMain(bank) ? left + 80 * share ** 6 : 2 + 6 * chance(bank.treeId) + 80 * share);
}

function sessions(bank: Bank, now: Date): Session[] {
  const all = batches(bank);
  return all.map((given, index) => {
    const seed = bank.treeId * 100 + index;
    const days = daysAgo(bank, all.length - 1 - index, all.length);
    const at =
      days === 0
        ? new Date(now.getTime() - 60_000 * Math.floor(10 + 200 * chance(seed)))
        : atTime(DateAddDay(now, -days), 7 + Math.floor(15 * chance(seed)), Math.floor(60 * chance(seed, 1)));
    return { bank, at, given };
  });
}

export function sampleHistory(now: Date): { practices: Practice[]; answers: Answer[] } {
  const practices: Practice[] = [];
  const answers: Answer[] = [];
  const all = banks.flatMap((bank) => sessions(bank, now));
  for (const { bank, at, given } of all.sort((one, other) => one.at.getTime() - other.at.getTime())) {
    const id = practices.length + 1;
    const practice = { id, ...practiceOf(student, `sample-${id}`, bank, given, at) };
    practices.push(practice);
    for (const one of given) {
      answers.push({ id: answers.length + 1, ...answerOf(one, student, practice.createTime, id) });
    }
  }
  return { practices, answers };
}
