// A student deletes her account. `server/system/deletion.test.ts` covers every kind of record; this covers the phone.
import { readdir, readFile } from 'node:fs/promises';
import { join } from 'node:path';
import { expect, it } from 'vitest';
import { administrator } from '../browser';
import { pageTable } from '../everyPage/pageTable';
import { failureTexts } from '../everyPage/screenFaults';
import { appAt, openPage, openTab, tap, tapBack, visit } from '../journey';
import { newStudentsNumber, registerStudent } from '../newStudent';
import { attachPhoto } from '../steps/essays';
import { untilPlaysAfter } from '../steps/lessons';
import { payWithNewAddress } from '../steps/orders';

/**
 * The student, the staff and the lookup of the app's data folder all use this same time.
 */
const now = '2026-03-09 06:30';

/** Runs in the page. Lists what the phone has stored: the caches, and the keys in all of its databases. */
async function storedKeys(): Promise<string[]> {
  // This helper has to stand inside the function: Playwright sends the function's source to the
  // page, where nothing from this module exists.
  const resultOf = <Result>(request: IDBRequest<Result>) =>
    new Promise<Result>((resolve) => (request.onsuccess = () => resolve(request.result)));
  const found = await caches.keys();
  // Each key is listed behind its database's name, so key 7 in a database called a becomes `a 7`,
  // and the text key x becomes `a "x"`.
  for (const { name = '' } of await indexedDB.databases()) {
    const database = await resultOf(indexedDB.open(name));
    for (const store of database.objectStoreNames) {
      const keys = await resultOf(database.transaction(store).objectStore(store).getAllKeys());
      found.push(...keys.map((key) => `${name} ${JSON.stringify(key)}`));
    }
    // An open connection would block the deletion of the database, and the test calls this
    // function repeatedly while the app is clearing its storage.
    database.close();
  }
  return found;
}

// The student first leaves traces of many kinds: a clock-in, an order, a downloaded lesson, a
// photo and an unfinished essay. After the deletion the phone, the files and the staff's pages are
// searched for them.
it('leaves nothing of a student on her phone or in the service’s files, and the staff’s lists still open', async () => {
  const { page } = await visit('', { now });
  const { id, nickname } = await registerStudent(page);
  // Returns those of her three marks that occur in the text or bytes, so an empty list means that
  // none was found and a failure names the one that was.
  const tracesIn = (stored: string | Buffer) =>
    [id, nickname, newStudentsNumber].filter((trace) => stored.includes(trace));
  // The history state is included because it can hold data of a page just as the two storages can.
  const webStorage = () => page.evaluate(() => JSON.stringify([localStorage, sessionStorage, history.state]));

  await tap(page, '早起打卡', /^打卡$/);
  await page.getByText('已打卡').waitFor();
  await tapBack(page);
  await tap(page, '真题冲刺班', '立即报名');
  await payWithNewAddress(page);
  await page.getByText('订单已完成，感谢你的支持').waitFor();
  await tapBack(page);

  await tap(page, '全部课程', /^管综数学真题精讲/, '下载课程', /工程与行程问题.*下载/);
  // The lesson has to be fully downloaded before it is played from the list of downloads.
  await page.getByText('没有正在下载的课时').waitFor();
  await tap(page, '关闭正在下载', '我的下载', '1个视频', /工程与行程问题.*视频课/);
  await untilPlaysAfter(page, 0);
  await openPage(page, '/pages/essayCorrect/essayCorrect');
  await tap(page, '关闭写作批改');
  await attachPhoto(page);
  await page.getByLabel('作文内容').fill('还没写完');
  // Makes sure that there is something to delete; otherwise the check for an empty phone would
  // prove nothing. The list is joined into one string, so both names must occur in it, in this
  // order.
  await expect.poll(async () => String(await page.evaluate(storedKeys))).toMatch(/qrv:form.*sqlite/);

  await tapBack(page);
  await openTab(page, '我的');
  await tap(page, '设置', '注销账号', '确定');
  await page.getByRole('button', { name: '账号密码登录' }).waitFor();

  // Clearing may go on after the login page has appeared, so this is polled. The checks that
  // follow run once, when the databases and caches are already empty.
  await expect.poll(() => page.evaluate(storedKeys)).toEqual([]);
  expect(tracesIn(await webStorage())).toEqual([]);
  expect(await page.context().cookies()).toEqual([]);
  const { data } = await appAt(now);
  // Goes through the app's data folder with all its subfolders. A file is searched by its content,
  // anything else by its path, and the path is the message of a failed check.
  for (const entry of await readdir(data, { recursive: true, withFileTypes: true })) {
    const file = join(entry.parentPath, entry.name);
    expect(tracesIn(entry.isFile() ? await readFile(file) : Buffer.from(file)), file).toEqual([]);
  }

  const { page: staff } = await visit('/pages/systemBg/systemBg', { signedIn: administrator, now });
  for (const tool of ['earlyClock', 'courseCheck', 'correctAuth', 'userMonitor']) {
    const route = `/pages/systemBg/${tool}/${tool}`;
    await openPage(staff, route);
    // The page table gives the text by which a page is known. For a page without one, the route
    // itself is looked for.
    await staff
      .getByText(pageTable[route]?.shows ?? route)
      .first()
      .waitFor();
    // A list that still points to the deleted student must neither show a failure nor bring back
    // her id, nickname or number.
    expect(await staff.evaluate(failureTexts)).toEqual([]);
    expect(tracesIn(await staff.content())).toEqual([]);
  }
});
