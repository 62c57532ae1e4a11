// What journeys share: the app started once a test file, a phone for each visit, and what every screen is held to.
import type axe from 'axe-core';
import { readFileSync } from 'node:fs';
import { createRequire } from 'node:module';
import { afterAll, expect, onTestFinished } from 'vitest';
import {
  closeSharedBrowser,
  openPhone,
  startApp,
  storeLogin,
  student,
  type App,
  type Phone,
  type PhoneOptions,
} from './browser';

declare global {
  interface Window {
    axe: typeof axe;
    /** The time between the next tap and the last one as the app sees it, in ms. */
    tapInterval?: number;
  }
}

/** The samples follow the calendar, so journeys start at this time in China unless they need another one. */
export const sampleTime = '2026-12-27 07:00';

interface VisitOptions extends PhoneOptions {
  /** The phone number of the sample account that is signed in; true stands for the sample student. */
  signedIn?: boolean | string;
  /**
   * The time in China at which the clocks of the service and of the phone start: "2026-03-09 06:30". The default is
   * `sampleTime`. Visits with the same `now`, or without one, share a service and its data.
   */
  now?: string;
  /** The app sees the taps when they happen. Otherwise it sees them at least two seconds apart. */
  realPace?: boolean;
}

/** The services that this test file has started, by the time at which their clocks began. */
const apps = new Map<string, Promise<App>>();

/** The open phones, each with the service whose clock it follows. */
const followers = new Map<Phone, App>();

afterAll(async () => {
  await closeSharedBrowser();
  await Promise.all([...apps.values()].map(async (app) => (await app).stop()));
});

/** The service that the visits with this `now` share. */
export function appAt(clock: string): Promise<App> {
  const app = apps.get(clock) ?? startApp({ clock });
  apps.set(clock, app);
  return app;
}

/**
 * Opens the app at this page on a phone, the home tab when none is named. The test fails when the console reports an
 * error before the end, the content policy's included; a test that causes one takes it out of `errors`.
 */
export async function visit(
  url = '',
  { signedIn = false, now = sampleTime, realPace = false, ...options }: VisitOptions = {},
): Promise<Phone> {
  const started = await appAt(now);
  const phone = await openPhone({ isShared: !options.profile, ...options });
  onTestFinished(async () => {
    followers.delete(phone);
    await phone.close();
    expect(phone.errors).toEqual([]);
  });
  if (signedIn) await storeLogin(phone, started, signedIn === true ? student : signedIn);
  followers.set(phone, started);
  await phone.page.clock.setSystemTime(started.now());
  // After the clock, which dates events too.
  if (!realPace) await phone.page.addInitScript(spaceOutTaps);
  await phone.page.goto(url ? `${started.address}/#${url}` : started.address);
  return phone;
}

/**
 * Runs in the page. A journey taps faster than a person, and the app would drop some of its taps as meant for what was
 * there before. So the events are dated as if two seconds more had passed before each tap.
 */
export function spaceOutTaps(): void {
  const own = Object.getOwnPropertyDescriptor(Event.prototype, 'timeStamp');
  const timeOf = (event: Event) => Number(own?.get?.call(event));
  let [pressed, dated] = [0, 0];
  window.addEventListener(
    'pointerdown',
    (event) => {
      dated += window.tapInterval ?? timeOf(event) - pressed + 2000;
      pressed = timeOf(event);
    },
    true,
  );
  Object.defineProperty(Event.prototype, 'timeStamp', {
    get(this: Event) {
      return dated + timeOf(this) - pressed;
    },
  });
}

/**
 * Moves the clocks of this test file's services and phones forward. The phones' timers do not fire any earlier.
 */
export async function skipMinutes(minutes: number): Promise<void> {
  for (const app of apps.values()) await (await app).skipTime(minutes * 60_000);
  for (const [{ page }, app] of followers) await page.clock.setSystemTime(app.now());
}

/** Waits until the animations of this page, or of a frame in it, have finished. */
export async function untilStill(page: Pick<Phone['page'], 'waitForFunction'>): Promise<void> {
  await page.waitForFunction(() =>
    document
      .getAnimations()
      .every(
        ({ playState, effect }) => playState !== 'running' || effect?.getTiming().iterations === Infinity,
      ),
  );
}

/** Taps these buttons in turn. Of several with one name it takes the last, which is that of a dialog in front. */
export async function tap(page: Phone['page'], ...names: (string | RegExp)[]): Promise<void> {
  for (const name of names) {
    await untilStill(page);
    await page.getByRole('button', { name }).last().tap();
  }
}

/** Taps the title bar's back button this many times, each time on the page that the last tap has led to. */
export async function tapBack(page: Phone['page'], times = 1): Promise<void> {
  for (let step = 0; step < times; step++) {
    const left = page.url();
    await tap(page, '返回');
    await page.waitForURL(({ href }) => href !== left);
  }
}

/** Opens a page by its address in the running app. This is for pages to which no button leads from here. */
export async function openPage(page: Phone['page'], route: string): Promise<void> {
  await untilStill(page);
  await page.evaluate((hash) => (location.hash = hash), route);
}

/** Taps a tab of the tab bar. */
export async function openTab(page: Phone['page'], name: string): Promise<void> {
  await untilStill(page);
  await page.getByRole('navigation', { name: '主导航' }).getByRole('button', { name }).tap();
}

/** The minified build, which a page loads in half the time. */
const axeSource = readFileSync(createRequire(import.meta.url).resolve('axe-core/axe.min.js'), 'utf8');

/** Fails on what keeps people from using the screen. The selected tab's colour is the brand's own and exempt. */
export async function expectAccessible({ page }: Phone): Promise<void> {
  // A screen that is still fading in or out has too little contrast.
  await page.locator('#splash.closing').waitFor({ state: 'detached' });
  await untilStill(page);
  await page.evaluate(axeSource);
  const found = await page.evaluate(async () => {
    const { violations } = await window.axe.run(
      { exclude: ['.tab.selected'] },
      { resultTypes: ['violations'] },
    );
    return violations
      .filter(({ impact }) => impact === 'serious' || impact === 'critical')
      .map(({ id, nodes }) => `${id}: ${nodes.map(({ html }) => html).join('\n')}`);
  });
  expect(found).toEqual([]);
  expect(await page.evaluate(textsBelow12px)).toEqual([]);
}

/** Runs in the page. Formulas are left out: their indices are small by nature. */
function textsBelow12px(): string[] {
  const hasOwnText = (element: Element) =>
    [...element.childNodes].some((node) => node instanceof Text && node.data.trim());
  return [...document.querySelectorAll('#app *:not(.katex *)')]
    .filter((element) => hasOwnText(element) && element.getClientRects().length > 0)
    .filter((element) => parseFloat(getComputedStyle(element).fontSize) < 12)
    .map((element) => element.outerHTML);
}
