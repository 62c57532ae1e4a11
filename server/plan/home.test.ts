/*
 * Asks the service for the lists of the home tab and checks their order, their marks for one
 * student and their content for each category. The lists are requested without a login, while
 * bookings and claims are sent by a signed-in student. A test therefore changes something with one
 * asker and sees the effect with the other. Every test starts with a new service at 13:00, between
 * the sample classes of the day.
 */
import { beforeEach, describe, expect, it } from 'vitest';
import { asking, askingAs, type Ask } from '../asking';
import { createService, type Service } from '../service';

interface Lists {
  LiveList: {
    id: number;
    name: string;
    startTime: string;
    appointment: number;
    courseRoom: Record<string, string>;
  }[];
  courseList: { id: number; courseType: string; userEntry: boolean }[];
  courseMultipleList: { id: number }[];
}

const userOpenid = 'qrv100001';
/**
 * The service reads this variable at each call, so assigning it moves the time for a service that
 * is already running.
 */
let now: Date;
let service: Service;
let ask: Ask;

beforeEach(() => {
  now = new Date('2026-03-09T13:00:00+08:00');
  service = createService({ now: () => now });
  ask = asking(service);
});

const recommended = async (largeCategory = 'MPACC') => {
  const reply = await ask('GET /plan/api/noToken/teach/getAppRecommendCourse', { largeCategory, userOpenid });
  return reply.data as Lists;
};

describe('the home tab', () => {
  it('begins with the class on air and ends with the newest recording', async () => {
    const { LiveList } = await recommended();
    // At 13:00 the 12:30 class is on air (-1) and the 9:00 class is over (-2). Up to five classes
    // that are not over come first, in order of time. The recording is added after them, which is
    // why the earliest start stands last.
    expect(LiveList.map(({ startTime, appointment }) => [startTime, appointment])).toEqual([
      ['2026-03-09 12:30', -1],
      ['2026-03-09 16:00', 0],
      ['2026-03-09 19:30', 0],
      ['2026-03-10 09:00', 0],
      ['2026-03-10 12:30', 0],
      ['2026-03-09 09:00', -2],
    ]);
  });

  it('shows what a student has claimed and booked', async () => {
    const signedIn = askingAs(service, '13800000001');
    const before = await recommended();
    const next = before.LiveList.find(({ appointment }) => appointment === 0);
    // This list holds only courses with a price of 0, so the claim below can succeed without a
    // payment.
    const course = before.courseList.find(({ userEntry }) => !userEntry);
    await signedIn('POST /plan/api/teach/videoPush/add', { userOpenid, videoId: next?.id });
    await signedIn('POST /plan/api/teach/userEntry/add', {
      userOpenid,
      courseId: course?.id,
      checkStatus: 0,
    });
    const after = await recommended();
    expect(after.LiveList.find(({ id }) => id === next?.id)).toMatchObject({ appointment: 1 });
    expect(after.courseList.find(({ id }) => id === course?.id)).toMatchObject({ userEntry: true });
  });

  it('takes no booking of a class that has begun, but confirms an earlier one', async () => {
    const signedIn = askingAs(service, '13800000001');
    const { LiveList } = await recommended();
    const book = (videoId?: number) =>
      signedIn('POST /plan/api/teach/videoPush/add', { userOpenid, videoId });
    // The order checked in the first test gives these their meaning: the classes of 12:30, 16:00
    // and 19:30.
    const [onAir, next, later] = LiveList.map(({ id }) => id);
    const booked = await book(next);
    expect(booked.data).toBeGreaterThan(0);
    expect(await book(onAir)).toMatchObject({ code: 409 });
    // By the next morning both the booked class and `later` have begun, so only the earlier
    // booking tells them apart.
    now = new Date('2026-03-10T07:00:00+08:00');
    expect(await book(later)).toMatchObject({ code: 409 });
    // A known booking is looked up before the start time is checked, so the repeated request gets
    // the same id and not a refusal.
    expect(await book(next)).toEqual(booked);
    expect(await book()).toMatchObject({ code: 409 });
  });

  it('gives nobody a paid course for nothing', async () => {
    const signedIn = askingAs(service, '13800000001');
    const claim = { userOpenid, courseId: 202, checkStatus: 0 };
    const approved = { ...claim, checkStatus: 3 };
    expect(await signedIn('POST /plan/api/teach/userEntry/add', approved)).toMatchObject({ code: 403 });
    expect(await signedIn('POST /plan/api/teach/userEntry/add', claim)).toMatchObject({ code: 500 });
    const enrolment = 'GET /plan/api/teach/userEntry/getUserRecord';
    // The refusals alone would not show whether an enrolment had been stored all the same, so the
    // record is read as well.
    expect(await signedIn(enrolment, { userOpenid, courseId: 202 })).toMatchObject({ data: null });
  });

  it.each(['MPACC', 'MEM', 'MBA-MPA', '财会证书'])('has something of everything for %s', async (category) => {
    const { LiveList, courseList, courseMultipleList } = await recommended(category);
    // The smallest of the three lengths is above 0 only if no list is empty.
    expect(Math.min(LiveList.length, courseList.length, courseMultipleList.length)).toBeGreaterThan(0);
    for (const tabs of ['管英', '复试', '财会证书']) {
      const largeCategory = tabs === '财会证书' ? tabs : category;
      const reply = await ask('GET /plan/api/noToken/teach/getAppTabCourse', { largeCategory, tabs });
      // The tab lists hold only paid courses, unlike the recommended ones. The second argument
      // names the tab in a failure.
      expect((reply.data as Lists).courseList.length, tabs).toBeGreaterThan(1);
    }
  });
});
