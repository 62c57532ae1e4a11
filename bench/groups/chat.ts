// A conversation of 2,000 messages: whether it scrolls smoothly, and whether an earlier page moves the view.
import { storeLogin, type App } from '../../e2e/browser';
import { pageUrl } from '../../src/utils/pageUrl';
import { counted, ms, type Group, type Row } from '../rows';
import { openSlowPhone } from '../slowPhone';

/**
 * Every page of the conversation is answered here with generated messages, so its length and
 * content are the same in each run. `measure` first scrolls from the middle of the list and takes
 * the longest frame, then goes to the top, which makes the app load the ten earlier messages. The
 * shift is the distance that message 11 moves on the screen when they arrive.
 */
const [student, teacher] = ['qrv100001', 'qrv100002'];
const sessionInfo = { sessionIds: 'chat-2', fromOpenid: student, toOpenid: teacher, toName: '周老师' };

/**
 * Odd ids come from the student, even ones from the teacher. Times rise with the id, by 230 s or,
 * after every fifth step, by 80 s: from id 4 to 5 it is 200 - 120. Pictures at 7, 27, 47 and texts
 * of one to three sentences give the rows different heights.
 */
const message = (id: number) => ({
  id,
  sessionIds: 'chat-2',
  fromOpenid: id % 2 ? student : teacher,
  isRead: 2,
  createTimer: Date.UTC(2026, 0, 1) + id * 200_000 + (id % 5) * 30_000,
  ...(id % 20 === 7
    ? { type: 2, content: '/static/sample/asked-1.svg' }
    : { type: 1, content: `第${id}条：${'先引原文，再说为什么推不出。'.repeat(1 + (id % 3))}` }),
});
const messages = (from: number, count: number) =>
  Array.from({ length: count }, (_, at) => message(from + at));

export default { title: 'In a chat of 2,000 messages', measure, runs: 3 } satisfies Group;

async function measure(app: App): Promise<Row[]> {
  const phone = await openSlowPhone([]);
  const { page } = phone;
  // The first page brings all 2,000 at once, in place of 200 requests.
  await page.route('**/chatDetail/pageByIds/**', (route) => {
    // Page 1 holds messages 11 to 2010, and any other page holds 1 to 10, which are older.
    const records = route.request().url().includes('/pageByIds/1/') ? messages(11, 2000) : messages(1, 10);
    return route.fulfill({ json: { code: 200, data: { records, pages: 201 } } });
  });
  await storeLogin(phone, app);
  await page.goto(`${app.address}/#${pageUrl('/pages/allSessions/userChats/userChats', { sessionInfo })}`);
  const oldest = page.getByText('第11条：');
  await oldest.waitFor();
  await page.waitForTimeout(4000);

  const list = page.getByRole('log');
  await list.evaluate((element) => (element.scrollTop = element.scrollHeight / 2));
  await page.waitForTimeout(1000);
  const frame = await phone.longestFrame(() => phone.scroll(6000));
  await page.waitForTimeout(2000);

  // The position is read in the same call that scrolls to the top, before the answer with the
  // earlier page can be handled.
  const before = await oldest.evaluate((element) => {
    element.closest('[role=log]')?.scrollTo({ top: 0 });
    return element.getBoundingClientRect().top;
  });
  await page.getByText('第1条：').waitFor();
  const after = await oldest.evaluate((element) => element.getBoundingClientRect().top);
  await phone.close();
  return [
    ms('the longest frame while scrolling', frame, 50),
    counted('px that the view moves when an earlier page arrives', Math.round(Math.abs(after - before)), 1),
  ];
}
