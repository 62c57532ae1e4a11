// Opens every page at 360 px: once with real content as the account that it is for, where it also taps the controls, and
// once as a guest without arguments. The routes are dealt out to several test files, so that they run in parallel.
import type { Page, Request } from 'playwright-core';
import { afterAll, beforeAll, describe, expect, it, vi } from 'vitest';
import { HEARTBEAT } from '../../src/features/chat/frames';
import { withArguments } from '../../src/utils/pageUrl';
import {
  logIn,
  openPlainPage,
  openPhone,
  startApp,
  student,
  writeStorage,
  type App,
  type Login,
  type Phone,
} from '../browser';
import { expectAccessible, sampleTime, spaceOutTaps, untilStill } from '../journey';
import { pageTable, type PageEntry } from './pageTable';
import { brokenValues, failureTexts, isBlank, isLoading, sidewaysOverflow } from './screenFaults';
import { faultsOfControls, routeOf } from './taps';

const shards = 4;

let app: App;
let starts = 0;
const phones = new Map<string, Phone>();
/** The logins of the accounts at the running service. */
const logins = new Map<string, Login>();
/** Whether a request may have changed what the running service holds. */
let hasChanged = false;
const pendingRequests = new Set<Request>();

/**
 * The names of the GET requests that change what a page shows. A film's token is noted as a use of its course. The phone's id
 * for push messages (addCid) is shown nowhere.
 */
const changes =
  /^\/(system|plan|exam|store)\/.*\/(add(?!Cid)|create|delete|finish|generate|get\w*(RoomCode|Token|VideoInfo)|hide|login|logout|minus|receive|remove|reOpen|reset|review\/stage|revoke|save|send|transactions$|update)/;
/** The names of the POST requests that only look something up. The questions of a day's task are noted as opened. */
const looksUp = /\/(brushQue|get(?!AiSupervisorPractice)|list|page|quePage)/;

/** Whether the service may hold something else after this request. */
function mayChange(request: Request): boolean {
  const { pathname } = new URL(request.url());
  return request.method() === 'GET' ? changes.test(pathname) : !looksUp.test(pathname);
}

/** Starts a service with new data, at this port unless another program has taken it meanwhile. */
async function startService(port?: string): Promise<void> {
  app = await startApp({ clock: sampleTime, port }).catch(() => startApp({ clock: sampleTime }));
  logins.clear();
  hasChanged = false;
}

/** Leaves the app on this phone, and with it the timers that would go on sending requests. */
async function leaveApp({ page }: Phone): Promise<void> {
  if (page.url() === 'about:blank') return;
  // The browser does not report what a page sends while it closes, so the page can send nothing any more by then. If this
  // fails, the app is just starting anew, and has nothing to save.
  await page.evaluate(() => void (window.fetch = () => new Promise(() => {}))).catch(() => undefined);
  await page.goto('about:blank');
}

/** Starting a service takes longer than opening a page, so one is used until a request may have changed its data. */
async function renewService(): Promise<void> {
  await Promise.all([...phones.values()].map(leaveApp));
  if (!hasChanged) return;
  await app.stop();
  await startService(new URL(app.address).port);
}

/** Each account keeps one phone for the whole file. */
async function phoneOf(account: string): Promise<Phone> {
  return phones.get(account) ?? addPhone(account);
}

/** Leaves nothing on the phone but the account's login. */
async function emptyPhone(phone: Phone, account: string): Promise<void> {
  const { page } = phone;
  await openPlainPage(page, app);
  const session = await page.context().newCDPSession(page);
  // Cookies stay, because sockets need the login's.
  const storageTypes = 'cache_storage,file_systems,indexeddb,local_storage,service_workers';
  await session.send('Storage.clearDataForOrigin', { origin: app.address, storageTypes });
  await session.detach();
  await page.clock.setSystemTime(app.now());
  if (account === 'guest') return;
  const login = logins.get(account) ?? (await logIn(phone, app, account));
  logins.set(account, login);
  await page.evaluate(writeStorage, login);
}

async function addPhone(account: string): Promise<Phone> {
  const phone = await openPhone({ isShared: true, screen: { width: 360, height: 740 } });
  phones.set(account, phone);
  const { page } = phone;
  await page.emulateMedia({ reducedMotion: 'reduce' });
  // The clock dates events too, so it comes before the taps are spaced out.
  await page.clock.setSystemTime(app.now());
  await page.addInitScript(spaceOutTaps);
  await closePopUps(page);
  // A film's request stays open for as long as it plays.
  page.on('request', (request) => request.resourceType() !== 'media' && pendingRequests.add(request));
  page.on('request', (request) => (hasChanged ||= mayChange(request)));
  page.on('websocket', (socket) =>
    socket.on('framesent', ({ payload }) => (hasChanged ||= !payload.includes(HEARTBEAT))),
  );
  page.on('requestfinished', (request) => pendingRequests.delete(request));
  page.on('requestfailed', (request) => pendingRequests.delete(request));
  return phone;
}

/** Closes the hints, greetings and advertisements that cover a page on its first visit, whenever they appear. */
async function closePopUps(page: Page): Promise<void> {
  const buttons = page
    .locator('button')
    .filter({ hasText: /^\s*(知道了|开始今日学习|进入新阶段|开始学习)\s*$/ })
    .or(page.getByRole('dialog', { name: '推荐活动' }).getByLabel('关闭'));
  const closeAll = async () => {
    while ((await buttons.count()) > 0) {
      await buttons.last().tap();
      await untilLoaded(page);
    }
  };
  await page.addLocatorHandler(buttons.first(), closeAll, { noWaitAfter: true });
}

/** Starts the app anew at this address, so that nothing of the previous page is left. */
async function start({ page, errors }: Phone, url: string): Promise<void> {
  errors.length = 0;
  // Without a new query, the browser would only change the fragment of the running app.
  await page.goto(`${app.address}/?${++starts}#${url}`, { waitUntil: 'commit' });
  pendingRequests.clear();
  await page.locator('.shell').waitFor({ state: 'attached' });
}

async function untilLoaded(page: Page): Promise<void> {
  const isBusy = async () =>
    pendingRequests.size > 0 || (await page.evaluate(isLoading)) || pendingRequests.size > 0;
  await expect.poll(isBusy, { message: 'The page is still loading.' }).toBe(false);
  await untilStill(page);
}

async function reach(phone: Phone, route: string): Promise<void> {
  const { args, via } = pageTable[route] ?? {};
  if (!via)
    return start(phone, withArguments(route, args).replace('%7Borigin%7D', encodeURIComponent(app.address)));
  const [from, ...buttons] = via;
  await reach(phone, from);
  for (const name of buttons) {
    await untilLoaded(phone.page);
    await phone.page.getByRole('button', { name }).or(phone.page.getByLabel(name)).last().tap();
  }
}

/** Runs a check in the page, and in the web pages that it embeds. */
const inAllFrames = async (page: Page, check: () => string[]) =>
  (await Promise.all(page.frames().map((frame) => frame.evaluate(check)))).flat();

async function openWithContent(phone: Phone, route: string, shows: string | RegExp): Promise<void> {
  const { page } = phone;
  await reach(phone, route);
  await expect.poll(() => routeOf(page)).toBe(route);
  await untilLoaded(page);
  const named = page.getByLabel(shows).or(page.getByAltText(shows)).or(page.getByTitle(shows));
  const belowTitleBar = page.locator('body *:not(.title-bar *)');
  await page.getByText(shows).or(named).and(belowTitleBar).filter({ visible: true }).first().waitFor();
  await untilLoaded(page);
}

async function checkWithContent(route: string, { as = student, shows }: PageEntry): Promise<void> {
  const phone = await phoneOf(as);
  const { page } = phone;
  const open = async () => {
    // The service and the phone no longer know what earlier taps have changed.
    await renewService();
    await emptyPhone(phone, as);
    await openWithContent(phone, route, shows);
  };
  await open();

  expect.soft(await inAllFrames(page, failureTexts), 'failed states').toEqual([]);
  expect.soft(await inAllFrames(page, brokenValues), 'missing values').toEqual([]);
  // A toast or a dialog may be sliding or fading in just now. A real fault is still there at the next attempt.
  await vi.waitFor(
    async () => {
      expect(await inAllFrames(page, sidewaysOverflow), 'sideways overflow').toEqual([]);
      await expectAccessible(phone);
    },
    { timeout: 30_000, interval: 500 },
  );
  expect(phone.errors, 'console errors').toEqual([]);
  const controls = { page, reopen: open, untilLoaded: () => untilLoaded(page) };
  expect(await faultsOfControls(controls), 'controls').toEqual([]);
}

async function checkAsGuest(route: string): Promise<void> {
  const phone = await phoneOf('guest');
  const { page } = phone;
  await start(phone, route);
  await untilLoaded(page);
  await expect.poll(() => page.evaluate(isBlank), { message: 'The page is blank.' }).toBe(false);
  expect.soft(await page.evaluate(brokenValues), 'missing values').toEqual([]);

  // A page may have sent the guest on to another one, so the way on starts wherever the guest is now.
  const here = routeOf(page);
  const wayOn = page
    .getByRole('button', { name: /^(返回|去登录|关闭.*)$/ })
    .or(page.locator('.tab:not(.selected)'));
  await wayOn.first().tap();
  await expect.poll(() => routeOf(page), { message: 'The way on leads nowhere.' }).not.toBe(here);
  expect(phone.errors, 'console errors').toEqual([]);
}

/** Declares the tests of one shard. Shards count from 1. */
export function openEveryPage(shard: number): void {
  const entries = Object.entries(pageTable).filter((_, index) => index % shards === shard - 1);

  beforeAll(() => startService());

  afterAll(async () => {
    await Promise.all([...phones.values()].map((phone) => phone.close()));
    await app.stop();
  });

  describe('with its content', () => it.each(entries)('%s', checkWithContent));
  describe('as a guest without arguments', () => {
    beforeAll(async () => emptyPhone(await phoneOf('guest'), 'guest'));
    it.each(entries.map(([route]) => route))('%s', checkAsGuest);
  });
}
