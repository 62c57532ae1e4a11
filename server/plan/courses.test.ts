/*
 * Sends requests to a running service and checks what its routes hand out or refuse, and which
 * positions and study times they keep. A new service is made before each test, so that enrolments
 * changed or removed in one test do not reach the next. The tests share `now`, `service` and
 * `student`: the service reads its clock through `now`, and `student` is signed in with an account
 * that has course 201 but not 202. Two tests change enrolments directly in the store and then ask
 * through the routes.
 */
import { beforeEach, expect, it } from 'vitest';
import { list, record, text } from '@/api/read';
import { asking, askingAs, type Ask } from '../asking';
import { lessonsOf } from '../catalogue/courses/catalogues';
import { courses } from '../catalogue/courses/courses';
import { liveClassesOf } from '../catalogue/courses/liveClasses';
import { createService, type Service } from '../service';
import { enrolments } from './enrolment';

let now: Date;
const teach = '/plan/api/teach';
let service: Service;
let student: Ask;

beforeEach(() => {
  now = new Date('2026-03-09T13:00+08:00');
  // The service gets a function instead of a date, so a test moves its clock by assigning `now`.
  service = createService({ now: () => now });
  student = askingAs(service, '13800000001');
});

/**
 * Reduces an answer to one word or its refusal code. A missing video is answered with code 200 and
 * no token, so the code alone would not tell it from a success.
 */
const verdict = ({ code, data }: Awaited<ReturnType<Ask>>) =>
  code !== 200 ? code : String(data).includes('"token"') ? 'token' : 'not there';

it.each([
  ['of an own course', 'video-201-1-0-0', 'token'],
  ['to try', 'video-202-0-0-1', 'token'],
  ['that is locked', 'video-202-1-0-0', 403],
  ['that nobody has made', 'video-201-9-9-9', 'not there'],
])('answers the wish for a video %s', async (_, videoId, expected) => {
  expect(verdict(await student(`GET ${teach}/courseVideo/getBjyOnDemandToken`, { videoId }))).toBe(expected);
});

it('gives the recording of a paid class only to its students, and to the staff', async () => {
  const yesterday = liveClassesOf(new Date('2026-03-08T12:00+08:00'), '财会证书', now);
  // Despite its name, `ifFree` is 1 for a paid class and 0 for a free one.
  const roomOf = (paid: number) => yesterday.find(({ ifFree }) => ifFree === paid)?.courseRoom.roomId;
  const ask = async (roomId: unknown, who = student) =>
    verdict(await who(`GET ${teach}/courseVideo/getBjyPlayBackToken`, { roomId, sessionId: '2' }));
  // In order: a free class, a paid one, a class of the student's own course, one of a course she
  // lacks, and one that does not exist. The answers keep this order.
  const rooms = [roomOf(0), roomOf(1), 'class-201-2', 'class-202-2', 'class-201-4'];
  expect(await Promise.all(rooms.map((room) => ask(room)))).toEqual([
    'token',
    403,
    'token',
    403,
    'not there',
  ]);
  expect(await ask(roomOf(1), askingAs(service, '13800000002'))).toBe('token');
  // Even the free recording needs a sign-in.
  expect(await ask(roomOf(0), asking(service))).toBe(28004);
});

it('lets no code of a paid room and no locked video out to others', async () => {
  // The answer is searched as one text, so a locked id or a code is found at whatever depth it is
  // nested.
  const page = JSON.stringify(await asking(service)('GET /plan/api/noToken/courseList/getById/202'));
  expect(page).toContain('video-202-0-0-0');
  expect(page).not.toMatch(/video-202-1|stuCode|materialUrl/);

  const home = JSON.stringify(
    await asking(service)('GET /plan/api/noToken/teach/getAppTabCourse', {
      tabs: '复试',
      userOpenid: 'qrv100001',
    }),
  );
  const codes = liveClassesOf(now, '复试', now).map(({ ifFree, courseRoom }) => [
    ifFree,
    home.includes(courseRoom.stuCode),
  ]);
  expect(codes).toEqual([
    [0, true],
    [1, false],
  ]);
});

it('gives the code of a paid room to who is signed in and enrolled', async () => {
  const paid = liveClassesOf(now, '复试', now).find(({ ifFree }) => ifFree === 1);
  const { roomId, stuCode } = paid?.courseRoom ?? {};
  const ask = (as = student) => as(`GET ${teach}/courseVideo/getRoomCode`, { roomId });
  // The sample student's own enrolments get the first ids, so record 2 is hers. Pointing it at the
  // paid room's course enrols her there.
  service.store.of(enrolments).change(2, { courseId: paid?.courseId });
  expect(await ask()).toMatchObject({ data: stuCode });
  expect(await ask(asking(service))).toMatchObject({ code: 28004 });
  // With no enrolment left, the request that has just succeeded must fail.
  for (const { id } of service.store.of(enrolments).where({ courseId: paid?.courseId }))
    service.store.of(enrolments).remove(id);
  expect(await ask()).toMatchObject({ code: 403 });
});

it('keeps a student whose enrolment waits out of the classroom', async () => {
  // Only an approved enrolment, or one that needs no approval, opens the classroom.
  service.store.of(enrolments).change(3, { checkStatus: '未审核' });
  expect(await student(`GET ${teach}/courseList/getUserCourseById`, { id: 301 })).toMatchObject({
    code: 403,
  });
});

it('shows the saved positions, the latest one, and what was finished once', async () => {
  const save = (threeMulu: number, lookTime: number) =>
    student(`POST ${teach}/userLookCourseDetail/add`, {
      courseId: 101,
      oneMulu: -1,
      twoMulu: 0,
      threeMulu,
      lookTime,
      courseTime: 120,
    });
  await save(0, 120);
  await save(1, 30);
  // Lesson 0 was finished at 120 of 120 seconds. Going back to 10 moves the position but must not
  // clear `isFinish`. The clock stands still, so the last save has to count as the latest without
  // a later time.
  await save(0, 10);
  // Lesson 9 does not exist, and 121 lies beyond the length of 120. Neither may leave a trace:
  // lesson 1 stays at 30 below.
  expect([(await save(9, 10)).code, (await save(1, 121)).code]).toEqual([404, 400]);
  const lessons = [{ lookTime: 10, isFinish: 1 }, { lookTime: 30, isFinish: 0 }, { isFinish: 0 }];
  expect((await student(`GET ${teach}/courseList/getUserCourseById`, { id: 101 })).data).toMatchObject({
    teachCourseDetails: { courseArrangement: [{ sectionList: lessons }, {}, {}] },
    userNewLookRecord: { threeMulu: 0, lookTime: 10 },
  });
});

it('keeps the later of two positions, in whatever order they arrive, and what was finished once', async () => {
  // The fixed offset keeps these times independent of the machine's time zone.
  const at = (time: string) => new Date(`2026-03-09T${time}+08:00`).getTime();
  const save = (threeMulu: number, lookTime: number, lookedAt: number, isFinish = 0) =>
    student(`POST ${teach}/userLookCourseDetail/add`, {
      ...{ courseId: 101, oneMulu: -1, twoMulu: 0, threeMulu, courseTime: 120 },
      ...{ lookTime, lookedAt, isFinish },
    });
  await save(0, 100, at('12:00'));
  await save(1, 90, at('12:30'));
  // The other phone had no network until now.
  await save(0, 30, at('11:00'), 1);
  // The later look wins, not the larger position: 40 replaces 90.
  await save(1, 40, at('12:40'));
  // A fast clock: nothing is later than the moment in which it arrives.
  await save(2, 50, at('23:00'));
  // The service's clock reads 13:00, so the 23:00 above counts as 13:00. This save ties with it
  // and wins by arriving last; otherwise 50 would stay.
  await save(2, 10, at('13:00'));
  expect((await student(`GET ${teach}/courseList/getUserCourseById`, { id: 101 })).data).toMatchObject({
    teachCourseDetails: {
      courseArrangement: [
        { sectionList: [{ lookTime: 100, isFinish: 1 }, { lookTime: 40 }, { lookTime: 10 }] },
        {},
        {},
      ],
    },
    userNewLookRecord: { threeMulu: 2, lookTime: 10 },
  });
});

it("adds the time in lessons to the student's day and to the ranking", async () => {
  const day = { studyDate: '2026-03-09', type: 1 };
  const figures = async () => [
    (await student('GET /exam/api/exam/studyRecord/getByStudyDate', day)).data,
    (await student('GET /exam/api/exam/studyRecord/rankTodayLearnTimeOrQueNum', day)).data,
  ];
  student = askingAs(service, '13800000002');
  for (const learnTime of [1.5, 20.5]) {
    // The clock moves on by the minutes about to be reported, from 13:00 to 13:22 on the same day,
    // and 1.5 + 20.5 gives the 22 expected below.
    now = new Date(now.getTime() + 60_000 * learnTime);
    await student('POST /exam/api/exam/studyRecord/add', { queNum: 0, learnTime });
  }
  const [own, board] = await figures();
  expect(own).toMatchObject({ learnTime: 22, queNum: 0 });
  expect(Array.isArray(board) && board[0]).toMatchObject({ learnTime: 22 });
});

it('has lessons and lecture notes for every course, at an address that only the classroom tells', async () => {
  // This account is of the staff, so it enters every classroom without an enrolment.
  const teacher = askingAs(service, '13800000002');
  for (const course of courses) {
    expect(lessonsOf(course, now).filter(({ lesson }) => lesson.videoId).length, course.name).toBeGreaterThan(
      course.price > 0 ? 5 : 3,
    );
    const { data } = await teacher(`GET ${teach}/courseList/getUserCourseById`, { id: course.id });
    const [notes] = list(record(record(data).teachCourseDetails).courseMaterial);
    expect((await service.request(text(record(notes).materialUrl))).status).toBe(200);
    // The classroom request above has already created the folder, so this 404 shows that the
    // course id does not work in place of the random name.
    expect((await service.request(`/plan/courses/${course.id}/notes.pdf`)).status).toBe(404);
  }
});
