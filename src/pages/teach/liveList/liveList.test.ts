/*
 * The limits of a class's state are checked on `classify` alone, without a page. The other tests
 * open the live list through `openApp` and read what the page shows or where it leads. They
 * replace single answers of the service, or cut the network, to bring about late replies, failures
 * and a class without enrolment.
 */
import { listen } from '@tests/listen';
import { openApp, student, type App, type AppOptions } from '@tests/openApp';
import { outcome } from '@tests/outcome';
import { expect, it } from 'vitest';
import { readLive } from '@/features/lessons/liveClasses';
import { readDate } from '@/utils/dateUtils';
import { classify } from './liveDay';

const open = (options: AppOptions = {}) =>
  openApp({
    at: '/pages/teach/liveList/liveList?largeCategory=MPACC&showBtn=0',
    signedIn: student,
    ...options,
  });
const starts = () => [...document.querySelectorAll('time')].map((time) => time.textContent);
const tapDay = async ({ screen, settle }: App, day: string) => {
  screen.getByLabelText(day).click();
  await settle();
};

it.each([
  ['18:59:59', 'ahead'],
  ['19:00:00', 'onAir'],
  ['21:00:59', 'onAir'],
  ['21:01:00', 'over'],
])('takes a class from 19:00 to 21:00 at %s as %s', (time, status) => {
  // The end counts to the last second of its minute: 21:00:59 is still before 21:00 plus 60,000
  // ms, and 21:01:00 is not.
  const live = readLive({ startTime: '2026-03-09 19:00', endTime: '2026-03-09 21:00' });
  const lists = classify([live], readDate(`2026-03-09 ${time}`).getTime());
  // Classes ahead and classes over share one list, so the status must be compared too.
  expect(lists[status === 'onAir' ? 'currentLiveList' : 'upcomingCourses']).toMatchObject([
    { isStatus: status },
  ]);
});

it('shows the chosen day in the order of its starts, whatever comes late for another', async () => {
  let reply = () => {};
  // The executor runs at once, so `reply` is already the real function when the test calls it.
  const late = new Promise<Response>((resolve) => {
    reply = () => resolve(Response.json({ code: 200, data: [{ id: 1, startTime: '2026-03-10 09:00' }] }));
  });
  const app = await open({ answer: ({ url }) => (url.includes('2026-03-10') ? late : undefined) });
  await tapDay(app, '03月10日');
  // While the answer for 10 March is held back, no classes of the day before may stand under it.
  expect(starts()).toEqual([]);
  await tapDay(app, '03月11日');
  // The answer for 10 March arrives when 11 March is chosen. If it were shown, its class at 09:00
  // would replace the list.
  reply();
  await app.pass(100);
  expect(starts().slice(0, 3)).toEqual(['03-11 08:30', '03-11 09:00', '03-11 12:30']);

  // Turning the week changes the days on offer, but neither the chosen day nor its list.
  await app.tap('下一周');
  expect(app.screen.getByRole('button', { name: '03月18日' })).toBeTruthy();
  expect(app.screen.getByLabelText('03月11日').getAttribute('aria-pressed')).toBe('true');
  expect(starts()[0]).toBe('03-11 08:30');
});

it('says that a day failed, not that it has no classes', async () => {
  const { screen } = await open({ device: { network: 'none' } });
  expect([screen.getByRole('alert').textContent, screen.queryByText('暂无直播')]).toEqual([
    '直播加载失败，请重试',
    null,
  ]);
});

it('books a reminder without opening the class, and the service remembers it', async () => {
  const { bodies, answer } = listen('videoPush/add');
  const app = await open({ answer });
  app.screen.getAllByText('立即预约')[0]?.click();
  await app.settle();
  expect(outcome(app)).toBe('预约成功！');
  // The array must match in length too, so a second request would fail here.
  expect(bodies).toMatchObject([{ pushTime: readDate('2026-03-09 08:30').getTime() }]);
  expect(app.screen.getAllByText('已预约')).toHaveLength(1);
  await tapDay(app, '03月09日');
  expect(app.screen.getAllByText('已预约')).toHaveLength(1);
});

it('leads who is not enrolled to the course, in the purchase mode that it was given', async () => {
  const paid = { id: 1, name: '真题课', courseId: 202, ifFree: 1, courseRoom: { stuCode: 'code' } };
  const app = await open(listen('liveListBy', () => Response.json({ code: 200, data: [paid] })));
  await app.tap('真题课');
  await app.pass(3000);
  // `showBtn=0` comes from the address in `open` and has to survive the way to the course.
  expect(outcome(app)).toBe('pages/teach/courseDetails/courseDetails id=202 showBtn=0');
});
