// The shell's functions for pages. They act on the shell that `createShell` created last.
import { startShell, type Shell, type ShellOptions } from './createShell';
import type { PageEntry, PageMember } from './types';

export { browserAddress } from './browserAddress';
export type { Shell } from './createShell';
export { emit, globalData, on } from './events';
export * from './hooks';
export { memoryAddress } from './memoryAddress';
export { default as PageLayer } from './PageLayer.vue';
export { closeSplash } from './splash';
export { default as TitleBar } from './TitleBar.vue';
export type { AppLifecycle, PageEntry, Route } from './types';

let current: Shell | undefined;

function shell(): Shell {
  if (!current) throw new Error('No shell has been created yet.');
  return current;
}

/** Starts the page stack; mount its `root`. */
export function createShell(options: ShellOptions): Shell {
  current = startShell(options);
  return current;
}

/** Checks an address that comes from outside the app, such as a banner's, before `push` or `relaunch` may have it. */
export const isPageUrl = (url: string): url is PageUrl => shell().hasPage(url);

/** Opens a declared page on top of the stack; false when it was refused. */
export const push = (url: PageUrl) => shell().push(url);
/** Replaces the page on top with this one. */
export const redirect = (url: PageUrl) => shell().redirect(url);
/** Closes every page, including the tab pages, and opens this one. */
export const relaunch = (url: PageUrl) => shell().relaunch(url);
/** Brings a tab page to the front and closes the pushed pages. */
export const switchTab = (url: PageUrl) => shell().switchTab(url);
/** Writes other arguments into the address of the page on top, for a reload. The page itself stays as it is. */
export const replaceArguments: Shell['replaceArguments'] = (args) => shell().replaceArguments(args);
/** Goes back, one page when no number is given. */
export const back = (delta?: number) => shell().back(delta);
/** Goes back one page, or to the home tab if no page was below. A page that a reload has ended opens anew. */
export const leave = () => shell().leave();

/** The pages on the stack, bottom to top. */
export const pages = (): PageEntry[] => shell().stack.value;
/** Finds the topmost open page of a route. */
export const findPage = (route: PageRoute): PageEntry | undefined =>
  pages().findLast((page) => `/${page.route}` === route);
/** The page below the one on top. With a route, only a page of that route counts. */
export function pageBelow(route?: PageRoute): PageEntry | undefined {
  const below = pages().at(-2);
  return route && `/${below?.route}` !== route ? undefined : below;
}
/** Calls what another page exposes under this name; nothing happens when that page or its member is not there. */
export function callMember<Name extends keyof PageMember>(
  page: PageEntry | undefined,
  name: Name,
  ...values: Parameters<PageMember[Name]>
): unknown {
  const member = page?.exposed?.[name];
  return typeof member === 'function' ? Reflect.apply(member, undefined, values) : undefined;
}
/** Prefetches the code of these pages while the browser is idle. */
export const expectPages = (...urls: PageUrl[]) => shell().expect(urls);

export const showTabBar = (): void => void (shell().tabBar.shown = true);
export const hideTabBar = (): void => void (shell().tabBar.shown = false);
/** Shows or hides the red dot of the tab with this index. */
export const tabDot = (index: number, on: boolean): void => {
  const { dots } = shell().tabBar;
  if (on) dots.add(index);
  else dots.delete(index);
};
/** Sets the badge of the tab with this index. An empty text removes the badge. */
export const tabBadge = (index: number, text: string): void => {
  const { badges } = shell().tabBar;
  if (text) badges.set(index, text);
  else badges.delete(index);
};
/** Scrolls the page on top to this distance from its top, in px. */
export const scrollPage = (top: number): void =>
  shell().stack.value.at(-1)?.scroller?.scrollTo({ top, behavior: 'instant' });
