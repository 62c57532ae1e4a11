/*
 * Checks the page on which a student books a reminder for a mock exam, from the button tap to the
 * request and the message shown. The tests open it with an exam in its address and let a test
 * function answer chosen requests. They cover a double tap, a booking made earlier and a booking
 * that fails.
 */
import { openApp, student, type AppOptions } from '@tests/openApp';
import { outcome } from '@tests/outcome';
import { expect, it } from 'vitest';
import { pageUrl } from '@/utils/pageUrl';

const openBooking = (answer?: AppOptions['answer'], id = 12) =>
  openApp({
    at: pageUrl('/pages/examList/examSubscribe/examSubscribe', {
      exam: { id, name: '管综模考', timeStamp: '1773187200000' },
    }),
    signedIn: student,
    answer,
  });

it('books once, however often it is tapped, and sends the reminder’s time as it came', async () => {
  const sent: unknown[] = [];
  const app = await openBooking((request) => {
    // Undefined means that the test does not answer this request itself, so only the booking is
    // replaced.
    if (!request.url.includes('appt/add')) return undefined;
    return request.json().then((booking: unknown) => {
      sent.push(booking, request.headers.get('userAuth'));
      return Response.json({ code: 200, data: true });
    });
  });
  const button = app.screen.getByRole('button', { name: '预约考试' });
  button.click();
  // No time passes between the two taps, so the second one arrives before the first booking has
  // its reply.
  button.click();
  await app.pass(100);
  expect(sent).toEqual([
    { paperId: 12, userOpenid: 'qrv100001', pushTime: '1773187200000', cid: '' },
    'qrv100001',
  ]);
  expect(outcome(app)).toBe('预约成功');
  expect(app.screen.getByRole<HTMLButtonElement>('button', { name: '已经预约' }).disabled).toBe(true);
});

it('knows an earlier booking', async () => {
  const booked = await openBooking(({ url }) =>
    url.includes('adjApptExam') ? Response.json({ code: 200, data: true }) : undefined,
  );
  expect(booked.screen.getByRole('button', { name: '已经预约' })).toBeTruthy();
});

it('can be tried again when the booking was not taken', async () => {
  const app = await openBooking();
  await app.tap('预约考试');
  // No answer is given here, so the booking fails, and the button must keep its first label.
  expect(outcome(app)).toBe('考试已经开始，可以直接参加');
  expect(app.screen.getByRole('button', { name: '预约考试' })).toBeTruthy();
});
