/*
 * Follows a single simple essay through three accounts: the administrator grants one credit, the
 * student hands the essay in, the teacher takes the order and corrects it, and the administrator
 * passes it. Each step needs the one before, so the order is fixed. The teacher's pay and rank are
 * read last.
 */
import type { Page } from 'playwright-core';
import { expect, it } from 'vitest';
import { administrator, teacher } from './browser';
import { expectAccessible, openPage, tap, visit } from './journey';
import { attachPhoto, finishCorrection, passReview } from './steps/essays';

/**
 * The name fills both the directory and the page, so jobsPay opens
 * /pages/systemBg/jobsPay/jobsPay.
 */
const openTool = (page: Page, name: string) => openPage(page, `/pages/systemBg/${name}/${name}`);

it('takes a simple essay from the student’s new credit to the teacher’s pay and rank', async () => {
  const [office, student, desk] = await Promise.all([
    visit('/pages/systemBg/correctAuth/correctAuth', { signedIn: administrator }),
    visit('/pages/essayCorrect/essayCorrect', { signedIn: '13800000005' }),
    visit('/pages/systemBg/onlineSimpleOrder/onlineSimpleOrder', {
      signedIn: teacher,
      screen: { width: 360, height: 740 },
    }),
  ]);

  let { page } = office;
  await tap(page, '添加用户');
  await page.getByLabel('用户openid').fill('qrv100005');
  await page.getByLabel('简批次数').fill('1');
  await tap(page, '确认');
  await page.getByText('用户：qrv100005').waitFor();
  await openTool(page, 'checkCorrect');

  ({ page } = student);
  await page.reload();
  await tap(page, '选择类型', '199管综', '题目年份', '2012年真题', '题目类型', '论说文', '所跟老师', '谭舒');
  await attachPhoto(page);
  // Listening starts before the tap so that the answer cannot slip by. Awaiting it afterwards
  // keeps the teacher from searching before the service has replied.
  const handedIn = page.waitForResponse(/addJobReduceNum/);
  await tap(page, '上传作业');
  await handedIn;

  ({ page } = desk);
  await page.getByText('请选择简批作业年份').tap();
  await page.getByText('2012年真题').tap();
  await tap(page, '查找');
  await page.getByText('用户：许念安').waitFor();
  await tap(page, '接单');
  await page.getByText('暂时还没有订单').waitFor();
  await openTool(page, 'myCorrect');
  await tap(page, '2012年真题');
  await finishCorrection(page, '25');

  // Uses the office phone directly, so that page stays the teacher's for the steps that follow.
  await tap(office.page, /^简批$/, '许念安');
  await passReview(office.page);

  await page.getByRole('heading', { name: '我的批改' }).waitFor();
  await openTool(page, 'jobsPay');
  await page.getByText('¥48').waitFor();
  await expectAccessible(desk);
  await tap(page, '我的榜单');
  expect(await page.locator('tr[aria-current]').first().innerText()).toMatch(/周老师\s+6篇/);
  await expectAccessible(desk);
});
