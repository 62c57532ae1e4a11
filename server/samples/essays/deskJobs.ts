// The sample jobs of the essay desk: the orders that wait for a teacher, and the passed jobs behind pay and rankings.
import { passed, roborders, SYSTEM_ASSIGNED, waiting } from '@/features/essays/job';
import { settlements } from '@/features/essays/pay';
import type { Job } from '../../exam/essays/essayJobs';
import { furtherStudents } from '../accounts';
import type { Sample } from './essays';
import { sampleTeachers } from './essayTeachers';
import { essays } from './essayTexts';

/** The first nine of the further students are left out, so that they have no jobs but those in review. */
function student(index: number): Partial<Job> {
  const { userOpenid, nickName } = furtherStudents[9 + (index % 15)] ?? {};
  return { userOpenid, nickName };
}

const [ZHOU, GU, SHEN] = [0, 1, 2];

function teacher(place: number): Partial<Job> {
  const { tchOpenid, tchName } = sampleTeachers()[place] ?? {};
  return { tchOpenid, tchName, actualName: tchName };
}

const chinese = (index: number) => (index % 2 ? essays.bookshop : essays.prepared);

/** The jobs pass at `now`, so that they count for this year's ranking even on New Year's Day. */
const passedJobs = (now: Date, place: number, count: number, isSettlement: number): Sample[] =>
  Array.from({ length: count }, (_, index) => [
    400 + 30 * index + place,
    chinese(index),
    passed,
    { ...student(place + index), ...teacher(place) },
    { isSettlement, passedAt: now.getTime() },
  ]);

const ofOtherTeachers = (now: Date, counts: number[]) =>
  counts.flatMap((count, index) => passedJobs(now, SHEN + index, count, settlements.settled));

const untaken = { actualName: '', roborder: roborders.free };
const bySystem = { ...untaken, tchOpenid: SYSTEM_ASSIGNED, tchName: SYSTEM_ASSIGNED };
const unopened = { ...teacher(SHEN), ...untaken };

export const deskFineJobs = (now: Date): Sample[] => [
  [
    30,
    essays.prepared,
    waiting,
    { ...student(0), ...bySystem, userRemark: '第一次写论说文，请多指点结构。' },
  ],
  [12, essays.chart, waiting, { ...student(1), ...bySystem, userRemark: '想知道句式是否太单一。' }],
  [5, essays.bookshop, waiting, { ...student(2), ...bySystem, sysYear: '2022年真题' }],
  [50, essays.bookshop, waiting, { ...student(3), ...unopened, userRemark: '周末要模考，希望尽快批改。' }],
  [27, essays.letter, waiting, { ...student(4), ...unopened }],
  // This job can be grabbed only an hour from now.
  [23, essays.prepared, waiting, { ...student(5), ...unopened }],
  ...passedJobs(now, ZHOU, 2, settlements.settled),
  ...passedJobs(now, GU, 2, settlements.open),
  ...passedJobs(now, GU, 1, settlements.underWay),
  ...ofOtherTeachers(now, [7, 5, 3, 2, 2, 1, 1]),
];

export const deskSimpleJobs = (now: Date): Sample[] => [
  ...Array.from({ length: 13 }, (_, index): Sample => [
    40 - 3 * index,
    chinese(index),
    waiting,
    { ...student(index), sysYear: index === 12 ? '其他' : `${2026 - (index % 5)}年真题` },
  ]),
  [6, essays.prepared, waiting, { ...student(13), ...teacher(GU), sysYear: '2021年真题' }],
  ...passedJobs(now, ZHOU, 2, settlements.settled),
  ...passedJobs(now, GU, 2, settlements.underWay),
  ...ofOtherTeachers(now, [4, 8, 6, 1, 3, 1]),
];
