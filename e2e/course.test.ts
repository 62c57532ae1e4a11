/*
 * Follows one student through a course: a trial lesson, enrolment, a recommended lesson and the
 * return to it. The steps build on each other, since the position set before leaving the page is
 * what the last check looks for after a reload.
 */
import { expect, it } from 'vitest';
import { expectAccessible, visit } from './journey';
import { finishRecommendedLesson, untilPlaysAfter } from './steps/lessons';

it('lets a student try a course, enrol, watch, and go on where they stopped', async () => {
  const phone = await visit('/pages/teach/courseDetails/courseDetails?id=103', {
    signedIn: true,
    screen: { width: 360, height: 640 },
  });
  const { page } = phone;
  const tap = (name: string | RegExp) => page.getByRole('button', { name }).tap();

  await tap('课程大纲');
  await expectAccessible(phone);
  await tap(/并且与或者/);
  await untilPlaysAfter(page, 0);
  await page.keyboard.press('Escape');
  await page.getByRole('button', { name: '全屏', exact: true }).waitFor();
  await tap('关闭视频');

  await tap('免费领取');
  await finishRecommendedLesson(page, '如果……那么');
  await page.getByRole('slider', { name: '播放进度' }).fill('60');
  await untilPlaysAfter(page, 60);
  await expectAccessible(phone);
  await page.goBack();
  await page.getByText('继续学习: 如果……那么').waitFor();

  await page.reload();
  await page.getByRole('button', { name: /并且与或者.*已完成/ }).waitFor();
  await expectAccessible(phone);
  await tap(/听课推荐/);
  await untilPlaysAfter(page, 0);
  // Playback has begun by now, so the position is no longer the 0 of a video still loading. At
  // least 60 means that the lesson resumed where the slider was put.
  expect(await page.evaluate(() => document.querySelector('video')?.currentTime)).toBeGreaterThanOrEqual(60);
});
