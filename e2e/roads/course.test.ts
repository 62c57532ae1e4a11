// A paid course across the features that it touches: checkout, notices, contracts, classroom and refunds.
import { expect, it } from 'vitest';
import { openTab, skipMinutes, tap, tapBack, visit } from '../journey';
import { registerStudent } from '../newStudent';
import { passSmsCheck, writeSignature } from '../steps/contracts';
import { finishRecommendedLesson } from '../steps/lessons';
import { untilMessagesTab } from '../steps/messages';
import { payWithNewAddress } from '../steps/orders';

// Each stage needs the one before it: the payment brings the contract's notice, the signature
// clears it, and the lesson gives the progress that the refund later takes away with the course.
it('lets a new student buy a package, sign its contract, watch a lesson, and lose it by a refund', async () => {
  const { page } = await visit('', { now: '2026-03-09 10:00' });
  await registerStudent(page);

  await tap(page, '真题冲刺班', '立即报名');
  await payWithNewAddress(page);
  await page.getByText('订单已完成，感谢你的支持').waitFor();
  await tapBack(page);
  await page.getByText('已学习：0%').waitFor();
  // The tab gets its mark for the contract that waits to be signed, so the notice is there before
  // the list is opened.
  await untilMessagesTab(page, 'marked');

  await openTab(page, '通知');
  await tap(page, /^未读 合同签署通知/, /真题冲刺班课程服务协议.*待签署/);
  // The contract is shown in a frame, so its buttons are looked up through the frame. The
  // signature is drawn with the page, which owns the pointer.
  const viewer = page.frameLocator('iframe');
  await passSmsCheck(viewer, '139****0000');
  await viewer.getByText('点击签名').tap();
  await writeSignature(page, 'finger');
  await viewer.getByAltText('我的签名').waitFor();
  await viewer.getByText('完成').tap();
  await page.getByText('已签署').waitFor();
  await tapBack(page);
  // Once the notice has been read and the contract signed, nothing is left to mark the tab for.
  await untilMessagesTab(page, 'unmarked');

  await openTab(page, '我的');
  await tap(page, '全部课程', /^管综数学真题精讲/);
  await finishRecommendedLesson(page, '浓度与利润问题');
  await page.goBack();
  await page.getByRole('heading', { name: '课堂详情' }).waitFor();
  // More than one button may match this lesson, and a strict locator would then fail, so the last
  // one is taken.
  await page
    .getByRole('button', { name: /工程与行程问题.*已完成/ })
    .last()
    .waitFor();
  await tapBack(page, 2);
  // The course stood at 0% after the purchase. The pattern wants a first digit from 1 to 9, so 0%
  // does not match but 5% or 50% would.
  await page.getByText(/已学习：[1-9]/).waitFor();

  await tap(page, '我的订单', '查看详情', '申请售后', '不想要了');
  await page.getByRole('textbox').fill('时间安排不开');
  await tap(page, '提交申请');
  await page.getByText('待处理').waitFor();
  // The request stays pending until time has passed, so the clock is moved on instead of waiting
  // three real minutes.
  await skipMinutes(3);
  await tap(page, '售后详情');
  await page.getByRole('heading', { name: '退款成功' }).waitFor();

  // The order's page and the tab have been open since before the refund.
  await tapBack(page, 2);
  await page.getByRole('heading', { name: '已关闭' }).waitFor();
  await tapBack(page, 2);
  // The only course has gone with the refund, so the list must be empty again.
  await page.getByText('暂无课程，快去课程首页领取课程吧！').waitFor();
  await openTab(page, '首页');
  await tap(page, '真题冲刺班');
  // The package can be bought again. `isVisible` answers at once without waiting, so the poll does
  // the waiting.
  await expect.poll(() => page.getByRole('button', { name: '立即报名' }).isVisible()).toBe(true);
});
