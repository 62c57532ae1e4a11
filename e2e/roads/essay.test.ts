// A fine essay from the purchase of its credit to the teacher's pay request. Each person follows the app's notices.
import { it } from 'vitest';
import { administrator, teacher } from '../browser';
import { openTab, tap, tapBack, visit } from '../journey';
import { registerStudent } from '../newStudent';
import { attachPhoto, finishCorrection, passReview } from '../steps/essays';
import { untilMessagesTab } from '../steps/messages';
import { payWithNewAddress } from '../steps/orders';

const now = '2026-03-09 10:00';

// Three people work in turn on their own pages: the student buys and hands in, the teacher
// corrects, and the administrator approves. Only then does the student get her result and the
// teacher his pay.
it('takes a new student’s essay from the shop to her rating and the teacher’s pay request', async () => {
  const { page } = await visit('', { now });
  // The nickname is what the teacher and the administrator later find her essay by.
  const { nickname } = await registerStudent(page);

  await openTab(page, '写作批改');
  await tap(page, '了解课程详情', '立即购买');
  await page.getByRole('radio', { name: '中文精批 1 次' }).tap();
  await tap(page, '立即购买');
  await payWithNewAddress(page);
  await page.getByText('订单已完成，感谢你的支持').waitFor();
  await tapBack(page);
  await openTab(page, '写作批改');
  // The one credit just bought is shown here, and it is down to 0 once the essay has been handed
  // in.
  await page.getByText('中文1次，英文0次').waitFor();
  await tap(page, '选择类型', '199北京', '题目年份', '2026年真题', '题目类型', '论说文');
  // The system is to assign the teacher, so the essay is offered among the open jobs and has to be
  // accepted there.
  await tap(page, '选择教师', '系统分配', /^同意$/);
  await attachPhoto(page);
  await page.getByLabel('作文内容').fill('论坚持');
  await tap(page, '上传作业');
  await page.getByText('中文0次，英文0次').waitFor();

  const { page: desk } = await visit('/pages/my/my', { signedIn: teacher, now });
  await tap(desk, '教师登录', '精批接单');
  // Each open job has a button with this name, so the search is narrowed to the article with her
  // nickname.
  await desk.getByRole('article').filter({ hasText: nickname }).getByRole('button', { name: '接单' }).tap();
  await desk.getByText('接单成功').waitFor();
  await tapBack(desk);
  await tap(desk, '我的批改', '论坚持');
  // The score given here is the one that the student must read at the end, as 26分.
  await finishCorrection(desk, '26');
  // A finished correction waits for approval first. The student looks for her notice only after
  // the administrator has passed it.
  await desk.getByRole('button', { name: '论坚持 审核中' }).waitFor();

  const { page: review } = await visit('/pages/messageList/messageList', { signedIn: administrator, now });
  await tap(review, /^未读.*【精批】/, nickname);
  await passReview(review);

  await openTab(page, '我的');
  // The student's page has stayed open, so the mark has to reach it without a reload.
  await untilMessagesTab(page, 'marked');
  await openTab(page, '通知');
  await tap(page, /^未读.*【精批】作业已批改完成/, '论坚持 已批改');
  await page.getByText('评分：26分').waitFor();
  await tap(page, '给老师打分');
  for (const name of ['响应速度', '专业和精细程度'])
    await page.getByRole('radiogroup', { name }).getByRole('radio', { name: '5 星', exact: true }).tap();
  await page.getByRole('textbox', { name: '评价' }).fill('很细致');
  await tap(page, '确定');
  await page.getByText('评价成功').waitFor();

  // The teacher was due ¥83 before this job of ¥20. The two fine jobs that passed last, ¥40 together, are frozen.
  await tapBack(desk);
  // That makes 83 + 20 − 40 = 63, the sum that can be paid out now.
  await tap(desk, '作业提现');
  await desk.getByText('¥63').waitFor();
  await desk.getByLabel('真实姓名').fill('周明远');
  await desk.getByLabel('支付宝账号').fill(teacher);
  await tap(desk, '提现金额', '确定');
  await desk.getByLabel('提现申请').getByText('¥63').waitFor();
  // The request took the whole available sum, so 0 is left; the frozen ¥40 are not part of it.
  await desk.getByText('¥0').waitFor();
});
