// From the free AI answers through the membership to a tutor, with the mark of the "通知" tab on the way.
import type { Page } from 'playwright-core';
import { expect, it } from 'vitest';
import { teacher } from '../browser';
import { openTab, tap, tapBack, untilStill, visit } from '../journey';
import { registerStudent } from '../newStudent';
import { untilMessagesTab } from '../steps/messages';
import { payWithNewAddress } from '../steps/orders';

/**
 * The membership's last day, 16 March, is counted from this date: seven days on.
 */
const now = '2026-03-09 10:00';

/** Sends a text in the chat between student and tutor that is opening, and closes the chat. */
async function sendAndLeave(page: Page, text: string): Promise<void> {
  // Nothing is sent before the connection stands.
  await page.getByText('连接成功').waitFor();
  const field = page.getByRole('textbox', { name: '请输入要发送的消息' });
  await field.fill(text);
  await tap(page, '发送', /^关闭$/);
  // The chat has to be gone before the caller taps on the page below it.
  await field.waitFor({ state: 'detached' });
}

// The limit of free answers leads to the purchase, and the tutor's chat follows. The tab's mark is
// checked on the way: her own message must not set it, the tutor's reply must.
it('lets a new student use up her AI answers, buy a membership, and get an answer from a tutor', async () => {
  const { page } = await visit('', { now });
  // Chooses the sample pictures for the camera. It has to be stored before the camera is used.
  await page.evaluate(() => localStorage.setItem('device', '{"profile":{"camera":"questions"}}'));
  await registerStudent(page);
  await untilMessagesTab(page, 'unmarked');

  // Each answer brings one button with this name, so counting the buttons counts the answers.
  const untilAnswers = (count: number) =>
    expect.poll(() => page.getByRole('button', { name: '有帮助', exact: true }).count()).toBe(count);
  await tap(page, '拍照解题', /^拍照$/, '确定');
  // The photo itself gives answer 1 and leaves 2次. The first two follow-up questions give answers
  // 2 and 3 and leave 1次 and 0次. The third is sent with nothing left and is refused.
  for (const answers of [1, 2, 3]) {
    await untilAnswers(answers);
    await page.getByRole('button', { name: `${3 - answers}次` }).waitFor();
    await page.getByRole('textbox').fill(`追问 ${answers}`);
    await tap(page, '发送');
  }
  await page.getByText('今天AI对话次数已经用光了').waitFor();

  await tap(page, '0次', '立即开通');
  await payWithNewAddress(page);
  await page.getByText(/2026\/03\/16 .*到期$/).waitFor();
  await tapBack(page);
  await page.getByRole('button', { name: 'VIP' }).waitFor();
  // The question that was refused has stayed in the input bar.
  await tap(page, '发送');
  // The fourth answer belongs to the refused question, which is sent again without being typed
  // again.
  await untilAnswers(4);

  await tap(page, '问问在线老师');
  await sendAndLeave(page, '为什么不用解方程？');
  await tap(page, '结束对话', '是的', '确定');
  await page.getByText('评价成功，感谢您的评价').waitFor();
  await openTab(page, '通知');
  await page.getByRole('button', { name: /^答疑老师@周老师.*为什么不用解方程/ }).waitFor();
  // The newest message in the chat is her own, so there is nothing unread.
  await untilMessagesTab(page, 'unmarked');
  await openTab(page, '我的');

  const { page: tutor } = await visit('/pages/messageList/messageList', { signedIn: teacher, now });
  await tap(tutor, '在线答疑', '为什么不用解方程？ 待回复');
  await sendAndLeave(tutor, '两根之和可以直接写出来。');
  await tutor.getByRole('button', { name: '两根之和可以直接写出来。 已回复' }).waitFor();

  await openTab(page, '首页');
  // She is on another tab when the reply comes in, so the mark must appear there by itself.
  await untilMessagesTab(page, 'marked');
  await openTab(page, '通知');
  await tap(page, /^未读 答疑老师@周老师/);
  await page.getByText('连接成功').waitFor();
  await untilStill(page);
  await page.getByText('两根之和可以直接写出来。').waitFor();
  await tap(page, /^关闭$/);
  // Opening the chat has read the reply, and the mark must go once the chat is closed.
  await untilMessagesTab(page, 'unmarked');
});
