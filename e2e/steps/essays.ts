// Steps that take an essay from the student through the teacher to the reviewer.
import type { Page } from 'playwright-core';
import { tap } from '../journey';

/** Adds a photo to the essay form and waits for its upload. */
export async function attachPhoto(page: Page): Promise<void> {
  const [chooser] = await Promise.all([page.waitForEvent('filechooser'), tap(page, '上传图片附件', /相册/)]);
  await chooser.setFiles('public/static/images/nodata.png');
  await page.locator('img[src^="/system/files/"]').waitFor();
}

/** Scores the job that the teacher has open, and sends it to the review. */
export async function finishCorrection(page: Page, score: string): Promise<void> {
  await page.getByLabel('得分', { exact: true }).fill(score);
  await tap(page, '批改完成');
  await page.getByText('作业批改成功').waitFor();
}

/** Passes the job that the reviewer has open. */
export async function passReview(page: Page): Promise<void> {
  await tap(page, '审核通过', '确定');
  await page.getByText('审核完成').waitFor();
}
