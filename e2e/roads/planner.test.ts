// A new student's first morning, and what the staff see of it.
import { expect, it } from 'vitest';
import { administrator } from '../browser';
import { openPage, tap, tapBack, visit } from '../journey';
import { registerStudent } from '../newStudent';

const now = '2026-03-09 06:30';

it('shows the staff a new student’s checked-in minutes and her early clock-in', async () => {
  const [{ page }, { page: staff }] = await Promise.all([
    visit('', { now }),
    visit('/pages/my/my', { signedIn: administrator, now }),
  ]);
  const { nickname } = await registerStudent(page);

  await tap(page, /^规划$/, '添加任务', '视频/自习', '数学基础课');
  await tap(page, '开始时间', '确定', '预计持续时间', '90 min', '保存', '打卡：数学基础课');
  await page.getByLabel('完成时长').fill('45');
  await tap(page, '确认打卡');
  await page.getByRole('button', { name: '打卡详情：数学基础课' }).waitFor();
  await tapBack(page);

  await tap(page, '早起打卡', /^打卡$/);
  await page.getByText('已打卡').waitFor();
  await tap(page, '积分排行榜');
  await page.getByRole('listitem').filter({ hasText: nickname }).getByText(/^10\b/).waitFor();

  const herRow = staff.getByRole('listitem').filter({ hasText: nickname });
  await tap(staff, '教师登录', '早起打卡');
  await expect.poll(() => herRow.textContent()).toContain('已打卡');

  // No button leads to the monitoring page. It counts the minutes that she checked in, not the 90 that she planned.
  await openPage(staff, '/pages/systemBg/userMonitor/userMonitor');
  await tap(staff, '学习时长监测');
  await expect.poll(() => herRow.textContent()).toMatch(/45\s*分钟/);
});
