// Opening, closing and exchanging pages, one after another, with the browser's history beside the stack.
import { closeTopDialog } from '@/platform/dialogs';
import { h, markRaw, nextTick, shallowReactive, type Component } from 'vue';
import { createChunks } from './chunks';
import { forgetShared } from './events';
import type { BackFrom } from './hooks';
import { refresh, runHooks, type Page } from './page';
import { createPageStack, type PageStack } from './pageStack';
import { parseUrl } from './query';
import ShellRoot from './ShellRoot.vue';
import { closeSplash } from './splash';
import { provideShell } from './useShell';
import type { Address, AppLifecycle, Route } from './types';

export interface ShellOptions {
  /** The first tab among them is the home tab. */
  routes: Route[];
  address: Address;
  /** Hears of the app's own start, show and hide, each before the page on top does. */
  app?: AppLifecycle;
  /** Whether pages slide in and out. */
  animated?: boolean;
}

export interface TabBarState {
  shown: boolean;
  /** Red dots and numbers by the tab's place from 0. */
  dots: Set<number>;
  badges: Map<number, string>;
}

type Navigate = (url: string) => Promise<boolean>;

export interface Shell extends Pick<PageStack, 'stack' | 'restingTabs' | 'motion' | 'reopen'> {
  /** To be mounted once. */
  root: Component;
  tabs: Route[];
  tabBar: TabBarState;
  animated: boolean;
  push: Navigate;
  redirect: Navigate;
  relaunch: Navigate;
  switchTab: Navigate;
  back: (delta?: number) => Promise<boolean>;
  leave: () => Promise<boolean>;
  /** The phone's back key. False: the page stays, or nothing is left to go back to. */
  userBack: () => Promise<boolean>;
  /** The title bar's back button, which leads home from a page that stands alone. */
  barBack: () => Promise<boolean>;
  /** Lets the code of these pages load while nothing else goes on. */
  expect: (urls: string[]) => void;
  /** What a pull-down on the page on top does. */
  pullDown: () => Promise<void>;
  /** Resolves when no page is opening, closing or loading. */
  idle: () => Promise<void>;
  /** Takes the history back to its beginning, so that nothing of this run lies behind the next one. */
  rewind: () => Promise<void>;
  /** Ends every page and listens to nothing any more. */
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

  // --- One after another ---

  let lastTurn: Promise<unknown> = Promise.resolve();

  function inTurn<Result>(act: () => Promise<Result>): Promise<Result> {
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

  /** Tells once the page is drawn, has failed or is closed again. The next one need not wait for that. */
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

  /** Leaves one page on the stack, at the bottom of the history. */
  async function openAlone(url: string, route: Route, keepTabs: boolean): Promise<Page> {
    const place = stack.value[0]?.place ?? 0;
    const alive = [...restingTabs.value, ...stack.value].find((page) => page.declared === route);
    const page = keepTabs && alive ? alive : open(route, url, place);
    page.place = place;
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

  const stays = (from: BackFrom) =>
    top.value !== undefined && runHooks(top.value, 'backPress', from).includes(true);

  async function goBack(delta: number, from: BackFrom): Promise<boolean> {
    if (delta < 1 || stays(from) || stack.value.length < 2) return false;
    await change(stack.value.slice(0, Math.max(1, stack.value.length - delta)));
    await address.returnTo(topPlace());
    return true;
  }

  async function goAway(from: BackFrom): Promise<boolean> {
    if (stack.value.length > 1) return goBack(1, from);
    if (top.value?.declared === home || stays(from)) return false;
    await openAlone(home.route, home, true);
    return true;
  }

  /** The user has moved in the history, and the stack follows. */
  async function follow(place: number | undefined, url: string): Promise<void> {
    const goesBack = place !== undefined && place < topPlace();
    if (goesBack && (closeTopDialog() || stays('user'))) return address.returnTo(topPlace());
    const known = stack.value.find((page) => page.place === place);
    if (known) return change(stack.value.filter((page) => page.place <= known.place));
    const route = find(url, 'any');
    if (!route) return address.returnTo(topPlace());
    // An address typed by hand stands alone; an entry that was left before opens anew in its place.
    const page = open(route, url, place ?? topPlace() + 1);
    if (place === undefined) address.write({ url, key: page.place }, 'replace');
    await change([...stack.value.filter((below) => place !== undefined && below.place < place), page]);
  }

  const stopFollowing = address.onUserMove((place, url) => void inTurn(() => follow(place, url)));

  // --- Start and end ---

  let unfollowWindow = () => {};

  async function openFirst(): Promise<void> {
    unfollowWindow = followWindow();
    const asked = address.read();
    const route = asked ? find(asked, 'any') : undefined;
    const url = route ? asked : home.route;
    const page = open(route ?? home, url, 0);
    address.write({ url, key: 0 }, 'replace');
    // The home tab shows the bar and closes the splash itself, once it lets the student in.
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
    back: (delta = 1) => inTurn(() => goBack(delta, 'code')),
    leave: () => inTurn(() => goAway('code')),
    userBack: () => inTurn(async () => closeTopDialog() || (await goBack(1, 'user'))),
    barBack: () => inTurn(() => goAway('user')),
    expect: (urls) => chunks.expect(urls.flatMap((url) => find(url, 'any') ?? [])),
    pullDown: async () => top.value && refresh(top.value),
    idle,
    rewind: () => inTurn(() => address.returnTo(stack.value[0]?.place ?? 0)),
    async stop() {
      stopFollowing();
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
