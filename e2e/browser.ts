// The app as a student has it: served as `npm start` does it, opened in a phone-sized browser.
import { spawn } from 'node:child_process';
import { once } from 'node:events';
import { mkdtemp, rm } from 'node:fs/promises';
import { createServer } from 'node:net';
import { tmpdir } from 'node:os';
import { join } from 'node:path';
import { createInterface } from 'node:readline';
import { fileURLToPath } from 'node:url';
import { chromium, type Page } from 'playwright-core';

export const smsCode = '246810';

export interface App {
  address: string;
  stop: () => Promise<void>;
}

export interface Phone {
  page: Page;
  /** What the console reported as errors, failures of the content policy included. */
  errors: string[];
  close: () => Promise<void>;
  /** Ends all of the browser's processes the moment this work is done, as a phone does that needs the memory. */
  killAfter: <Result>(work: () => Promise<Result>) => Promise<Result>;
}

const newFolder = () => mkdtemp(join(tmpdir(), 'quorvi-journey-'));

async function freePort(): Promise<number> {
  const server = createServer().listen(0);
  await once(server, 'listening');
  const address = server.address();
  server.close();
  return typeof address === 'object' && address ? address.port : 0;
}

/** Starts what was built, with data of its own. */
export async function startApp(): Promise<App> {
  const data = await newFolder();
  const service = spawn(process.execPath, ['dist/server/main.js'], {
    cwd: fileURLToPath(new URL('..', import.meta.url)),
    env: { ...process.env, PORT: String(await freePort()), DATA: data, SMS_CODE: smsCode },
    stdio: ['ignore', 'pipe', 'inherit'],
  });
  // A run that fails or is broken off leaves nothing behind.
  process.once('exit', () => service.kill());
  const address = await addressPrintedBy(service.stdout);
  return {
    address,
    async stop() {
      service.kill();
      if (service.exitCode === null) await once(service, 'exit');
      await rm(data, { recursive: true });
    },
  };
}

async function addressPrintedBy(output: NodeJS.ReadableStream): Promise<string> {
  for await (const line of createInterface(output)) {
    const [address] = /http:\/\/\S+/.exec(line) ?? [];
    if (address) return address.replace(/\/$/, '');
  }
  throw new Error('The app did not start.');
}

export interface PhoneOptions {
  /** The folder of an earlier phone, to find what that one stored. */
  profile?: string;
  screen?: { width: number; height: number };
}

export async function openPhone({
  profile,
  screen = { width: 390, height: 844 },
}: PhoneOptions = {}): Promise<Phone> {
  const folder = profile ?? (await newFolder());
  const context = await chromium.launchPersistentContext(folder, {
    executablePath: process.env.CHROMIUM,
    args: ['--use-fake-device-for-media-stream', '--use-fake-ui-for-media-stream'],
    viewport: screen,
    hasTouch: true,
    isMobile: true,
    locale: 'zh-CN',
    timezoneId: 'Asia/Shanghai',
  });
  const page = context.pages()[0] ?? (await context.newPage());
  page.setDefaultTimeout(30_000);
  const errors: string[] = [];
  page.on('pageerror', (error) => errors.push(String(error)));
  page.on('console', (message) => {
    if (message.type() === 'error') errors.push(`${message.text()} ${message.location().url}`.trim());
  });

  return {
    page,
    errors,
    async close() {
      await context.close();
      if (!profile) await rm(folder, { recursive: true });
    },
    async killAfter(work) {
      const gone = context.waitForEvent('close');
      const session = await context.browser()?.newBrowserCDPSession();
      const { processInfo = [] } = (await session?.send('SystemInfo.getProcessInfo')) ?? {};
      const result = await work();
      for (const { id } of processInfo) process.kill(id, 'SIGKILL');
      await gone;
      return result;
    },
  };
}

/** Signs a sample account in, as a student does it. */
export async function signIn(
  { page }: Pick<Phone, 'page'>,
  { address }: App,
  number = '13800000001',
): Promise<void> {
  await page.goto(`${address}/#/pages/login/login`);
  await sendLoginForm(page, number);
  await page.waitForURL(/#\/pages\/index\/index$/);
}

export async function sendLoginForm(page: Phone['page'], number = '13800000001'): Promise<void> {
  await page.getByRole('button', { name: '账号密码登录' }).tap();
  await page.getByLabel('手机号或账号ID').fill(number);
  await page.getByLabel('密码', { exact: true }).fill('quorvi-demo');
  await page.getByLabel('我已阅读并同意').check();
  await page.getByRole('button', { name: '登录', exact: true }).tap();
}
