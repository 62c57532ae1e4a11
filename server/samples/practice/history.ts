// What the sample student has done in the last three months: most of it for the entrance examination in management,
// a little of every other subject. The first chapters are done, the next ones begun, the last one untouched.
// Ten further students have a few recent practices, which fill the staff's list of question counts.
import { DateAddDay, formatTime2 } from '@/utils/dateUtils';
import { grouped } from '@/utils/lists';
import { banks, economicsBank, logicBank, mathBank, type Bank } from '../../exam/banks/banks';
import { answerOf, practiceOf, type Answer, type Given, type Practice } from '../../exam/practice/marking';
import { reexamineBank, sheetQuestions } from '../../exam/reexamine/reexamineBanks';
import { atTime } from '../../time';
import { answered } from './answering';
import { chance } from '../../chance';
import { schoolPapers } from '../../catalogue/exams/schoolPapers';
import { activeStudents } from '../planner/tutorLinks';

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
  /** The main sample student when it is absent. */
  userOpenid?: string;
  bank: Bank;
  at: Date;
  given: Given[];
  /** Where it is no practice of a chapter. */
  particulars?: Partial<Pick<Practice, 'type' | 'schoolExamId' | 'recordName'>>;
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

/** The first chapter of the book on accounting, answered on its sheet. */
function scannedSheet(now: Date): Session {
  const bank = reexamineBank('财务会计');
  const given = sheetQuestions(bank, '总论').map((question) =>
    answered(question, bank.questions.includes(question) ? 0.9 : 0.6),
  );
  return { bank, at: atTime(DateAddDay(now, -12), 21, 10), given, particulars: { type: 1 } };
}

/** The third of the schools' papers. */
const satPapers = (now: Date): Session[] =>
  schoolPapers.slice(2, 3).map(({ id, paperName, questions }) => ({
    bank: reexamineBank('成本与管理会计'),
    at: atTime(DateAddDay(now, -11), 20, 30),
    given: questions.map((question) => answered(question, 0.7)),
    particulars: { type: 2, schoolExamId: id, recordName: paperName },
  }));

/** Each of the further students has done the first batches of a few banks, during the last three days. */
const furtherSessions = (now: Date): Session[] =>
  activeStudents.flatMap(({ userOpenid }, index) =>
    [logicBank, mathBank, economicsBank].flatMap((bank) =>
      batches(bank)
        .slice(0, Math.floor((isMain(bank) ? 1 : 0) + 3 * chance(index, bank.treeId)))
        .map((given, batch) => ({
          userOpenid,
          bank,
          given,
          at: atTime(DateAddDay(now, batch - 3), 19, index),
        })),
    ),
  );

const oldestFirst = (sessions: Session[]) =>
  sessions.toSorted((one, other) => one.at.getTime() - other.at.getTime());

export function sampleHistory(now: Date): { practices: Practice[]; answers: Answer[] } {
  const practices: Practice[] = [];
  const answers: Answer[] = [];
  const own = [...banks.flatMap((bank) => sessions(bank, now)), scannedSheet(now), ...satPapers(now)];
  const all = [own, furtherSessions(now)].flatMap(oldestFirst);
  for (const { userOpenid = student, bank, at, given, particulars } of all) {
    const id = practices.length + 1;
    const practice = { id, ...practiceOf(userOpenid, `sample-${id}`, bank, given, at), ...particulars };
    practices.push(practice);
    for (const one of given) {
      answers.push({ id: answers.length + 1, ...answerOf(one, userOpenid, formatTime2(at), practice) });
    }
  }
  return { practices, answers };
}
