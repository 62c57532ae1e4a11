// `npm run picture`: makes the README's pictures of the app in art/readme/. Each shows four screens side by side.
import { mkdir, writeFile } from 'node:fs/promises';
import type { Page } from 'playwright-core';
import { openPhone, startApp, storeLogin, type App } from './browser';

interface Screen {
  url: string;
  /** The button to tap after the page has opened. */
  tap?: RegExp;
}

/** The samples follow the calendar, so the pictures are always taken at this time. */
const clock = '2026-12-24 08:30';

const pictures: Record<string, Screen[]> = {
  study: [
    { url: '/pages/index/index' },
    { url: '/pages/practiceNew/practiceNew' },
    { url: '/pages/examRecord/paperDetail/paperDetail?id=7' },
    { url: '/pages/teach/classroomDetail/classroomDetail?id=201' },
  ],
  help: [
    { url: '/pages/AIQue/chatHistory/chatHistory', tap: /^韦达定理/ },
    { url: '/pages/essayCorrect/jobDetail/jobDetail?id=2&role=stu' },
    { url: '/pages/AILearningAssistant/dailyPreparationPlan/dailyPreparationPlan' },
    { url: '/pages/guihua/guihua' },
  ],
};

/** Waits until the page has loaded and its animations have ended, and closes the pop-ups that cover it. */
async function settle(page: Page): Promise<void> {
  const closeButtons = page
    .getByRole('button', { name: /^(知道了|开始今日学习|进入新阶段|开始学习)$/ })
    .or(page.getByRole('dialog', { name: '推荐活动' }).getByLabel('关闭'));
  await page.waitForLoadState('networkidle');
  await page.waitForTimeout(3000);
  if ((await closeButtons.count()) === 0) return;
  await closeButtons.last().tap();
  await settle(page);
}

async function screenshotOf(app: App, { url, tap }: Screen): Promise<Buffer> {
  const phone = await openPhone();
  const { page } = phone;
  await storeLogin(phone, app);
  await page.clock.setSystemTime(app.now());
  await page.goto(`${app.address}/#${url}`);
  await settle(page);
  if (tap) {
    await page.getByRole('button', { name: tap }).last().tap();
    await settle(page);
  }
  const screenshot = await page.screenshot();
  await phone.close();
  return screenshot;
}

/** Returns one WebP picture of these screenshots. Playwright cannot write that format, so Chromium is asked directly. */
async function sideBySide(screenshots: Buffer[]): Promise<Buffer> {
  const { page, close } = await openPhone({ screen: { width: 1710, height: 904 } });
  await page.setContent(`
    <meta name="viewport" content="width=device-width">
    <style>
      body { display: flex; gap: 30px; margin: 0; padding: 30px; background: #eceef1 }
      img { border-radius: 28px; box-shadow: 0 8px 30px rgb(0 0 0 / 15%) }
    </style>
    ${screenshots.map((png) => `<img src="data:image/png;base64,${png.toString('base64')}">`).join('')}`);
  const session = await page.context().newCDPSession(page);
  const { data } = await session.send('Page.captureScreenshot', { format: 'webp', quality: 88 });
  await close();
  return Buffer.from(data, 'base64');
}

const folder = new URL('../art/readme/', import.meta.url);
const app = await startApp({ clock });
await mkdir(folder, { recursive: true });
for (const [name, screens] of Object.entries(pictures)) {
  const screenshots = await Promise.all(screens.map((screen) => screenshotOf(app, screen)));
  await writeFile(new URL(`${name}.webp`, folder), await sideBySide(screenshots));
}
await app.stop();
