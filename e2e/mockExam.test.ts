// A mock exam survives what happens to phones: the process is killed, the reply to the hand-in is lost, the network goes
// while a photo is on its way.
import type { Page } from 'playwright-core';
import { beforeEach, expect, it } from 'vitest';
import { pageUrl } from '../src/utils/pageUrl';
import { expectAccessible, tap, visit } from './journey';
import { newProfile } from './steps/profile';

/** Papers of an autumn long ago, which the sample student has not sat. */
const [killed, unanswered, photographed, shared] = [1001, 1011, 1021, 1031].map((id) =>
  pageUrl('/pages/examList/answerPaper/answerPaper', { exam: { id } }),
);

let profile = '';

beforeEach(async () => {
  // The tests that kill the browser need storage that outlives it, and none of them may find
  // another's answers.
  profile = await newProfile();
});

const button = (page: Page, name: string | RegExp) => page.getByRole('button', { name });

/**
 * The letter is matched at the start of the name, since the option's text may follow it.
 */
const option = (page: Page, place: number, letter: string) =>
  page.getByRole('region', { name: `第${place}题` }).getByRole('button', { name: new RegExp(`^${letter}`) });

/**
 * Stops after the confirming tap. What comes next differs from test to test, so each caller waits
 * for its own outcome.
 */
async function handIn(page: Page) {
  await button(page, '答题卡').tap();
  await button(page, '交卷并查看结果').tap();
  await button(page, '确认交卷').tap();
}

it('has the answers after the browser was killed', async () => {
  const before = await visit(killed, { profile, signedIn: true });
  await before.killAfter(async () => {
    await option(before.page, 1, 'C').tap();
    // The counter at 2 shows that the app has taken the answer and moved on. A kill straight after
    // the tap could come before that.
    await before.page.getByText(/ 2\/\d+$/).waitFor();
  });

  const after = await visit(killed, { profile });
  // The place may be lost with the browser, because it is saved a moment after the answer.
  await tap(after.page, '恢复作答', '答题卡', '第1题，已作答');
  await expectAccessible(after);
  expect(await option(after.page, 1, 'C').getAttribute('aria-pressed')).toBe('true');
});

it('is handed in once, though the first reply was lost and the browser killed', async () => {
  const before = await visit(unanswered, { profile, signedIn: true });
  const sent: (string | null)[] = [];
  // `fetch` lets the service receive the hand-in, and `abort` then hides its reply. The exam is
  // thus handed in while the phone sees a failed connection.
  await before.page.route('**/paperAnswer/submit', async (route) => {
    sent.push(route.request().postData());
    await route.fetch();
    await route.abort();
  });
  await option(before.page, 1, 'A').tap();
  await before.killAfter(async () => {
    await handIn(before.page);
    await before.page.getByText('交卷尚未确认，请重试').waitFor();
  });
  // The aborted request counts as a console error, and `visit` expects this same array to be empty
  // at the end. So it is emptied in place.
  before.errors.length = 0;

  const after = await visit(unanswered, { profile });
  // The route went with the first browser. Here requests are merely noted, and the retry gets its
  // reply.
  after.page.on('request', (request) => {
    if (request.url().endsWith('/paperAnswer/submit')) sent.push(request.postData());
  });
  await after.page.getByText('上次交卷尚未确认，答案已保留，请重试').waitFor();
  await expectAccessible(after);
  await button(after.page, '重试交卷').tap();
  await button(after.page, '排行榜').waitFor();
  await expectAccessible(after);
  expect(sent).toHaveLength(2);
  // The retry must repeat the first body to the letter, not build a new one.
  expect(sent[1]).toBe(sent[0]);
});

it('still has a photo whose upload was cut off, and hands it in after another try', async () => {
  const before = await visit(photographed, { profile, signedIn: true });
  await before.page.route('**/uploadImg', (route) => route.abort());
  await button(before.page, '答题卡').tap();
  await button(before.page, /^第56题/).tap();
  // Waiting begins before the taps that open the chooser, or the event could pass unnoticed. The
  // same holds for `sending` below.
  const choosing = before.page.waitForEvent('filechooser');
  await button(before.page, /拍照 \/ 相册/).tap();
  await button(before.page, '从相册选择').tap();
  const photo = { name: 'essay.png', mimeType: 'image/png', buffer: await before.page.screenshot() };
  await (await choosing).setFiles(photo);
  // The kill waits for the failure to show, so the second browser starts from a photo known to be
  // unsent.
  await before.killAfter(() => button(before.page, '上传失败，重试').waitFor());
  before.errors.length = 0;

  const after = await visit(photographed, { profile });
  await button(after.page, '恢复作答').tap();
  await button(after.page, '上传失败，重试').tap();
  await button(after.page, '上传失败，重试').waitFor({ state: 'detached' });
  await expectAccessible(after);
  const sending = after.page.waitForRequest('**/paperAnswer/submit');
  await handIn(after.page);
  // Exactly one picture, by its web address: the pattern closes the list right after the first
  // entry, and a local path would not match.
  expect((await sending).postData()).toMatch(/"images":\["http[^"]+\.(png|jpg)"\]/);
  await after.page.getByText('注：主观题等待老师批改').waitFor();
});

it('keeps the answers of one phone when another phone hands the exam in', async () => {
  const open = async (letter: string) => {
    // Without a profile each visit is a phone of its own, but both are signed in as the same
    // student on one service.
    const phone = await visit(shared, { signedIn: true });
    await option(phone.page, 1, letter).tap();
    await phone.page.getByText(/ 2\/\d+$/).waitFor();
    return phone;
  };
  const phone = await open('B');
  const { page } = phone;
  const other = await open('C');
  await handIn(other.page);
  await button(other.page, '排行榜').waitFor();

  // The exam is already handed in with C, so this phone's B comes too late and must be kept apart
  // from the report.
  await handIn(page);
  await page.getByText('试卷报告').waitFor();
  await tap(page, /这份试卷已在别处交卷/);
  await page.getByText('本机的作答没有提交').waitFor();
  await expectAccessible(phone);
  await tap(page, '第1题，已作答');
  expect(await option(page, 1, 'B').getAttribute('aria-pressed')).toBe('true');
  // The kept answers must also outlast a reload before they are given up.
  await page.reload();
  await tap(page, '放弃本机作答', '放弃作答');
  await page.getByText('试卷报告').waitFor();
  // Either mark will do. It shows the report of what was handed in, instead of the answers kept
  // here.
  await button(page, '第1题，错误').or(button(page, '第1题，正确')).waitFor();
  await expectAccessible(phone);
  expect(await page.getByText('这份试卷已在别处交卷').count()).toBe(0);
});
