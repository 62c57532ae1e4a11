// What journeys share: the app started once a test file, a phone for each visit, and what every screen is held to.
import axe from 'axe-core';
import { afterAll, expect, onTestFinished } from 'vitest';
import { openPhone, signIn, startApp, type App, type Phone, type PhoneOptions } from './browser';

declare global {
  interface Window {
    axe: typeof axe;
  }
}

let app: Promise<App> | undefined;
let student: ReturnType<typeof signedInStudent> | undefined;

afterAll(async () => (await app)?.stop());

/** What a phone holds once the sample student has signed in on it. */
async function signedInStudent(started: App) {
  const phone = await openPhone();
  await signIn(phone, started);
  const state = await phone.page.context().storageState({ indexedDB: true });
  await phone.close();
  return state;
}

/**
 * Opens the app at this page on a phone, the home tab when none is named. The test fails when the console reports an
 * error before the end, the content policy's included; a test that causes one takes it out of `errors`.
 */
export async function visit(
  url = '',
  { signedIn = false, ...options }: PhoneOptions & { signedIn?: boolean } = {},
): Promise<Phone> {
  const started = await (app ??= startApp());
  const phone = await openPhone(options);
  onTestFinished(async () => {
    await phone.close();
    expect(phone.errors).toEqual([]);
  });
  if (signedIn) {
    student ??= signedInStudent(started);
    await phone.page.context().setStorageState(await student);
  }
  await phone.page.goto(url ? `${started.address}/#${url}` : started.address);
  return phone;
}

/** Fails on what keeps people from using the screen. The selected tab's colour is the brand's own and exempt. */
export async function expectAccessible({ page }: Phone): Promise<void> {
  await page.evaluate(axe.source);
  const found = await page.evaluate(async () => {
    const { violations } = await window.axe.run({ exclude: ['.tab.selected'] });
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
