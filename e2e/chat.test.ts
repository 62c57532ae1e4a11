// A student and a tutor in two browsers, with real sockets, a real picture and a real recording.
import type { Page } from 'playwright-core';
import { expect, it } from 'vitest';
import { teacher } from './browser';
import { expectAccessible, visit } from './journey';

/**
 * `exact` matters for strings: without it, '结束' would also match '结束对话'. Patterns ignore it and
 * may match a part of the name.
 */
const button = (page: Page, name: string | RegExp) => page.getByRole('button', { name, exact: true });

async function tap(page: Page, ...names: (string | RegExp)[]) {
  for (const name of names) await button(page, name).tap();
}

it('talks with text, picture and voice, and the workbench shows the end', async () => {
  const studentPhone = await visit('/pages/messageList/messageList', { signedIn: true });
  const tutorPhone = await visit('/pages/AIQue/tchSession/tchSession', { signedIn: teacher });
  const [student, tutor] = [studentPhone.page, tutorPhone.page];
  await button(tutor, /下标和相等/).waitFor();
  await expectAccessible(tutorPhone);
  await Promise.all([tap(student, /答疑老师@周老师/), tap(tutor, /下标和相等/)]);
  await Promise.all([student, tutor].map((page) => page.getByText('连接成功').waitFor()));

  await tutor.getByRole('textbox').fill('还有哪里不明白？');
  await tap(tutor, '发送');
  await student.getByText('还有哪里不明白？').waitFor();

  // The wait starts before the tap, because an event that fires before anyone listens would be
  // missed.
  const chooser = student.waitForEvent('filechooser');
  await tap(student, '发送图片', /相册/);
  await (await chooser).setFiles('public/static/images/nodata.png');
  await tutor.locator('img[src^="/system/files/"]').waitFor();

  await tap(student, '切换到语音');
  // Hovering puts the mouse over the button, so that the press lands on it. The press is held
  // until the status shows two seconds, and letting go ends the recording.
  await button(student, '按住 说话').hover();
  await student.mouse.down();
  await student.getByRole('status').getByText('2″').waitFor();
  await student.mouse.up();
  await expect.poll(() => button(tutor, /语音消息/).count()).toBe(2);
  // The press lasts 600 ms, as a long press does, to bring up the message's menu.
  await button(tutor, /语音消息/)
    .last()
    .click({ delay: 600 });
  await tutor.getByRole('menuitem', { name: '转文字' }).tap();
  // The length depends on how soon the release follows the 2″ mark, so any one-digit number of
  // seconds will do.
  await tutor.getByText(/^这是一段\d秒的录音$/).waitFor();
  await Promise.all([expectAccessible(studentPhone), expectAccessible(tutorPhone)]);

  await tap(student, '结束', '结束对话', '确定');
  await student.getByText('评价成功，感谢您的评价').waitFor();
  await tap(tutor, '关闭');
  await button(tutor, /^\[语音消息\] 已结束/).waitFor();
});
