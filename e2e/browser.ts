// The app as a student has it: served as `npm start` does it, opened in a phone-sized browser.
import { spawn } from 'node:child_process';
import { once } from 'node:events';
import { mkdtemp, rm } from 'node:fs/promises';
import { createServer } from 'node:net';
import { tmpdir } from 'node:os';
import { join } from 'node:path';
import { createInterface } from 'node:readline';
import { fileURLToPath } from 'node:url';
import { chromium, type Browser, type Page } from 'playwright-core';
import { record, text } from '../src/api/read';
import { readDate } from '../src/utils/dateUtils';

export const student = '13800000001';
export const teacher = '13800000002';
export const administrator = '13800000003';

export const smsCode = '246810';
const password = 'quorvi-demo';

export interface App {
  address: string;
  /** The folder of the service's database. */
  data: string;
  /** The time on the service's clock. */
  now: () => Date;
  /** Moves the service's clock forward. */
  skipTime: (milliseconds: number) => Promise<void>;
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

/**
 * Starts the built app with a new database. `clock` is the service's time at the start, in China: "2026-03-09 06:30". A
 * browser that knows the `port` still has the app in its cache.
 */
export async function startApp({ clock = '', port = '' } = {}): Promise<App> {
  const data = await newFolder();
  const PORT = port || String(await freePort());
  const service = spawn(process.execPath, ['--import=./e2e/movableClock.mjs', 'dist/server/main.js'], {
    cwd: fileURLToPath(new URL('..', import.meta.url)),
    env: { ...process.env, PORT, DATA: data, SMS_CODE: smsCode, CLOCK: clock },
    stdio: ['ignore', 'pipe', 'inherit', 'ipc'],
  });
  // A run that fails or is broken off leaves nothing behind.
  const end = () => service.kill();
  process.once('exit', end);
  const address = await addressPrintedBy(service.stdout);
  let ahead = clock ? readDate(clock).getTime() - Date.now() : 0;
  return {
    address,
    data,
    now: () => new Date(Date.now() + ahead),
    async skipTime(milliseconds) {
      service.send(milliseconds);
      await once(service, 'message');
      ahead += milliseconds;
    },
    async stop() {
      process.off('exit', end);
      end();
      if (service.exitCode === null) await once(service, 'exit');
      await rm(data, { recursive: true });
    },
  };
}

async function addressPrintedBy(output: NodeJS.ReadableStream | null): Promise<string> {
  for await (const line of output ? createInterface(output) : []) {
    const [address] = /http:\/\/\S+/.exec(line) ?? [];
    if (address) return address.replace(/\/$/, '');
  }
  throw new Error('The app did not start.');
}

/** Starting a browser takes two seconds of work, so phones that need none of their own share this one. */
let sharedBrowser: Promise<Browser> | undefined;

export async function closeSharedBrowser(): Promise<void> {
  await (await sharedBrowser)?.close();
  sharedBrowser = undefined;
}

export interface PhoneOptions {
  /** The folder of an earlier phone, to find what that one stored. */
  profile?: string;
  screen?: { width: number; height: number };
  /** Further command-line arguments for the browser. */
  browserArgs?: string[];
  /** Opens the phone in the shared browser, which must not be killed. Nothing that it stores outlives it. */
  isShared?: boolean;
}

export async function openPhone({
  profile,
  screen = { width: 390, height: 844 },
  browserArgs = [],
  isShared = false,
}: PhoneOptions = {}): Promise<Phone> {
  const browser = {
    executablePath: process.env.CHROMIUM,
    args: ['--use-fake-device-for-media-stream', '--use-fake-ui-for-media-stream', ...browserArgs],
  };
  const settings = {
    viewport: screen,
    hasTouch: true,
    isMobile: true,
    locale: 'zh-CN',
    timezoneId: 'Asia/Shanghai',
  };
  const folder = profile ?? (isShared ? '' : await newFolder());
  const context = folder
    ? await chromium.launchPersistentContext(folder, { ...browser, ...settings })
    : await (await (sharedBrowser ??= chromium.launch(browser))).newContext(settings);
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
      if (folder && !profile) await rm(folder, { recursive: true });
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

/** What the app stores on a phone that is signed in. */
export type Login = Record<'token' | 'user', string>;

/** Signs a sample account in with one HTTP request. */
export async function logIn({ page }: Pick<Phone, 'page'>, { address }: App, number: string): Promise<Login> {
  // The request shares its cookies with the browser, so the phone also gets the cookie that sockets need.
  const response = await page.request.post(`${address}/system/user/login`, {
    data: { phonenumber: number, password },
  });
  const { data, msg } = record(await response.json());
  const { token, user } = record(data);
  if (!token) throw new Error(`${number} could not sign in: ${text(msg)}`);
  return { token: text(token), user: JSON.stringify(user) };
}

/** Leaves the app for a plain page of the same origin, from which `writeStorage` can reach the app's storage. */
export const openPlainPage = (tab: Page, { address }: App) => tab.goto(`${address}/static/web/about.html`);

/** Signs a sample account in before the app starts. */
export async function storeLogin(phone: Pick<Phone, 'page'>, app: App, number = student): Promise<void> {
  const login = await logIn(phone, app, number);
  // A tab of its own keeps the plain page out of the history.
  const tab = await phone.page.context().newPage();
  await openPlainPage(tab, app);
  await tab.evaluate(writeStorage, login);
  await tab.close();
}

/** Runs in the page, and writes the values in the format of `platform/storage`. */
export function writeStorage(values: Record<string, unknown>): Promise<unknown> {
  return new Promise((resolve, reject) => {
    const opening = indexedDB.open('quorvi');
    opening.onupgradeneeded = () => opening.result.createObjectStore('values');
    opening.onerror = reject;
    opening.onsuccess = () => {
      const transaction = opening.result.transaction('values', 'readwrite', { durability: 'strict' });
      for (const [key, value] of Object.entries(values))
        transaction.objectStore('values').put(JSON.stringify(value), key);
      transaction.oncomplete = () => resolve(undefined);
      transaction.onabort = reject;
    };
  });
}

/** Starts the app on its home tab, with a sample account signed in. */
export async function signIn(phone: Pick<Phone, 'page'>, app: App, number = student): Promise<void> {
  await storeLogin(phone, app, number);
  await phone.page.goto(app.address);
  await phone.page.waitForURL(/#\/pages\/index\/index$/);
}

/** Fills in and sends the sign-in page's form, as a student does. */
export async function sendLoginForm(page: Phone['page'], number = student): Promise<void> {
  await page.getByRole('button', { name: '账号密码登录' }).tap();
  await page.getByLabel('手机号或账号ID').fill(number);
  await page.getByLabel('密码', { exact: true }).fill(password);
  await page.getByLabel('我已阅读并同意').check();
  await page.getByRole('button', { name: '登录', exact: true }).tap();
}
