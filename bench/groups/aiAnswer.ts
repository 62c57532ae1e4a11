// A long answer of the AI: whether the chat stays smooth while 3,000 characters with 70 formulas stream in.
import { setTimeout as sleep } from 'node:timers/promises';
import type { WebSocketRoute } from 'playwright-core';
import { signIn, type App } from '../../e2e/browser';
import { ms, type Group, type Row } from '../rows';
import { openSlowPhone } from '../slowPhone';

/**
 * The chat's WebSocket is answered by this benchmark, which sends markdown with formulas in small
 * pieces and measures the longest frame meanwhile. `step` builds one numbered paragraph with an
 * inline and a block formula, and `stream` sends a text over the socket. `measure` lets the first
 * question through as a warm-up, then holds the socket of the second until the phone is ready to
 * be measured.
 */
const step = (n: number) =>
  String.raw`**第 ${n} 步：**把 $x_{${n}}=\frac{${n}}{${n + 1}}$ 代入原式并且化简，注意分母不能为零，于是得到

$$x_{${n}}^2+\sqrt{${n}}\ge ${n}$$

`;
const answer = Array.from({ length: 35 }, (_, at) => step(at + 1)).join('');

async function stream(socket: WebSocketRoute, text: string): Promise<void> {
  // Six characters every 30 ms are about 200 a second. A piece may end in the middle of a formula,
  // so the chat also has to show unfinished markup.
  for (let at = 0; at < text.length; at += 6) {
    socket.send(text.slice(at, at + 6));
    await sleep(30);
  }
  socket.send('[DONE]');
}

export default { title: 'In the chat with the AI', measure, runs: 3 } satisfies Group;

async function measure(app: App): Promise<Row[]> {
  const phone = await openSlowPhone([]);
  const { page } = phone;
  // The first question gets a short answer, which loads the typesetter. The second one is measured.
  let questions = 0;
  // The route is set before the sign-in, so that it is there when the chat opens its socket. The
  // promise resolves at the second question.
  const asked = new Promise<WebSocketRoute>((resolve) => {
    void page.routeWebSocket(/chat\/aiQue/, (socket) =>
      socket.onMessage((frame) => {
        // Heartbeats come over the same socket and must not count as questions.
        if (String(frame).includes('chatHeartBeat')) return;
        if (++questions === 1) void stream(socket, step(0));
        else resolve(socket);
      }),
    );
  });
  await signIn(phone, app);
  await page.evaluate((hash) => (location.hash = hash), '/pages/AIQue/camera/camera');
  for (const name of ['取消', '拍照', '确定', '有帮助'])
    await page.getByRole('button', { name, exact: true }).tap();
  await page.locator('.katex').first().waitFor();
  await page.getByRole('textbox').fill('请讲得详细一些');
  await page.getByRole('button', { name: '发送' }).tap();
  const socket = await asked;
  await page.waitForTimeout(2000);
  const frame = await phone.longestFrame(() => stream(socket, answer));
  await phone.close();
  return [ms('the longest frame while an answer streams', frame, 50)];
}
