// Asking the AI with a real picture and a real socket, which signs in by cookie: page tests bypass both.
import type { Page } from 'playwright-core';
import { expect, it } from 'vitest';
import { expectAccessible, tapBack, visit } from './journey';

async function tap(page: Page, ...names: string[]) {
  for (const name of names) await page.getByRole('button', { name, exact: true }).tap();
}

/** The returned function makes the page's sockets dead: nothing passes any more, and neither side notices. */
async function holdSockets(page: Page) {
  const lines: { isDead: boolean }[] = [];
  await page.routeWebSocket(/aiQue/, (socket) => {
    const line = { isDead: false };
    lines.push(line);
    const server = socket.connectToServer();
    socket.onMessage((frame) => line.isDead || server.send(frame));
    server.onMessage((frame) => line.isDead || socket.send(frame));
  });
  return () => lines.forEach((line) => (line.isDead = true));
}

it('answers a photographed question for one use, also after a reload without the cookie, and over a dead line', async () => {
  const phone = await visit('', { signedIn: '13800000005' });
  const { page } = phone;
  const killSockets = await holdSockets(page);
  await page.evaluate(() => localStorage.setItem('device', '{"profile":{"camera":"questions"}}'));
  await page.goto(`${new URL(page.url()).origin}/?anew#/pages/AIQue/camera/camera`);
  await page.getByText('3次').waitFor();
  await expectAccessible(phone);

  // The first frame lies on the second question of the sheet.
  await tap(page, '拍照', '拼接', '确定');
  await page.getByText('图片拼接完成，拼接模式已关闭').waitFor();
  await tap(page, '确定');
  await page.getByText('这是本地示例解答').waitFor();

  await page.context().clearCookies();
  await page.reload();
  await tap(page, '有帮助');
  await page.getByText('韦达定理：不必解方程').waitFor();
  await page.getByText('2次').waitFor();
  await expectAccessible(phone);
  // The browser reports the socket that was refused before the cookie was back.
  expect(phone.errors.splice(0).filter((error) => !error.includes('WebSocket'))).toEqual([]);

  await tap(page, '历史');
  await page.getByRole('button', { name: /^韦达定理/ }).tap();
  await page.getByRole('button', { name: '有帮助', exact: true, pressed: true }).waitFor();

  await tapBack(page, 2);
  killSockets();
  await page.getByRole('textbox').fill('为什么？');
  await tap(page, '发送');
  await expect.poll(() => page.getByText('这是本地示例解答').count()).toBe(2);
  await page.getByText('1次').waitFor();
});
