/*
 * Reports watched lessons through the classroom and through the daily plan, and checks that each
 * side shows what the other recorded. The service reads the clock from the variable `now`, so a
 * test lets time pass by assigning it between requests. That order matters, because the latest
 * report decides which lesson is offered next and elapsed time goes with the minutes reported.
 */
import { list, record } from '@/api/read';
import { readDayPlanReply } from '@/features/supervisor/dayTask';
import { formatTime1, readDate } from '@/utils/dateUtils';
import { beforeEach, expect, it } from 'vitest';
import { askingAs, type Ask } from '../asking';
import { createService } from '../service';

const teach = '/plan/api/teach';
const dayTask = '/plan/api/aiSupervisor/dayTask';
let now: Date;
/** A new member of the supervisor, who is bound to the courses 201 and 203. */
let member: Ask;

beforeEach(() => {
  now = readDate('2026-03-09 13:00');
  member = askingAs(createService({ now: () => now }), '13800000005');
});

const lastCourse = async () => (await member(`GET ${teach}/userLookRecord/getByUserOpenid/qrv100005`)).data;

/**
 * The lessons differ only in `threeMulu`, counted from 0, and last 120 seconds. The default time
 * is read at each call, so it follows the moved clock.
 */
const watch = (threeMulu: number, lookTime: number, lookedAt = now.getTime()) =>
  member(`POST ${teach}/userLookCourseDetail/add`, {
    ...{ courseId: 201, oneMulu: 0, twoMulu: 0, threeMulu, lookTime, courseTime: 120, lookedAt },
  });

/**
 * Asking again on the same day is also how the tests read the task's new status.
 */
async function lessonTask() {
  const { data } = await member(`GET ${dayTask}/generateDayTask`, { planDate: formatTime1(now) });
  const { id, taskList } = readDayPlanReply(data).dayTask;
  const task = taskList.find(({ taskType, subject }) => taskType === 'live' && subject === '数学');
  return {
    id,
    sort: task?.sort,
    taskTag: task?.taskTag,
    name: task?.taskName,
    status: task?.status,
    minutes: task?.taskFinishData?.useTime,
  };
}

it('offers the lesson that was watched last, also one that nobody started and not one that is reported late', async () => {
  await watch(0, 120);
  expect(await lastCourse()).toMatchObject({ courseSection: '整除与余数', schedule: 0.04 });
  now = readDate('2026-03-09 13:10');
  await watch(2, 20);
  // Sent last but watched at 13:05, before the report of 13:10, so it must not become the latest
  // lesson. It still adds to the share: three lessons at 0.04 make 0.12.
  await watch(1, 120, readDate('2026-03-09 13:05').getTime());
  expect(await lastCourse()).toMatchObject({ courseSection: '公约数与公倍数', schedule: 0.12 });
});

it('never says less of a course for watching, whichever lesson comes next', async () => {
  const start = (courseChapter: string, courseSection: string) =>
    member(`POST ${teach}/userLookRecord/add`, { courseId: 201, courseChapter, courseSection, schedule: 1 });
  const shares = [];
  for (const watching of [
    () => watch(2, 120),
    () => watch(0, 60),
    () => start('整数', '质数与合数'),
    () => watch(1, 5),
    () => watch(0, 5),
  ]) {
    await watching();
    // A minute between the reports makes each one clearly later than the one before.
    now = new Date(now.getTime() + 60_000);
    shares.push(record(await lastCourse()).schedule);
  }
  // Each lesson adds 0.04 once, when it is first watched or started. The last two reports repeat
  // known lessons with less time and change nothing, and the 1 sent with the start is not taken
  // over.
  expect(shares).toEqual([0.04, 0.08, 0.12, 0.12, 0.12]);
  expect(await lastCourse()).toMatchObject({ courseSection: '整除与余数' });
});

it('shows a lesson of the daily plan in the classroom', async () => {
  const { id, sort, taskTag } = await lessonTask();
  await member(`GET ${dayTask}/getVideoInfoById`, { taskTag });
  // One minute has to pass before one minute of use is reported; it appears in the classroom as 60
  // seconds.
  now = readDate('2026-03-09 13:01');
  await member(`POST ${dayTask}/updateLiveData`, { id, sort, useTime: 1 });
  const { data } = await member(`GET ${teach}/courseList/getUserCourseById`, { id: 201 });
  expect(data).toMatchObject({
    userNewLookRecord: { oneMulu: 0, twoMulu: 0, threeMulu: 0, lookTime: 60, courseTime: 120 },
  });
  const [chapter] = list(record(record(data).teachCourseDetails).courseCatalog);
  expect(chapter).toMatchObject({ sectionList: [{ sectionList: [{ lookTime: 60 }, {}, {}] }, {}] });
  expect(await lastCourse()).toMatchObject({ courseSection: '整除与余数' });
});

it('finishes the task of a lesson once it was watched in the classroom', async () => {
  await lessonTask();
  await watch(1, 120);
  // Half of the planned lesson, even with another lesson watched to its end, leaves the task open.
  await watch(0, 60);
  expect(await lessonTask()).toMatchObject({ status: 0 });
  await watch(0, 115);
  await watch(0, 120);
  expect(await lessonTask()).toMatchObject({ status: 1, minutes: 2 });
});

it('plans no lesson that was watched in the classroom before it was due', async () => {
  // Today's plan is made before anything is watched. By the next day the first two lessons are
  // done, so the third is planned.
  await lessonTask();
  await watch(1, 120);
  await watch(0, 120);
  now = readDate('2026-03-10 13:00');
  expect(await lessonTask()).toMatchObject({ name: '公约数与公倍数', status: 0 });
});
