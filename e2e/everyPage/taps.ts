// Taps the controls of a page at their places, and those of the menus, sheets and dialogs that they open.
import type { Page } from 'playwright-core';
import { vi } from 'vitest';
import {
  findControls,
  isAtItsEnd,
  placeToTap,
  unmark,
  watchReactions,
  type Control,
  type Place,
} from './controls';

interface OpenedPage {
  page: Page;
  /** Opens the page again as it was in the beginning. */
  reopen: () => Promise<void>;
  untilLoaded: () => Promise<void>;
}

/** A control, with the one that opened the menu or dialog around it. */
interface Step extends Control {
  opener?: Step;
}

/** The rows of a list do the same, so only the first ones are tapped. */
const tapsOfAKind = 2;

/** The shared controls, such as a title bar's, are tapped once in a test file. */
const tapped = new Set<string>();

export const routeOf = (page: Page) => new URL(page.url()).hash.slice(1).replace(/\?.*/s, '');
const isSame = (one: Control) => (other: Control) => one.kind === other.kind && one.name === other.name;
const pathTo = ({ name, opener }: Step): string =>
  `${opener ? `${pathTo(opener)} → ` : ''}“${name.slice(0, 40)}”`;

/** Whether this becomes true within so many milliseconds. */
const holds = (condition: () => boolean | Promise<boolean>, timeout: number) =>
  vi.waitUntil(condition, { timeout, interval: 30 }).catch(() => false);

/** Returns what is wrong with the controls: covered, cut off, or dead. */
export async function faultsOfControls({ page, reopen, untilLoaded }: OpenedPage): Promise<string[]> {
  const faults: string[] = [];
  const home = routeOf(page);
  let effects = 0;
  const countEffect = () => (effects += 1);

  /** Marks the new controls. A fault counts if it stays, because a dialog or a page may still be opening. */
  async function findNew(afterTap: boolean): Promise<Control[]> {
    const sound: Control[] = [];
    for (let attempt = 1; ; attempt += 1) {
      const found = await page.evaluate(findControls, afterTap);
      const faulty = found.filter((control) => control.faults.length > 0);
      sound.push(...found.filter((control) => control.faults.length === 0));
      if (routeOf(page) !== home) return [];
      if (faulty.length === 0 || attempt === 5) return [...sound, ...faulty];
      await page.waitForTimeout(500);
      await page.evaluate(
        unmark,
        faulty.map(({ mark }) => mark),
      );
    }
  }

  /** Checks the controls that are new on the screen, and returns those that are worth a tap. */
  async function look(opener?: Step): Promise<Step[]> {
    const found = (await findNew(!!opener)).map((control) => ({ ...control, opener }));
    for (const step of found) faults.push(...step.faults.map((fault) => `${pathTo(step)} is ${fault}`));
    return found.filter((step, at) => {
      const key = `${step.kind} ${step.name}`;
      const before = found.slice(0, at).filter(({ kind }) => kind === step.kind);
      const isWorthIt = !tapped.has(key) && before.length < tapsOfAKind;
      if (isWorthIt) tapped.add(key);
      return isWorthIt;
    });
  }

  /** Finds a control that the page has drawn again since it was marked. */
  async function find(step: Step): Promise<Place | null> {
    const place = await page.evaluate(placeToTap, step.mark);
    if (place) return place;
    const again = (await page.evaluate(findControls, true)).find(isSame(step));
    if (!again) return null;
    step.mark = again.mark;
    return page.evaluate(placeToTap, again.mark);
  }

  async function goBack(): Promise<boolean> {
    // Later, because a step back out of the app would break this call off.
    await page.evaluate(() => void setTimeout(() => history.back()));
    const isBack = await holds(() => routeOf(page) === home, 1000);
    if (isBack) await untilLoaded();
    return isBack;
  }

  /** Finds a control whose dialog another tap has closed. What a tap has changed for good is not found again. */
  async function findAgain(step: Step): Promise<Place | null> {
    const place = await find(step);
    if (place) return place;
    await page.keyboard.press('Escape');
    await untilLoaded();
    const opener = step.opener && (await findAgain(step.opener));
    if (opener) {
      await page.touchscreen.tap(opener.x, opener.y);
      await untilLoaded();
    }
    return find(step);
  }

  async function placeOf(step: Step): Promise<Place | null> {
    const isHere = routeOf(page) === home || (await goBack());
    const place = isHere ? await findAgain(step) : null;
    if (place || (isHere && step.opener)) return place;
    await reopen();
    return findAgain(step);
  }

  async function hasEffect(): Promise<boolean> {
    // The page gives no answer while the app starts anew, which is an effect too.
    const reacted = async () =>
      effects > 0 || (await page.evaluate(() => window.reactions !== 0).catch(() => true));
    return holds(reacted, 10_000);
  }

  /** Taps a control, and returns those that have come to the screen by that. */
  async function tapStep(step: Step): Promise<Step[]> {
    const place = await placeOf(step);
    if (!place || (await page.evaluate(isAtItsEnd, step.mark))) return [];
    await page.evaluate(watchReactions);
    effects = 0;
    await page.touchscreen.tap(place.x, place.y);
    if (!(await hasEffect())) faults.push(`${pathTo(step)} does nothing`);
    await untilLoaded();
    return routeOf(page) === home ? look(step) : [];
  }

  /** Taps these controls, and right after each one those that it has brought to the screen. */
  async function tapAll(steps: Step[]): Promise<void> {
    // Two seconds after some taps the app starts anew, which breaks off the step of that moment.
    for (const step of steps) await tapAll(await tapStep(step).catch(() => tapStep(step)));
  }

  // A tab that a tap has opened would stay in front, and this one would draw only one frame a second behind it.
  const closeTab = async (tab: Page) => {
    countEffect();
    await tab.close();
  };

  page.context().on('request', countEffect);
  page.on('filechooser', countEffect);
  page.on('popup', closeTab);
  // The controls that close the page come last, because it would have to be opened again after them.
  const closes = ({ name }: Step) => Number(/^(返回|关闭)/.test(name));
  await tapAll((await look()).sort((one, other) => closes(one) - closes(other)));
  page.context().off('request', countEffect);
  page.off('filechooser', countEffect);
  page.off('popup', closeTab);
  return faults;
}
