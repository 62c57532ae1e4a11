/*
 * Asks the staff calls of a running service and checks who is admitted and which figures come
 * back. Each test gets its own service with a fixed clock, so counts taken before a change can be
 * compared with counts after it. Answers pass through the readers of the app's staff feature,
 * which ties these tests to the shapes that the app expects. Where a test needs new exams, it puts
 * them straight into the store and then looks at them through the calls.
 */
import { readPage } from '@/api/pages';
import { list, listOf, number, record } from '@/api/read';
import { readUserPlan } from '@/features/planner/userPlan';
import {
  readDailyCounts,
  readNamedStudent,
  readPaperStatistics,
  readRecentPaperErrors,
  readStudentExamTrend,
  readStudentExerciseCount,
  readStudentStudyTime,
} from '@/features/staff/staffViews';
import { readReexamineQuestion, reexamineTypes } from '@/questions/reexamine/question';
import { sum } from '@/utils/lists';
import { beforeEach, expect, it } from 'vitest';
import { accounts, removeAccount } from '../accounts';
import { askingAs } from '../asking';
import { recordOf } from '../exam/papers/mockMarking';
import { pastPapers } from '../exam/papers/mockPapers';
import { paperRecords } from '../exam/papers/paperRecords';
import { othersIn, type Paper } from '../catalogue/exams/papers';
import { createService, type Service } from '../service';

const [student, teacher, administrator, otherTeacher] = [
  '13800000001',
  '13800000002',
  '13800000003',
  '13800000006',
];
const [exam, plan] = ['/exam/api/exam', '/plan/api/plan'];
// It is still 8 March in UTC.
const now = new Date('2026-03-09T00:30+08:00');

let service: Service;
// Vitest runs the function returned here after the test, so every service is closed before the
// next one is created.
beforeEach(() => {
  service = createService({ now: () => now });
  return () => service.close();
});

/**
 * Gives the data alone and drops the code, so a refusal is not visible here. The tests about
 * admission call askingAs themselves.
 */
const read = async (phone: string, call: string, sent?: object) =>
  (await askingAs(service, phone)(call, sent)).data;

/**
 * Throws when the subject has no paper, so that a renamed subject fails with its name and not
 * later on an undefined id.
 */
function pastPaper(subject: string): Paper {
  const paper = pastPapers(now).find((one) => one.subject === subject);
  if (!paper) throw new Error(`There is no past paper of ${subject}.`);
  return paper;
}

/** Stores an exam of the student without samples, in which only the first `right` questions are answered. */
function sit(paper: Paper, right: number) {
  // An empty letter stands for a question left open. With `right` at 2, the questions at index 0
  // and 1 get their right answer and all later ones get ''.
  const given = paper.questions.map((question, index) => ({
    question,
    letter: index < right ? question.rightAnswer : '',
    images: [],
    seconds: 1,
  }));
  const taker = { userOpenid: 'qrv100005', nickName: '许念安' };
  // Goes past the calls and adds the record directly. The stored record is returned because its id
  // is needed to ask for the report.
  return service.store
    .of(paperRecords)
    .add(recordOf({ student: taker, paper, given, elapsedSeconds: 60, at: now }));
}

/**
 * Worked out while the file loads, because the table below needs the id before any service exists.
 * It depends on the clock alone.
 */
const paperId = pastPaper('管综数学').id;
const days = { startTime: '2026-03-04', endTime: '2026-03-08' };
const allStaff = [teacher, administrator, otherTeacher];

// Each row names the complete list of those admitted. Whoever is missing from it must get 403,
// which includes the student in every row. The row without a userOpenid admits nobody, not even
// the teacher who is admitted with one.
it.each<[string, object, string[]]>([
  [`GET ${exam}/paper/wechat/getMockExamData/${paperId}`, {}, allStaff],
  [`GET ${exam}/paper/calMockExamData/${paperId}`, {}, allStaff],
  [`GET ${exam}/userTest/calPaperRankByOverallIsUp`, { paperId }, allStaff],
  [`POST ${exam}/queSelectReexamination/pageByItems/1/8`, {}, allStaff],
  [`POST ${exam}/queSubjectivityReexamination/pageByItems/1/8`, {}, allStaff],
  [`GET ${plan}/connectStuTch/getStusByTchOpenid/qrv100002`, {}, [teacher]],
  [`GET ${plan}/userPlan/getTimePeriodData`, { stuOpenid: 'qrv100001' }, [teacher, administrator]],
  [`GET ${exam}/userTest/twoTestByOpenid`, { userOpenid: 'qrv100005' }, [teacher]],
  [`GET ${exam}/userTest/twoTestByOpenid`, {}, []],
  [`GET ${exam}/userTest/getStuTestData`, { userOpenid: '13800000109qrv' }, [administrator]],
  ['GET /system/api/sys/user/getAddedCount', days, [administrator]],
  [`GET ${plan}/connectStuTch/getMatchedCount`, days, [administrator]],
  [`GET ${plan}/userPlan/getStudyTimeOfTD`, {}, [administrator]],
  [`GET ${exam}/userChapRecord/getInterExerciseData`, {}, [administrator]],
])('admits to %s %j only %j', async (call, sent, admitted) => {
  for (const phone of [student, ...allStaff]) {
    const { code } = await askingAs(service, phone)(call, sent);
    // The phone is compared along with the code, so that a failure tells which of the four
    // accounts it was.
    expect([phone, code]).toEqual([phone, admitted.includes(phone) ? 200 : 403]);
  }
});

it('agrees with the ranking and a report, and counts a new taker with her right answers', async () => {
  const paper = pastPaper('管综综合');
  const statistics = async () =>
    readPaperStatistics(await read(teacher, `GET ${exam}/paper/wechat/getMockExamData/${paper.id}`));
  // Has to be read before the new exam is stored, because the checks below rest on the difference
  // between the two answers.
  const before = await statistics();
  const { id } = sit(paper, 2);
  const after = await statistics();

  // Read as the account that sit stored the exam for. With only two right answers she has the
  // lowest score, so her own score must equal the minimum in the statistics.
  const report = await read('13800000005', `GET ${exam}/userTest/getUserTestDetailById/${id}`);
  const [best] = list(
    await read(student, `GET ${exam}/userTest/list50UpDataByPaperId`, { paperId: paper.id }),
  );
  expect(report).toMatchObject({ examUserNums: after.testCount, paperScore: after.minScore });
  expect(best).toMatchObject({ paperScore: after.maxScore });
  expect(after.testCount).toBe(before.testCount + 1);
  // selData counts the right answers to each question. The new taker adds one to the first two
  // counts and nothing to the other 53 of the 55 questions.
  const added = after.selData.map((right, index) => right - number(before.selData[index]));
  expect(added).toEqual([1, 1, ...Array<number>(53).fill(0)]);

  // Right answers times the points of their question, summed over the paper, must give the same
  // total as the scores of the other takers. The counts from before are used, since the new taker
  // is not among those others. The ratio may be off by less than 0.005.
  const points = sum(before.selData.map((right, index) => right * number(paper.questions[index]?.score)));
  expect(points / sum(othersIn(paper).map(({ selectScore }) => selectScore))).toBeCloseTo(1, 2);
  expect(await askingAs(service, teacher)(`GET ${exam}/paper/calMockExamData/7`)).toMatchObject({
    code: 404,
  });
});

it('splits all nine types over the two banks, and filters by a part of the chapter or by id', async () => {
  const pageOf = async (bank: string, filter: object, page: number) =>
    readPage(
      await read(teacher, `POST ${exam}/${bank}/pageByItems/${page}/100`, filter),
      readReexamineQuestion,
    ).records;
  // Three pages of 100 are fetched, so a bank is covered completely only up to 300 questions.
  const browse = async (bank: string, filter: object) =>
    (await Promise.all([1, 2, 3].map((page) => pageOf(bank, filter, page)))).flat();
  const typesIn = async (bank: string) => new Set((await browse(bank, {})).map(({ queType }) => queType));
  // The split relies on the order of reexamineTypes: the first four types belong to the selection
  // bank, the remaining five to the other one.
  const titles = reexamineTypes.map(({ title }) => title);
  expect(await typesIn('queSelectReexamination')).toEqual(new Set(titles.slice(0, 4)));
  expect(await typesIn('queSubjectivityReexamination')).toEqual(new Set(titles.slice(4)));

  // The filter is spread last, so a test can replace the subject, as the one with 审计 does.
  const objective = (filter: object) => browse('queSelectReexamination', { subject: '财务会计', ...filter });
  // A part of the chapter's name is enough, and an empty queId must not filter anything out.
  expect(new Set((await objective({ chapter: '总', queId: '' })).map(({ chapter }) => chapter))).toEqual(
    new Set(['总论']),
  );
  expect(await objective({ queId: ' 410001 ' })).toMatchObject([{ id: 410001 }]);
  // The filters apply together: the question exists, but not in this subject. An id that is no
  // number finds nothing either, and does not fall back to the whole bank.
  expect(await objective({ queId: '410001', subject: '审计' })).toEqual([]);
  expect(await objective({ queId: 'x' })).toEqual([]);
});

it('gives the plans from the start of a period up to its end, without the end', async () => {
  // The period runs from midnight to midnight in China, so 4 and 5 March lie inside it and 6 March
  // begins exactly at its excluded end.
  const period = {
    startTime: Date.parse('2026-03-04T00:00+08:00'),
    endTime: Date.parse('2026-03-06T00:00+08:00'),
  };
  const plans = await read(teacher, `GET ${plan}/userPlan/getTimePeriodData`, {
    stuOpenid: 'qrv100004',
    ...period,
  });
  expect(listOf(readUserPlan)(plans).map(({ planDate }) => planDate)).toEqual(['2026/03/04', '2026/03/05']);
});

it('follows the weekly tests of one subject, and lists the wrong answers of the two latest exams', async () => {
  const trend = (userOpenid: string, paperName: string) =>
    read(teacher, `GET ${exam}/userTest/getStuTestData`, { userOpenid, paperName });
  const logic = readStudentExamTrend(await trend('qrv100004', '管综逻辑'));
  // The change compares the last two tests: 48 - 36 = 12. The rank is expected to change the other
  // way, below zero, as the score rises.
  expect(logic).toMatchObject({ scoreList: [32, 40, 36, 48], scoreChange: 12 });
  expect(logic.rankChange).toBeLessThan(0);
  expect(await trend('qrv100004', '管综数学')).toMatchObject({ scoreChange: -9 });
  expect(await trend('qrv100001', '管综逻辑')).toBeNull();

  // All three exams get the same time, so the order of adding decides which two are the latest:
  // 管综综合 and 管综数学. The newest comes first and has no wrong answer, hence the empty list before the
  // two missed questions.
  sit(pastPaper('管综逻辑'), 29);
  sit(pastPaper('管综综合'), 53);
  sit(pastPaper('管综数学'), 25);
  // With a single test there is nothing to compare, so both changes are 0.
  expect(await trend('qrv100005', '管综数学')).toMatchObject({
    rankList: [1],
    scoreChange: 0,
    rankChange: 0,
  });
  const errors = await read(teacher, `GET ${exam}/userTest/twoTestByOpenid`, { userOpenid: 'qrv100005' });
  const missed = pastPaper('管综综合').questions.slice(53, 55);
  expect(listOf(readRecentPaperErrors)(errors).map(({ errorQueSelect }) => errorQueSelect)).toEqual([
    [],
    missed.map(({ id, subject, chapter, section }) => ({ id, subject, chapter, section })),
  ]);
});

it('counts students and links by their day in China, and forgets a deleted student', async () => {
  const range = { startTime: '2026-02-01', endTime: '2026-03-09' };
  const counts = async (path: string) =>
    readDailyCounts(await read(administrator, `GET ${path}`, range)).counts;
  const added = await counts('/system/api/sys/user/getAddedCount');
  // Both ends of the range count: 28 days of February and 9 of March make 37. The last entry is 9
  // March, which has begun in China but not yet in UTC.
  expect([added.length, added.at(0), added.at(-1), sum(added)]).toEqual([37, 0, 3, 27]);
  expect(sum(await counts(`${plan}/connectStuTch/getMatchedCount`))).toBe(15);

  // Removing the account must also remove its links, which takes the total from 15 to 13.
  for (const account of service.store.of(accounts).where({ userOpenid: 'qrv100004' }))
    removeAccount(service.store, account);
  expect(sum(await counts(`${plan}/connectStuTch/getMatchedCount`))).toBe(13);
  const students = await read(teacher, `GET ${plan}/connectStuTch/getStusByTchOpenid/qrv100002`);
  expect(listOf(readNamedStudent)(students).map(({ stuName }) => stuName)).toEqual(['林知夏', '许念安']);
});

// A range may span one year at most, and one day more is refused. Start and end may be the same
// day, but not reversed, and 30 February is refused as no real date.
it.each([
  ['2025-03-08', '2026-03-08', 200],
  ['2025-03-07', '2026-03-08', 400],
  ['2026-03-08', '2026-03-08', 200],
  ['2026-03-08', '2026-03-07', 400],
  ['2026-02-30', '2026-03-07', 400],
])('answers the range from %s to %s with %i', async (startTime, endTime, code) => {
  const ask = askingAs(service, administrator);
  expect(await ask('GET /system/api/sys/user/getAddedCount', { startTime, endTime })).toMatchObject({ code });
});

it('lists every student with the finished minutes of three days and the totals of questions, smallest first', async () => {
  const task = (taskFinishTime: number, finish: boolean) => ({
    taskName: `任务${taskFinishTime}`,
    startTime: '08:00',
    taskType: 0,
    taskFinishTime,
    finish,
  });
  // Each number of minutes is a power of two, so the sum shows which days were counted. The result
  // 6 is 2 + 4, from 7 and 9 March. The 1 lies before the three days, the 8 is tomorrow's, and the
  // 16 of the unfinished tasks would show as well.
  for (const [planDate, minutes] of Object.entries({
    '2026/03/06': 1,
    '2026/03/07': 2,
    '2026/03/09': 4,
    '2026/03/10': 8,
  }))
    await read('13800000005', `POST ${plan}/userPlan/add`, {
      planDate,
      stuAllgoal: [task(minutes, true), task(16, false)],
    });
  const students = service.store.of(accounts).where({ userType: 4 }).length;
  const times = listOf(readStudentStudyTime)(
    await read(administrator, `GET ${plan}/userPlan/getStudyTimeOfTD`),
  );
  expect(times).toHaveLength(students);
  expect(times.at(0)).toMatchObject({ studyTime: 0 });
  // The list is sorted from the smallest on, so find stops at the first student who has studied at
  // all.
  expect(times.find(({ studyTime }) => studyTime > 0)).toEqual({
    stuOpenid: 'qrv100005',
    stuName: '许念安',
    studyTime: 6,
  });

  const counts = listOf(readStudentExerciseCount)(
    await read(administrator, `GET ${exam}/userChapRecord/getInterExerciseData`),
  );
  // The student's own total comes from a different call, and the staff list must agree with it.
  const own = record(await read(student, `GET ${exam}/userChapData/getAccumulateDoQue`));
  expect(counts).toHaveLength(students);
  expect(counts.at(0)).toMatchObject({ sumNumber: 0 });
  expect(counts.at(-1)).toMatchObject({ stuOpenid: 'qrv100001', sumNumber: own.totalQueNum });
  for (const row of counts.slice(0, -1))
    expect(row.logicNumber + row.math199Number + row.math396Number).toBe(row.sumNumber);
});
