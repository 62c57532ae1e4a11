/*
 * Downloads a lesson, deletes it, downloads it again and kills the browser, then reopens the same
 * profile with the network off and plays the lesson twice. The two phones have only the profile
 * directory in common, so what the second one shows must have reached the disk before the first
 * was killed.
 */
import { rm } from 'node:fs/promises';
import { join } from 'node:path';
import { expect, it, onTestFinished } from 'vitest';
import { openPhone, signIn, startApp, type Phone } from './browser';
import { expectAccessible } from './journey';
import { newProfile } from './steps/profile';

/**
 * Several buttons may match a name, which Playwright refuses to tap. The last one in document
 * order is taken.
 */
const tap = ({ page }: Phone, name: string | RegExp) => page.getByRole('button', { name }).last().tap();

it('plays a downloaded lesson after the browser was killed, with the service gone', async () => {
  const profile = await newProfile();
  const app = await startApp();

  const before = await openPhone({ profile });
  await signIn(before, app);
  await before.page.goto(`${app.address}/#/pages/teach/classroomDetail/classroomDetail?id=201`);
  await tap(before, '下载课程');
  await tap(before, /公约数与公倍数.*下载/);
  await before.page.getByText('没有正在下载的课时').waitFor();
  await tap(before, /关闭正在下载/);
  await expectAccessible(before);
  await tap(before, '我的下载');
  await before.page.getByText('1个视频').waitFor();
  // The controller is null until a service worker has taken charge of this page, hence the
  // optional chaining.
  await before.page.waitForFunction(() => navigator.serviceWorker.controller?.state === 'activated');

  // The app's copy goes with the last lesson, and has to come back with the next.
  const hasCopy = () => before.page.evaluate(async () => !!(await caches.match('/')));
  await tap(before, /1个视频/);
  await tap(before, '编辑');
  await tap(before, /删除：/);
  await before.page.getByText('这门课没有已下载的课时').waitFor();
  expect(await hasCopy()).toBe(false);
  await before.page.goBack();
  await before.page.getByText('暂无课程下载记录').waitFor();
  await before.page.goBack();
  await tap(before, /公约数与公倍数.*下载/);
  await before.page.getByText('没有正在下载的课时').waitFor();
  // The copy can only be looked up from inside the page, so the poll has to run while the browser
  // is still alive.
  await before.killAfter(() => expect.poll(hasCopy).toBe(true));
  expect(before.errors).toEqual([]);
  await app.stop();
  // What the browser happens to remember must not help.
  await rm(join(profile, 'Default/Cache'), { recursive: true, force: true });

  const after = await openPhone({ profile, screen: { width: 360, height: 640 } });
  onTestFinished(after.close);
  await after.page.context().setOffline(true);
  await after.page.goto(app.address);
  await after.page.getByText('观看已下载的课程').waitFor();
  // decode() rejects if the picture cannot be loaded, so this asks for the image itself and not
  // just for its element.
  await after.page
    .getByRole('alertdialog')
    .locator('img')
    .evaluate((picture: HTMLImageElement) => picture.decode());
  await tap(after, '观看已下载的课程');
  await tap(after, /1个视频/);
  await tap(after, '编辑');
  await expectAccessible(after);
  await tap(after, /公约数与公倍数.*视频课/);
  await after.page.waitForFunction(() => (document.querySelector('video')?.currentTime ?? 0) > 0);
  // Requests that fail for lack of a network are expected here; any other error still fails the
  // test.
  expect(after.errors.filter((error) => !error.includes('net::ERR_'))).toEqual([]);

  // A page whose code is not in the copy leads to the downloads too, and the lesson has kept its position over the restart.
  const second = () => after.page.evaluate(() => document.querySelector('video')?.currentTime ?? 0);
  await expect.poll(second).toBeGreaterThan(3);
  // Going straight to the next address would change only the fragment and leave the running app in
  // place.
  await after.page.goto('about:blank');
  await after.page.goto(`${app.address}/#/pages/my/my`);
  await after.page
    .locator('.tab-bar img')
    .first()
    .evaluate((icon: HTMLImageElement) => icon.decode());
  await tap(after, '观看已下载的课程');
  await tap(after, /1个视频/);
  await tap(after, /公约数与公倍数.*视频课/);
  await expect.poll(second).toBeGreaterThan(0);
  // Read as soon as the time has left 0: a lesson begun anew would show a fraction of a second. A
  // position of 2.5 passes, although playback had got beyond 3.
  expect(await second()).toBeGreaterThan(1.9);
});
