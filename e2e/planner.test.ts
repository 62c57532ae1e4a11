// A student plans a task, changes it with real gestures, and finds it in the week's chart.
import type { Locator, Page } from 'playwright-core';
import { expect, it } from 'vitest';
import type { Phone } from './browser';
import { expectAccessible, tap, visit } from './journey';
import { boxOf, drag } from './steps/gestures';

/** Drags an element 160 px to the left. */
async function swipeLeft(page: Page, element: Locator, by: 'finger' | 'mouse'): Promise<void> {
  // The pointer travels at half the element's height, so a box with top 200 and height 60 is
  // dragged along y 230. The x values are fixed, so the element has to lie under x 280, where the
  // drag begins.
  const { y: top, height } = await boxOf(element);
  const y = top + height / 2;
  await drag(page, { x: 280, y }, { x: 120, y }, by);
}

// The day moves from 12 March by two swipes to the 26th, then by keys to the 20th. The task is
// saved there, renamed, and read again from the table view after a reload.
it('adds a task to a day that was reached by swipes and keys, edits it, and charts it', async () => {
  const phone = await visit('/pages/guihua/guihua', { signedIn: '13800000005', now: '2026-03-12 09:00' });
  const { page } = phone;
  const button = (name: string) => page.getByRole('button', { name });
  const selectedDay = () => page.getByRole('button', { pressed: true }).getAttribute('aria-label');

  // Each swipe selects the same weekday one week on: 12 March, 19 March, 26 March. One is made by
  // finger and one by mouse, so both kinds of input have to work.
  await swipeLeft(page, page.getByLabel('选择日期'), 'finger');
  await swipeLeft(page, page.getByLabel('选择日期'), 'mouse');
  await expect.poll(selectedDay).toBe('3月26日 周四');
  // PageUp goes back a week, from the 26th to the 19th, and ArrowRight a day on, to the 20th. The
  // second key is sent to whatever has the focus, not to a named button.
  await button('3月26日').press('PageUp');
  await page.keyboard.press('ArrowRight');
  await expect.poll(selectedDay).toBe('3月20日 周五');

  for (const name of ['添加任务', '视频/自习']) await button(name).tap();
  await button('数学基础课').waitFor();
  await expectAccessible(phone);
  for (const name of ['数学基础课', '开始时间', '确定', '预计持续时间', '90 min']) await button(name).tap();
  await expectAccessible(phone);
  // A double click must still save one task. The locator below is strict, so its wait fails if two
  // rows appear, and the table later has to count one task.
  await button('保存').dblclick();
  const row = page.getByRole('group', { name: '任务，左滑可编辑或删除' });
  await row.waitFor();
  await expectAccessible(phone);

  // The row's buttons for editing and deleting are reached by this swipe.
  await swipeLeft(page, row, 'finger');
  await button('编辑：数学基础课').tap();
  await page.getByLabel('计划名称').fill('数学第一讲');
  await expectAccessible(phone);
  await button('保存').tap();
  await row.getByText('数学第一讲').waitFor();

  // After a reload the task can only come from what was stored, not from the page's memory.
  await page.reload();
  for (const name of ['切换视图', '表格视图']) await button(name).tap();
  await page.getByText('1 项任务 · 已完成 0 项').waitFor();
  await expectAccessible(phone);
  // The start time was confirmed as the picker offered it, 08:00, so 90 minutes end at 09:30.
  await button('08:00 数学第一讲，待完成').tap();
  await page.getByText('3 月 20 日 08:00 – 09:30').waitFor();
  await button('关闭').tap();
  await swipeLeft(page, page.getByLabel('选择日期'), 'finger');
  await page.getByText('这一周还没有安排').waitFor();
});

// The second phone opens between the first one's two tasks and is not reloaded before it checks in
// and sets its own goal. Neither save may wipe out what the other phone has stored.
it('keeps what two open phones of one student plan, check in and aim for', async () => {
  const open = () => visit('/pages/guihua/guihua', { signedIn: '13800000005', now: '2026-03-12 09:00' });
  async function add({ page }: Phone, name: string) {
    await tap(page, /^(添加|新增)任务$/, '自定义');
    await page.getByPlaceholder('请输入你要完成的目标吧').fill(name);
    await tap(page, '开始时间', '确定', '预计持续时间', '30 min', '保存');
    await page.getByRole('button', { name: `打卡：${name}` }).waitFor();
  }
  // Fills in one subject and saves the whole form, so the goals of other subjects must survive a
  // save from a phone that did not enter them.
  async function aim({ page }: Phone, subject: string, goal: string) {
    await tap(page, '编辑本周目标');
    await page.getByLabel(subject).fill(goal);
    await tap(page, '保存');
    await page.getByText('周目标更新成功').waitFor();
  }

  const first = await open();
  await add(first, '听课');
  const second = await open();
  await second.page.getByRole('button', { name: '打卡：听课' }).waitFor();
  await add(first, '做题');
  await aim(first, '数学', '做完数列');
  await tap(second.page, '打卡：听课', '确认打卡');
  await second.page.getByRole('button', { name: '打卡详情：听课' }).waitFor();
  await aim(second, '逻辑', '练完论证');

  // Both phones are reloaded, and each must then show the results of both.
  for (const { page } of [first, second]) {
    await page.reload();
    for (const name of ['打卡：做题', '打卡详情：听课', '做完数列', '练完论证'])
      await page.getByRole('button', { name }).waitFor();
  }
});
