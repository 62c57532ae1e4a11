/*
 * Checks that study time survives failed requests, a missing network and a slow reply without
 * being lost or counted twice. The first three tests play films in the opened app, and the last
 * calls the storing and sending functions directly to control their order. Results are judged by
 * the request bodies, the periods left in storage and, once, the service's own total.
 */
import { askingAs } from '@server/asking';
import { listen } from '@tests/listen';
import { openApp, student } from '@tests/openApp';
import { playFilm } from '@tests/playFilm';
import { expect, it, vi } from 'vitest';
import { number, record } from '@/api/read';
import { setDevice } from '@/platform/simulated/device';
import { storage } from '@/platform/storage';
import { push } from '@/shell';
import { keepStudyTime, sendStudyTime } from './studyTime';

/**
 * The fixed offset keeps the expected times independent of the time zone of the machine that runs
 * the tests.
 */
const at = (time: string) => new Date(`${time}+08:00`).getTime();
/**
 * Repeats the key prefix of `studyTime.ts`, which is not exported, so the two must change
 * together. A period that is continued keeps its key, so a long outage can still count as one.
 */
const unsent = () => storage.keys().filter((key) => key.startsWith('qrv:study-time:'));

it('goes on after a reload in the player, and waits on the phone with its day until the service has it', async () => {
  let isLost = true;
  const { bodies, answer } = listen('studyRecord/add', () =>
    isLost ? new Response('', { status: 502 }) : undefined,
  );
  const app = await openApp({
    at: '/pages/teach/classroomDetail/classroomDetail?id=201',
    signedIn: student,
    now: '2026-03-09 23:50',
    answer,
  });
  await app.tap('听课推荐');
  await app.reload();

  await playFilm(app, 2);
  setDevice({ network: 'none' });
  await playFilm(app, 3);
  expect(unsent()).toHaveLength(1);

  setDevice({ network: 'wifi' });
  isLost = false;
  await playFilm(app, 7);
  const endedAt = at('2026-03-09T23:56');
  // Seven minutes online give the last seven requests. The first carries 2 + 3 + 1 = 6 minutes,
  // from 23:50 to 23:56, and the others one each. The last minute starts at 00:01 and so belongs
  // to the next day.
  expect(bodies.at(-7)).toMatchObject({ learnTime: 6, studyDate: '2026-03-09', endedAt });
  expect(bodies.at(-1)).toMatchObject({ learnTime: 1, studyDate: '2026-03-10' });
  expect(unsent()).toEqual([]);
});

it('keeps the minutes of a live class whose request fails, and sends them with the next', async () => {
  let isLost = true;
  const { answer } = listen('studyRecord/add', () =>
    isLost ? new Response('', { status: 502 }) : undefined,
  );
  const app = await openApp({ at: '/pages/teach/myCourse/myCourse', signedIn: student, answer });
  const studied = async () => {
    const asked = { studyDate: '2026-03-09' };
    const { data } = await askingAs(app.service, student)(
      'GET /exam/api/exam/studyRecord/getByStudyDate',
      asked,
    );
    return number(record(data).learnTime);
  };
  const before = await studied();
  const attend = async (minutes: number) => {
    await push('/pages/teach/classroomDetail/classroomDetail?id=101');
    await app.settle();
    await app.tap('直播课');
    await app.tap('本周答疑');
    await playFilm(app, minutes);
    await app.userBack();
    await app.userBack();
  };
  await attend(90);
  expect(unsent()).toHaveLength(1);
  isLost = false;
  await attend(2);
  expect(unsent()).toEqual([]);
  // 90 minutes from the failed visit and 2 from the next. Comparing with the total from before
  // leaves out what the service already had.
  expect(await studied()).toBe(before + 92);
});

it('keeps the time that was studied without a network on the day on which it was studied', async () => {
  const { bodies, answer } = listen('studyRecord/add');
  const app = await openApp({
    at: '/pages/teach/myCourse/myCourse',
    signedIn: student,
    now: '2026-03-09 20:00',
    answer,
  });
  const openClassroom = async () => {
    await push('/pages/teach/classroomDetail/classroomDetail?id=101');
    await app.settle();
  };
  await openClassroom();
  await app.tap('直播课');
  await app.tap('本周答疑');
  setDevice({ network: 'none' });
  await playFilm(app, 30);
  await app.userBack();
  await app.userBack();
  // Moves the clock from 20:30 to 08:30 the next day, so a date taken at sending would be wrong.
  await app.pass(12 * 3600_000);
  setDevice({ network: 'wifi' });
  await openClassroom();
  const endedAt = at('2026-03-09T20:30');
  // The array's length is compared too, so this also proves that a single request arrived.
  expect(bodies).toMatchObject([{ learnTime: 30, studyDate: '2026-03-09', endedAt }]);
});

it('keeps the minutes that are added while earlier ones are being sent', async () => {
  const replies: (() => void)[] = [];
  const { bodies, answer } = listen(
    'studyRecord/add',
    () => new Promise((reply) => replies.push(() => reply(Response.json({ code: 200, data: true })))),
  );
  await openApp({ at: '/pages/teach/myCourse/myCourse', signedIn: student, answer });
  const owner = 'qrv100001';
  const start = Date.now() - 600_000;
  const next = keepStudyTime(owner, start, undefined, start + 120_000);
  const sent = sendStudyTime(owner);
  // The first send must have read its 2 minutes before more are added. Otherwise one request would
  // carry all 5.
  await vi.waitFor(() => expect(replies).toHaveLength(1));
  keepStudyTime(owner, next, undefined, start + 300_000);
  replies[0]?.();
  await sent;
  const later = sendStudyTime(owner);
  await vi.waitFor(() => expect(replies).toHaveLength(2));
  replies[1]?.();
  await later;
  // The stored period had grown to 5 minutes when the reply came. Only the 2 that were sent are
  // taken off, and the other 3 go out as a period of their own.
  expect(bodies).toMatchObject([{ learnTime: 2 }, { learnTime: 3, endedAt: start + 300_000 }]);
  expect(unsent()).toEqual([]);
});
