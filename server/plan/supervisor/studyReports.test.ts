/*
 * Tests the supervisor's plans, reports, reviews and settings from outside, by sending requests to
 * a service whose clock the tests set. Before each test a new service starts on a Sunday
 * afternoon, and two members ask it: a student with a sample history and a newcomer without one.
 * Asking for a day's plan also creates it, so the helpers that look up a task make the plan on the
 * way, and later reports build on the plans that were asked for. Time moves by assigning `now`,
 * which the service reads through a function. Answers from other days are written straight into
 * the store.
 */
import { list, number, record } from '@/api/read';
import { readDayPlanReply } from '@/features/supervisor/dayTask';
import { readKnowGraph } from '@/features/supervisor/knowledge';
import {
  readLessonNames,
  readMonthCheckIn,
  readStageFigures,
  readStageWeek,
} from '@/features/supervisor/reports';
import { DateAddDay, formatTime1, readDate } from '@/utils/dateUtils';
import { sum } from '@/utils/lists';
import { beforeEach, expect, it } from 'vitest';
import { askingAs, type Ask } from '../../asking';
import { answerCounts } from '../../exam/study/answerCounts';
import { studyRecords } from '../../exam/study/studyData';
import { createService, type Service } from '../../service';
import { supervisedBank } from './aiCourses';
import { members } from './members';
import { questionsOn } from './progress';

const root = '/plan/api/aiSupervisor';
let now: Date;
let service: Service;
let student: Ask;
let newcomer: Ask;

beforeEach(() => {
  // On a Sunday the plan has review tasks.
  now = readDate('2026-03-15 13:00');
  service = createService({ now: () => now });
  student = askingAs(service, '13800000001');
  newcomer = askingAs(service, '13800000005');
});

const pass = (ms: number) => (now = new Date(now.getTime() + ms));
/**
 * Hands back the data alone, so a refusal does not show here. Tests that look at the code call
 * `ask` itself.
 */
const get = async (ask: Ask, path: string, sent?: object) => (await ask(`GET ${root}/${path}`, sent)).data;
/**
 * The default is evaluated at each call, so the plan asked for is that of the current `now`, also
 * after a test has moved it.
 */
const today = async (ask: Ask, date = now) =>
  readDayPlanReply(await get(ask, 'dayTask/generateDayTask', { planDate: formatTime1(date) }));

async function taskOf(ask: Ask, type: string) {
  const { id, taskList } = (await today(ask)).dayTask;
  const task = taskList.find(({ taskType }) => taskType === type);
  // The plan's id goes in last and replaces any id of the task, because the reports name a task by
  // its plan and its place in it. If the plan has no task of the type, only the plan's id is left.
  return { ...task, id };
}

/**
 * `sent` is spread after the task, so a test can override what the plan says about it.
 */
const report = async (ask: Ask, call: string, type: string, sent: object = {}) =>
  ask(`POST ${root}/dayTask/${call}`, { ...(await taskOf(ask, type)), ...sent });

it('counts repeated reports once, and tells the same figures in every report', async () => {
  const watch = async (useTime: number) =>
    (await report(newcomer, 'updateLiveData', 'live', { useTime })).data;
  // The video has not been opened yet, so there is no time that could be counted. A minute after
  // it has been opened the same report is accepted.
  expect(await watch(500)).toBe(false);
  await get(newcomer, 'dayTask/getVideoInfoById', { taskTag: (await taskOf(newcomer, 'live')).taskTag });
  pass(60_000);
  expect(await watch(500)).toBe(true);
  // The clock has not moved since the last report, so there is nothing new to count.
  expect(await watch(1)).toBe(false);
  pass(60_000);
  expect(await watch(1)).toBe(true);
  // One session reports its running total. The 20, 20 and 25 add up to 25 minutes, not to 65.
  for (const useTime of [20, 20, 25]) {
    pass(20 * 60_000);
    await report(newcomer, 'updateNoteData?sessionId=a', 'note', { useTime });
  }
  // Of the 9999 minutes 180 are counted, as many as the clock has moved on, and the -5 of session
  // c adds nothing. With the 25 of session a the note has 205.
  pass(180 * 60_000);
  await report(newcomer, 'updateNoteData?sessionId=b', 'note', { useTime: 9999 });
  await report(newcomer, 'updateNoteData?sessionId=c', 'note', { useTime: -5 });
  pass(3 * 60_000);
  // The same session corrects its own text. Its 3 minutes count once, and the list of reviews
  // further down holds the second text only.
  for (const reviewContent of ['初稿', '改过'])
    await report(newcomer, 'updateReviewData?sessionId=d', 'weekly_review', { useTime: 3, reviewContent });
  const fromElsewhere = await report(newcomer, 'updateReviewData?sessionId=e', 'weekly_review', {
    reviewContent: '另一部手机',
  });
  expect(fromElsewhere.code).toBe(409);

  // 205 minutes for the note, 2 for the lesson and 3 for the review make 210. These are also the
  // three completed tasks.
  expect((await today(newcomer)).dayTask.learningData).toMatchObject({
    actualDurationMin: 210,
    completedTaskCount: 3,
  });
  expect(await get(newcomer, 'user/getOneByUserOpenid')).toMatchObject({ noteOrganizeNum: 3 });
  // The practice tab counts the same minutes, and the 我的 tab offers the lesson's course.
  const ofToday = { userOpenid: 'qrv100005', studyDate: '2026-03-15' };
  expect(await newcomer('GET /exam/api/exam/studyRecord/getByStudyDate', ofToday)).toMatchObject({
    data: { learnTime: 210 },
  });
  expect(await newcomer('GET /plan/api/teach/userLookRecord/getByUserOpenid/qrv100005')).toMatchObject({
    data: { courseId: 201, courseSection: '整除与余数', schedule: 0.04, isSupervised: true },
  });
  expect((await newcomer(`POST ${root}/knowReview/pageByItems/1/12`)).data).toMatchObject({
    records: [{ reviewContent: '改过', subject: '数学', weekDate: '2026-03-15' }],
  });
  // The note belongs to neither subject: 数学 has the 2 minutes of the lesson and the 3 of the
  // review, and two of the three finished tasks.
  expect(await get(newcomer, 'dayTask/stage/getUserCurrentStageData')).toMatchObject({
    mathData: { studyTimeMin: 5, finishTaskCount: 2 },
    weekPlan: {
      finishTaskCount: 3,
      mathFinishTaskCount: 2,
      mathFinishedLessonCount: 1,
      logicFinishedLessonCount: 0,
    },
  });
  // The Monday is sent although all the work was done on the Sunday, so the reply must cover the
  // whole week.
  const week = { subject: '数学', queryDate: '2026/03/09' };
  expect(await get(newcomer, 'dayTask/getUserWeekTaskFinishInfo', week)).toMatchObject({
    totalActualDurationMin: 5,
    historyReviewCount: 1,
  });
  expect(await get(newcomer, 'punchData/getCurrentMonthContinueDays', { today: '2026/03/15' })).toEqual({
    continueDays: 1,
    taskNum: 3,
    punchDates: ['2026/03/15'],
  });
  // Matches any text that is not empty. The ranking is asked for by the other member, so the
  // figures have to agree there too.
  const nickName: unknown = expect.stringMatching(/./);
  expect(await get(student, 'rank/studyTime')).toContainEqual({ nickName, studyTimeMin: 210 });
  expect(await get(student, 'rank/finishTask')).toContainEqual({ nickName, finishTaskCount: 3 });
});

it('counts the minutes and the practice that a phone sends late on the day on which she studied', async () => {
  now = readDate('2026-03-15 23:00');
  // The tasks are fetched before the clock moves, as `taskOf` would otherwise return those of the
  // next day's plan.
  const [lesson, note] = [await taskOf(newcomer, 'live'), await taskOf(newcomer, 'note')];
  const practice = await taskOf(newcomer, 'practice_match');
  const practices = 'POST /exam/api/AiSupervisorQue';
  await get(newcomer, 'dayTask/getVideoInfoById', { taskTag: lesson.taskTag });
  now = readDate('2026-03-16 08:00');
  const send = (call: string, task: object, useTime: number, endedAt: string) =>
    newcomer(`POST ${root}/dayTask/${call}`, { ...task, useTime, endedAt: readDate(endedAt).getTime() });
  await send('updateLiveData', lesson, 30, '2026-03-15 23:40');
  // The same stretch is sent again with a higher total, so 35 minutes count and not 65.
  await send('updateLiveData', lesson, 35, '2026-03-15 23:40');
  await send('updateNoteData?sessionId=a', note, 25, '2026-03-16 00:10');
  // One stretch of ten minutes, sent with every question of the practice. It must count once and
  // not once per question.
  const studied = [readDate('2026-03-15 22:50'), readDate('2026-03-15 23:00')].map((at) => at.getTime());
  const asked = await newcomer(`${practices}/getAiSupervisorPracticeQuestions`, practice);
  const questions = list(record(asked.data).questions).map((question) => number(record(question).id));
  await newcomer(`${practices}/submitAiSupervisorQueAnswers`, {
    taskTag: practice.taskTag,
    answers: questions.map((queId) => ({ queId, userAnswer: 'A' })),
    studied: Object.fromEntries(questions.map((queId) => [queId, [studied]])),
  });
  const minutesOn = async (studyDate: string) =>
    (await newcomer('GET /exam/api/exam/studyRecord/getByStudyDate', { studyDate })).data;
  // The lesson gives 35 minutes, the practice 10, and the note, which ended at 00:10 after 25
  // minutes, the 15 before midnight. The other 10 fall on the next day.
  expect(await minutesOn('2026-03-15')).toMatchObject({ learnTime: 60 });
  expect(await minutesOn('2026-03-16')).toMatchObject({ learnTime: 10 });
  const { dayTask } = readDayPlanReply(
    await get(newcomer, 'dayTask/getUserDayTask', { planDate: '2026/03/15' }),
  );
  expect(dayTask.learningData).toMatchObject({ actualDurationMin: 60, completedTaskCount: 3 });
  // The ten minutes after midnight do not make the 16th a day of the calendar.
  expect(await get(newcomer, 'punchData/getCurrentMonthContinueDays', { today: '2026/03/16' })).toMatchObject(
    { punchDates: ['2026/03/15'] },
  );
});

it('refuses a task of another kind or owner, the reviews of others, and closed members', async () => {
  const hers = await taskOf(student, 'note');
  const refusals = [
    await report(student, 'updateLiveData', 'note'),
    await report(student, 'updateNoteData', 'live'),
    await report(student, 'updateReviewData', 'note', { reviewContent: '复盘' }),
    await newcomer(`POST ${root}/dayTask/updateNoteData`, hers),
    await newcomer(`GET ${root}/knowReview/getById/1`),
    await askingAs(service, '13800000004')(`GET ${root}/rank/studyTime`),
    await student(`GET ${root}/knowGraphOriginal/getUserKnowledgeGraph`, { courseId: 204 }),
    await student(`GET ${root}/dayTask/stage/getUserHistoryStageData`, { stage: 'C' }),
  ];
  // The codes stand in the order of the requests. A task of the wrong kind gives 404; a task or
  // review of someone else and the closed member give 403. The last two are a course that the
  // student gets no graph for and a stage that has not begun.
  expect(refusals.map(({ code }) => code)).toEqual([404, 404, 404, 403, 403, 403, 404, 404]);
});

// The number says for how many days after the change the course stays open: 0 closes it at once, 7
// leaves it open on days 0 to 6 and closed on day 7.
it.each([
  ['the membership is closed', { isVip: 0 }, 0],
  ['a week after it was unbound, because plans with its lessons are left', { subjectDaos: [] }, 7],
])('opens a bound course without an enrolment until %s', async (_, change, days) => {
  // Makes a plan with the course's lessons, on which the second case depends once the course is
  // unbound.
  await today(student);
  const codes = async () => [
    (await student('GET /plan/api/teach/courseList/getUserCourseById', { id: 203 })).code,
    (await student('GET /plan/api/teach/courseVideo/getBjyOnDemandToken', { videoId: 'video-203-1-0-0' }))
      .code,
  ];
  expect(await codes()).toEqual([200, 200]);
  // Shows that the access above does not come from an enrolment.
  expect((await student('GET /plan/api/teach/userEntry/getUserRecord', { courseId: 203 })).data).toBeNull();
  service.store.of(members).change(1, change);
  const start = now;
  // Each day is counted from `start`, because `now` itself is replaced in every round.
  for (let day = 0; day <= 7; day++) {
    now = DateAddDay(start, day);
    expect(await codes()).toEqual(day < days ? [200, 200] : [403, 403]);
  }
});

it('announces a finished stage on later days too, until its summary has been fetched', async () => {
  expect(await today(student)).toMatchObject({ stageChanged: true, oldStage: 'A', newStage: 'B' });
  now = DateAddDay(now, 1);
  // Seeing the announcement is not enough to end it. Only the request for the summary in the next
  // line does that.
  expect((await today(student)).stageChanged).toBe(true);
  expect(await get(student, 'dayTask/review/stage', { lastStage: 'A' })).toMatch(/^A阶段安排了\d+项任务/);
  expect((await today(student)).stageChanged).toBe(false);
});

it('takes only the listed settings, and plans the next day with them', async () => {
  const update = (sent: object) => newcomer(`POST ${root}/user/updateByIdToUser`, { id: 3, ...sent });
  const before = (await today(newcomer)).dayTask.taskList;
  // Each entry must be refused by itself. The last one replaces the newcomer's own id, 3, by that
  // of another member.
  const unlisted = [{ studyIntensity: 4 }, { superviseTime: '03:00' }, { remindUnfinish: 2 }, { id: 1 }];
  for (const sent of unlisted) expect((await update(sent)).code).toBeGreaterThanOrEqual(400);
  // Here the request succeeds, but of the four values only the intensity is taken. The others come
  // back as they were.
  expect(
    (await update({ studyIntensity: 3, isVip: 0, currentStage: 'D', noteOrganizeNum: 9 })).data,
  ).toMatchObject({
    studyIntensity: 3,
    isVip: 1,
    currentStage: 'A',
    noteOrganizeNum: 0,
  });
  await get(newcomer, 'user/updateUserCourseMode', { id: 3, mode: 1 });
  // The plan of the day is already stored, so the new settings must leave it as it is.
  expect((await today(newcomer)).dayTask.taskList).toEqual(before);

  now = DateAddDay(now, 1);
  expect((await today(newcomer)).dayTask.taskList.length).toBeGreaterThan(before.length);
  const { taskName, taskTag } = await taskOf(newcomer, 'live');
  const asked = { currentTime: formatTime1(now), courseIds: '[201]' };
  expect(readLessonNames(await get(student, 'dayTask/aiCourse/latestLive', asked))).toEqual([
    { subject: '数学', taskName },
  ]);
  const lesson = () => get(newcomer, 'dayTask/getVideoInfoById', { taskTag });
  // The same tag is asked for on the day of the lesson and on the day after. The video data
  // differ, while the end time stays that of the lesson's day.
  expect(await lesson()).toMatchObject({
    videoInfo: { stuCode: 'qrv201k3' },
    endTime: '2026-03-16 23:59:59',
  });
  now = DateAddDay(now, 1);
  expect(await lesson()).toMatchObject({ videoInfo: { sessionId: '2' }, endTime: '2026-03-16 23:59:59' });
});

/** Stores answers of the newcomer to the first questions on an exam point. */
function answer(point: string, day: string, verdicts: boolean[] | 'all') {
  // The verdicts go to the questions by position: [true, false] answers the first right and the
  // second wrong, and leaves the rest open.
  for (const [index, { id }] of questionsOn(supervisedBank('数学'), [point]).entries()) {
    const right = verdicts === 'all' || verdicts[index];
    const given = {
      userOpenid: 'qrv100005',
      bank: '数学',
      queId: id,
      letter: 'A',
      seconds: 1,
      day,
      arrivedOn: day,
    };
    // Compared with undefined, since a wrong answer is false and must be stored.
    if (right === undefined) continue;
    studyRecords(service).answers.add({ ...given, right });
    // The answer is entered in the daily counts as well, from which the weekly text about her own
    // practice is made. With only one of the two records the reports would disagree.
    service.store.of(answerCounts).add({ ...given, queNum: 1, judged: 1, right: Number(right) });
  }
}

it('calls a point mastered only when most of its questions are done', async () => {
  const graph = async () =>
    readKnowGraph(await get(newcomer, 'knowGraphOriginal/getUserKnowledgeGraph', { courseId: 201 }));
  const levels = [];
  // The rounds build on each other, and the first question is answered again in each. After the
  // third round one of two is right, which lowers the level; the last round answers all of them
  // right.
  for (const verdicts of [[], [true], [true, false], 'all'] as const) {
    answer('整数与余数', '2026-03-15', verdicts === 'all' ? verdicts : [...verdicts]);
    levels.push((await graph()).sections[0]?.items[0]?.tag);
  }
  expect(levels).toEqual(['未掌握', '熟练应用', '基础理解', '已掌握']);
  const { masteredCount, sections } = await graph();
  expect([masteredCount, sections.length, sections.at(-1)?.items]).toEqual([1, 26, []]);
});

it('reports a past stage and its weeks as they stood then', async () => {
  await today(newcomer);
  // The plan of 2026-03-15 puts the first Monday on 2026-03-09, so stage A ends on 2026-04-05.
  // These two wrong answers lie before it, and the answers of 2026-04-06 already belong to stage
  // B.
  answer('整数与余数', '2026-03-08', [false, false]);
  answer('整数与余数', '2026-03-15', [true]);
  answer('整数与余数', '2026-04-06', 'all');
  now = readDate('2026-04-13 13:00');
  newcomer = askingAs(service, '13800000005');
  service.store
    .of(members)
    .change(3, { subjectDaos: [{ subject: '数学', courseId: 201, mode: 0, lastTaskTag: 0 }] });

  // By the end of stage A the first question had been corrected and the second was still wrong,
  // hence 50. The right answers given a day later must not show.
  const past = await get(newcomer, 'dayTask/stage/getUserHistoryStageData', { stage: 'A' });
  expect(readStageFigures(past)).toMatchObject({
    stageProgress: 100,
    mathData: { abilityRate: 50 },
    logicData: undefined,
  });
  expect(readStageWeek(past).weekPlan).toBeUndefined();
  expect(await get(newcomer, 'dayTask/stage/getUserCurrentStageData')).toMatchObject({
    stageProgress: 25,
    mathData: { abilityRate: 100 },
  });
  // The week starts from the two wrong answers, so from 0, and the correction on 2026-03-15 lifts
  // it to 50. That is still below the target of 60.
  expect(
    await get(newcomer, 'dayTask/stage/getUserWeekPlanAndSummary', { weekStart: '2026-03-09' }),
  ).toMatchObject({
    mathWeekSummary: [{ baseRate: 0, currentRate: 50, rateChange: 50 }],
    weekPlan: {
      mathPoints: [{ examPoints: [{ masteryStatus: 'not_achieved', actualRate: 50, targetRate: 60 }] }],
    },
  });
});

it('tells a member who was away for 13 weeks what is open, and calls unknown figures unknown', async () => {
  await today(newcomer);
  // Now 97 days have passed since the first Monday, 2026-03-09. That is three full stages of 28
  // days, which leads to D.
  now = DateAddDay(now, 91);
  newcomer = askingAs(service, '13800000005');
  const plan = await today(newcomer);
  expect(plan).toMatchObject({ newStage: 'D', oldStage: 'A', isOldStageOpen: true });
  expect(plan.dayTask.taskReview).toMatch(/^前面阶段的课还未完成，先补上「整除与余数」「联言与选言」。/);
  expect(await get(newcomer, 'dayTask/review/stage', { lastStage: 'A' })).toMatch(
    /^A阶段未完成，还有2节课要补上：「整除与余数」「联言与选言」。\nA阶段安排了\d+项任务，你完成了0项.*\n数学学科能力还没有数据/,
  );
  const report = readStageFigures(await get(newcomer, 'dayTask/stage/getUserCurrentStageData'));
  expect(report.mathData).toMatchObject({
    abilityRate: undefined,
    avgCorrectRate: undefined,
    targetRate: 60,
  });
});

it('counts a lesson on each day for which it was planned, but once in a longer period', async () => {
  await today(newcomer);
  now = DateAddDay(now, 1);
  await today(newcomer);
  // 600 seconds of watching are the ten minutes in the summary below.
  await newcomer('POST /plan/api/teach/userLookCourseDetail/add', {
    ...{ courseId: 201, oneMulu: 0, twoMulu: 0, threeMulu: 0 },
    ...{ lookTime: 600, courseTime: 600, isFinish: 1 },
  });
  const days = [await today(newcomer, DateAddDay(now, -1)), await today(newcomer)];
  expect(days.map(({ dayTask }) => dayTask.learningData.completedTaskCount)).toEqual([1, 1]);
  // The unfinished lesson was planned again for the second day, so it is in both lists. The stage
  // counts it once, hence the -1.
  const planned = sum(days.map(({ dayTask }) => dayTask.taskList.length)) - 1;
  const stage = readStageFigures(await get(newcomer, 'dayTask/stage/getUserCurrentStageData'));
  expect(stage.aiSummary).toContain(`安排了${planned}项任务，你完成了1项，学习10分钟`);
  const month = readMonthCheckIn(
    await get(newcomer, 'punchData/getCurrentMonthContinueDays', { today: formatTime1(now) }),
  );
  expect(month.taskNum).toBe(1);
});

it('calls the lessons open that a course has planned again, and that were finished only the first time', async () => {
  // The sample student is in her second round of both courses, and does nothing from now on.
  await today(student);
  // 28 days are exactly one stage, so the student moves on by one, whatever day of stage B she was
  // on.
  now = DateAddDay(now, 28);
  student = askingAs(service, '13800000001');
  expect(await today(student)).toMatchObject({ oldStage: 'B', newStage: 'C', isOldStageOpen: true });
});

it('reviews the week before the first plan by what the member has practised herself, and blames no new member', async () => {
  const review = async () => record(await get(newcomer, 'dayTask/review/weekly')).reviewContent;
  expect(await review()).not.toContain('上周');
  // 2026-03-08 is the last day of the week before she joined. Two right of three give the 66.7%.
  answer('整数与余数', '2026-03-08', [true, true, false]);
  expect(await review()).toContain('上周你自己练习了3道题，正确率66.7%。');
  // Two weeks later the week under review lies after her start, so an empty one is mentioned.
  now = DateAddDay(now, 14);
  newcomer = askingAs(service, '13800000005');
  expect(await review()).toContain('上周还没有学习记录。');
});

it('gives the sample student her reviews, and a calendar whose longest run is broken by gaps', async () => {
  const { data } = await student(`POST ${root}/knowReview/pageByItems/1/12`);
  expect(list(record(data).records)).toHaveLength(9);
  const { punchDates, continueDays } = readMonthCheckIn(
    await get(student, 'punchData/getCurrentMonthContinueDays', { today: '2026/02/28' }),
  );
  // Draws the month as one character per day, "x" for a day in the calendar and a blank for a gap.
  const marks = Array.from({ length: 28 }, (_, index) =>
    punchDates.some((date) => number(date.slice(-2)) === index + 1) ? 'x' : ' ',
  );
  // Trimming first keeps gaps at either end from yielding empty runs. "xx x" splits into runs of 2
  // and 1, and the longest is 2.
  const runs = marks.join('').trim().split(/ +/);
  // With a single run the longest could not be told from any other, so the sample must have a gap
  // for the next line to prove anything.
  expect(runs.length).toBeGreaterThan(1);
  expect(continueDays).toBe(Math.max(...runs.map(({ length }) => length)));
});
