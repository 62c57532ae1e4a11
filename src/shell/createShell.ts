// Opens, closes and replaces pages, one navigation at a time, and keeps the browser's history in step with the stack.
import { closeTopDialog, hasOpenDialog, stopWaiting } from '@/platform/dialogs';
import { withArguments } from '@/utils/pageUrl';
import { h, markRaw, nextTick, shallowReactive, watch, type Component } from 'vue';
import { createChunks } from './chunks';
import { forgetShared } from './events';
import type { BackFrom } from './hooks';
import { refresh, runHooks, type Page } from './page';
import { createPageStack, type PageStack } from './pageStack';
import { parseUrl } from './query';
import ShellRoot from './ShellRoot.vue';
import { closeSplash } from './splash';
import { provideShell } from './useShell';
import type { Address, AppLifecycle, Route, UserMove } from './types';

export interface ShellOptions {
  /** All routes. The first tab among them is the home tab. */
  routes: Route[];
  address: Address;
  /** Receives the app's start, show and hide events. */
  app?: AppLifecycle;
  /** Whether pages slide in and out. */
  animated?: boolean;
}

interface TabBarState {
  shown: boolean;
  /** The tabs' red dots and badges, by tab index. */
  dots: Set<number>;
  badges: Map<number, string>;
}

type Navigate = (url: string) => Promise<boolean>;

export interface Shell extends Pick<PageStack, 'stack' | 'restingTabs' | 'motion' | 'reopen'> {
  /** The root component, which must be mounted once. */
  root: Component;
  tabs: Route[];
  tabBar: TabBarState;
  animated: boolean;
  push: Navigate;
  redirect: Navigate;
  relaunch: Navigate;
  switchTab: Navigate;
  /** Whether this address leads to a page of the app. Any other address is logged. */
  hasPage: (url: string) => boolean;
  replaceArguments: (args: Parameters<typeof withArguments>[1]) => Promise<void>;
  back: (delta?: number) => Promise<boolean>;
  leave: () => Promise<boolean>;
  /** Handles the phone's back key. Resolves with false if the page stays, or if there is no page to go back to. */
  userBack: () => Promise<boolean>;
  /** Handles the title bar's back button, which opens the home tab when no page was below. */
  barBack: () => Promise<boolean>;
  /** Prefetches the code of these pages while the browser is idle. */
  expect: (urls: string[]) => void;
  /** Runs the pull-down refresh of the page on top. */
  pullDown: () => Promise<void>;
  /** Resolves when no page is opening, closing or loading. */
  idle: () => Promise<void>;
  /** Returns to the first history entry, so that the back button finds no old pages after a restart. */
  rewind: () => Promise<void>;
  /** Closes every page and removes the shell's listeners. */
  stop: () => Promise<void>;
}

export function startShell({ routes, address, app = {}, animated = false }: ShellOptions): Shell {
  const declared = new Map(routes.map((route) => [route.route, route]));
  const tabs = routes.filter((route) => route.tab);
  const home = firstOf([...tabs, ...routes]);
  const tabBar = shallowReactive<TabBarState>({
    shown: false,
    dots: shallowReactive(new Set<number>()),
    badges: shallowReactive(new Map<number, string>()),
  });
  const chunks = createChunks(idle);
  const { stack, top, restingTabs, motion, open, reopen, change, followWindow } = createPageStack(
    chunks,
    app,
  );
  const topPlace = () => top.value?.place ?? 0;
  const isAlone = () => stack.value.length === 1;

  // --- The navigation queue ---

  let lastTurn: Promise<unknown> = Promise.resolve();

  function inTurn<Result>(act: () => Result | Promise<Result>): Promise<Result> {
    const turn = lastTurn.then(act);
    lastTurn = turn.catch((error: unknown) => console.error('The page stack failed.', error));
    return turn;
  }

  async function idle(): Promise<void> {
    let seen: unknown;
    while (seen !== lastTurn) {
      seen = lastTurn;
      await lastTurn;
      await Promise.all(stack.value.map((page) => page.settled));
    }
    await nextTick();
  }

  // --- Opening ---

  function find(url: string, wanted: 'tab' | 'page' | 'any'): Route | undefined {
    const { route } = parseUrl(url);
    const found = declared.get(route);
    const fits = wanted === 'any' || (wanted === 'tab') === Boolean(found?.tab);
    if (found && fits) return found;
    console.error(found ? `${route} is ${found.tab ? 'a' : 'no'} tab.` : `${route} is no page of the app.`);
    return undefined;
  }

  /** Resolves once the page has rendered, failed or closed. The next navigation in the queue does not wait for that. */
  async function whenOpen(turn: Promise<Page>): Promise<boolean> {
    const page = await turn;
    await page.settled;
    return true;
  }

  const opening = new Map<string, Promise<boolean>>();

  async function push(url: string): Promise<boolean> {
    const running = opening.get(url);
    if (running) return running;
    const route = find(url, 'page');
    if (!route) return false;
    const turn = inTurn(async () => {
      const page = open(route, url, topPlace() + 1);
      address.write({ url, key: page.place }, 'push');
      await change([...stack.value, page]);
      return page;
    });
    const opened = whenOpen(turn).finally(() => opening.delete(url));
    opening.set(url, opened);
    return opened;
  }

  async function redirect(url: string): Promise<boolean> {
    const route = find(url, 'page');
    if (!route) return false;
    const turn = inTurn(async () => {
      const page = open(route, url, topPlace());
      address.write({ url, key: page.place }, 'replace');
      await change([...stack.value.slice(0, -1), page]);
      return page;
    });
    return whenOpen(turn);
  }

  function replaceArguments(args: Parameters<typeof withArguments>[1]): Promise<void> {
    const page = top.value;
    return inTurn(() => {
      if (page && page === top.value)
        address.write({ url: withArguments(page.declared.route, args), key: page.place }, 'replace');
    });
  }

  /** Makes this the only page on the stack, at the first history entry. */
  async function openAlone(url: string, route: Route, keepTabs: boolean): Promise<Page> {
    const place = stack.value[0]?.place ?? 0;
    const alive = [...restingTabs.value, ...stack.value].find((page) => page.declared === route);
    const page = keepTabs && alive ? alive : open(route, url, place);
    page.place = place;
    endedPages = [];
    await change([page], keepTabs);
    await address.returnTo(place);
    address.write({ url: page.url, key: place }, 'replace');
    return page;
  }

  async function relaunch(url: string): Promise<boolean> {
    const route = find(url, 'any');
    return route !== undefined && whenOpen(inTurn(() => openAlone(url, route, false)));
  }

  async function switchTab(url: string): Promise<boolean> {
    const route = find(url, 'tab');
    return route !== undefined && whenOpen(inTurn(() => openAlone(url, route, true)));
  }

  // --- Going back ---

  /** The addresses of the pages that a reload has ended. The last of them has the place -1. */
  let endedPages = address.below;

  function stays(from: BackFrom): boolean {
    if (from === 'user') stopWaiting();
    return top.value !== undefined && runHooks(top.value, 'backPress', from).includes(true);
  }

  async function goBack(delta: number, from: BackFrom): Promise<boolean> {
    if (delta < 1 || stays(from) || stack.value.length < 2) return false;
    await change(stack.value.slice(0, Math.max(1, stack.value.length - delta)));
    await address.returnTo(topPlace());
    return true;
  }

  async function goAway(from: BackFrom): Promise<boolean> {
    if (stack.value.length > 1) return goBack(1, from);
    if (top.value?.declared === home || stays(from)) return false;
    const place = topPlace() - 1;
    const ended = place < 0 ? endedPages.at(place) : undefined;
    const route = ended && find(ended, 'any');
    if (route) await openEnded(ended, route, place);
    else await openAlone(home.route, home, true);
    return true;
  }

  async function openEnded(url: string, route: Route, place: number): Promise<void> {
    await change([open(route, url, place)]);
    await address.returnTo(place);
    address.write({ url, key: place }, 'replace');
  }

  /** Leaves the page and waits for the one below, which has to load first if a reload has ended it. */
  async function leave(): Promise<boolean> {
    const left = await inTurn(() => goAway('code'));
    await top.value?.settled;
    return left;
  }

  /** Updates the stack after the user has gone back or forward in the browser's history. */
  async function follow({ key: place, url, leaveApp }: UserMove): Promise<void> {
    if (leaveApp) return closeTopDialog() ? undefined : leaveApp();
    const goesBack = place !== undefined && place < topPlace();
    if (goesBack && (closeTopDialog() || stays('user'))) return address.returnTo(topPlace());
    const known = stack.value.find((page) => page.place === place);
    if (known) return change(stack.value.filter((page) => page.place <= known.place));
    const route = find(url, 'any');
    if (!route) return address.returnTo(topPlace());
    // A typed address becomes the only page. An entry that the user returns to is opened again at its old position.
    const page = open(route, url, place ?? topPlace() + 1);
    if (place === undefined) address.write({ url, key: page.place }, 'replace');
    await change([...stack.value.filter((below) => place !== undefined && below.place < place), page]);
  }

  /** Without a spare entry, the back button on the only page would leave the app instead of closing a dialog. */
  function updateSpareEntry(): void {
    void inTurn(async () => {
      // A sheet that was told to close is gone only after the next render.
      await nextTick();
      await address.keepSpareEntry(isAlone() && hasOpenDialog());
    });
  }

  const stopWatchingDialogs = watch([isAlone, hasOpenDialog], updateSpareEntry);
  const stopFollowing = address.onUserMove((move) => {
    void inTurn(() => follow(move));
    updateSpareEntry();
  });

  // --- Start and end ---

  let unfollowWindow = () => {};

  async function openFirst(): Promise<void> {
    unfollowWindow = followWindow();
    const asked = address.read();
    const route = asked ? find(asked, 'any') : undefined;
    const url = route ? asked : home.route;
    const page = open(route ?? home, url, 0);
    address.write({ url, key: 0 }, 'replace');
    // The home tab shows the tab bar and closes the splash screen itself, once the back end has answered.
    const isHome = page.declared === home;
    tabBar.shown = !isHome;
    await change([page]);
    if (!isHome) void page.settled.then(closeSplash);
  }

  void inTurn(openFirst);

  const shell: Shell = {
    root: markRaw({
      setup() {
        provideShell(shell);
        return () => h(ShellRoot);
      },
    }),
    stack,
    restingTabs,
    motion,
    reopen,
    tabs,
    tabBar,
    animated,
    push,
    redirect,
    relaunch,
    switchTab,
    hasPage: (url) => find(url, 'any') !== undefined,
    replaceArguments,
    back: (delta = 1) => inTurn(() => goBack(delta, 'code')),
    leave,
    userBack: () => inTurn(async () => closeTopDialog() || (await goBack(1, 'user'))),
    barBack: () => inTurn(() => goAway('user')),
    expect: (urls) => chunks.expect(urls.flatMap((url) => find(url, 'any') ?? [])),
    pullDown: async () => top.value && refresh(top.value),
    idle,
    rewind: () =>
      inTurn(async () => {
        await address.returnTo(stack.value[0]?.place ?? 0);
        await address.dropSpareEntry();
      }),
    async stop() {
      stopFollowing();
      stopWatchingDialogs();
      unfollowWindow();
      await inTurn(() => change([], false));
      forgetShared();
    },
  };
  return shell;
}

function firstOf(routes: Route[]): Route {
  const [first] = routes;
  if (!first) throw new Error('An app without routes has nothing to show.');
  return first;
}
