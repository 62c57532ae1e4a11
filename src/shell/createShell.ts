// The page stack: what is open, in which order it opens and closes, and how the history follows.
import { closeTopDialog } from '@/platform/dialogs';
import {
  computed,
  h,
  markRaw,
  nextTick,
  ref,
  shallowReactive,
  shallowRef,
  type Component,
  type Ref,
  type ShallowRef,
} from 'vue';
import { forgetShared } from './events';
import { createPage, refresh, runHooks, type Page } from './page';
import { parseUrl } from './query';
import ShellRoot from './ShellRoot.vue';
import { closeSplash } from './splash';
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

function motionBetween(from: Page[], to: Page[]): Motion {
  const [shorter, longer] = from.length < to.length ? [from, to] : [to, from];
  const isSame = shorter.every((page, index) => page === longer[index]);
  if (!shorter.length || !isSame || shorter.length === longer.length) return 'still';
  if (longer === from) return 'back';
  return to.at(-1)?.declared.appear ?? 'forth';
}

function firstOf(routes: Route[]): Route {
  const [first] = routes;
  if (!first) throw new Error('An app without routes has nothing to show.');
  return first;
}

/** How the last change of the stack looks: a page comes over the others, one goes away, or pages are exchanged. */
export type Motion = 'forth' | 'fade' | 'back' | 'still';

export interface Shell {
  /** To be mounted once. */
  root: Component;
  /** The open pages, bottom to top. */
  stack: Readonly<ShallowRef<Page[]>>;
  /** Tab pages that live on while another tab is shown. */
  restingTabs: Readonly<ShallowRef<Page[]>>;
  tabs: Route[];
  tabBar: TabBarState;
  animated: boolean;
  motion: Readonly<Ref<Motion>>;
  push: (url: string) => Promise<boolean>;
  redirect: (url: string) => Promise<boolean>;
  relaunch: (url: string) => Promise<boolean>;
  switchTab: (url: string) => Promise<boolean>;
  back: (delta?: number) => Promise<boolean>;
  leave: () => Promise<boolean>;
  /** The phone's back key. False: the page stays, or nothing is left to go back to. */
  userBack: () => Promise<boolean>;
  /** The title bar's back button, which leads home from a page that stands alone. */
  barBack: () => Promise<boolean>;
  /** Loads and draws a page anew that has failed. */
  reopen: (page: Page) => void;
  /** What a pull-down on the page on top does. */
  pullDown: () => Promise<void>;
  /** Resolves when no page is opening, closing or loading. */
  idle: () => Promise<void>;
  /** Opens what the address names, else the home tab. */
  start: () => void;
  /** Takes the history back to its beginning, so that nothing of this run lies behind the next one. */
  rewind: () => Promise<void>;
  /** Ends every page and listens to nothing any more. */
  stop: () => Promise<void>;
}

type From = 'user' | 'code';

export function buildShell({ routes, address, app = {}, animated = false }: ShellOptions): Shell {
  const declared = new Map(routes.map((route) => [route.route, route]));
  const tabs = routes.filter((route) => route.tab);
  const home = firstOf([...tabs, ...routes]);

  const stack = shallowRef<Page[]>([]);
  const restingTabs = shallowRef<Page[]>([]);
  const motion = ref<Motion>('still');
  const top = computed(() => stack.value.at(-1));
  const tabBar = shallowReactive<TabBarState>({
    shown: true,
    dots: shallowReactive(new Set<number>()),
    badges: shallowReactive(new Map<number, string>()),
  });
  const chunks = new Map<Route, Component>();
  const opening = new Map<string, Promise<boolean>>();
  let inFront = document.visibilityState === 'visible';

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

  // --- The pages ---

  async function load(page: Page): Promise<void> {
    let component = chunks.get(page.declared);
    if (!component) {
      try {
        component = markRaw((await page.declared.load()).default);
        chunks.set(page.declared, component);
      } catch (error) {
        console.error(`The page ${page.route} could not be loaded.`, error);
        page.content = { phase: 'failed', because: 'chunk' };
        page.settle();
        return;
      }
    }
    page.content = { phase: 'shown', component };
    await nextTick();
    page.settle();
  }

  function open(route: Route, url: string, place: number): Page {
    const page = createPage(route, url, parseUrl(url), place);
    void load(page);
    return page;
  }

  function reopen(page: Page): void {
    page.content = { phase: 'loading' };
    void load(page);
  }

  function end(page: Page): void {
    page.visible = false;
    runHooks(page, 'unload');
    page.settle();
  }

  /** Turns the stack into another one, with every hook in its order. */
  async function change(next: Page[], keepTabs = true): Promise<void> {
    const before = top.value;
    const after = next.at(-1);
    const left = [...restingTabs.value, ...stack.value].filter((page) => !next.includes(page));
    const resting = keepTabs ? left.filter((page) => page.declared.tab) : [];
    motion.value = motionBetween(stack.value, next);
    for (const page of left.reverse()) if (!resting.includes(page)) end(page);
    if (before?.visible && before !== after) {
      before.visible = false;
      runHooks(before, 'hide');
    }
    const isNew = after && ![...restingTabs.value, ...stack.value].includes(after);
    // A new page shows itself once it is set up; an old one after it is back in the document.
    if (isNew) after.visible = inFront;
    restingTabs.value = resting;
    stack.value = next;
    await nextTick();
    if (!isNew) show(after);
  }

  function show(page: Page | undefined): void {
    if (!page || page.visible || !inFront) return;
    page.visible = true;
    runHooks(page, 'show');
  }

  // --- What pages ask for ---

  function find(url: string, wanted: 'tab' | 'page' | 'any'): Route | undefined {
    const route = declared.get(parseUrl(url).route);
    if (!route) console.error(`The page ${parseUrl(url).route} is not declared.`);
    else if (wanted !== 'any' && (wanted === 'tab') !== Boolean(route.tab)) {
      console.error(`${route.route} ${route.tab ? 'is a tab: switch to it' : 'is no tab'}.`);
      return undefined;
    }
    return route;
  }

  const topPlace = () => top.value?.place ?? 0;

  const opened = async (page: Page): Promise<boolean> => {
    await page.settled;
    return true;
  };

  function push(url: string): Promise<boolean> {
    const running = opening.get(url);
    if (running) return running;
    const route = find(url, 'page');
    if (!route) return Promise.resolve(false);
    const turn = inTurn(async () => {
      const page = open(route, url, topPlace() + 1);
      address.write({ url, key: page.place }, 'push');
      await change([...stack.value, page]);
      return page;
    });
    const done = turn.then(opened).finally(() => opening.delete(url));
    opening.set(url, done);
    return done;
  }

  function redirect(url: string): Promise<boolean> {
    const route = find(url, 'page');
    if (!route) return Promise.resolve(false);
    return inTurn(async () => {
      const page = open(route, url, topPlace());
      address.write({ url, key: page.place }, 'replace');
      await change([...stack.value.slice(0, -1), page]);
      return page;
    }).then(opened);
  }

  /** The only page on the stack, at the bottom of the history. */
  async function openAlone(url: string, route: Route, keepTabs: boolean): Promise<Page> {
    const place = stack.value[0]?.place ?? 0;
    const resting = [...restingTabs.value, ...stack.value].find((page) => page.declared === route);
    const page = keepTabs && resting ? resting : open(route, url, place);
    page.place = place;
    await change([page], keepTabs);
    await address.returnTo(place);
    address.write({ url: page.url, key: place }, 'replace');
    return page;
  }

  function relaunch(url: string): Promise<boolean> {
    const route = find(url, 'any');
    if (!route) return Promise.resolve(false);
    return inTurn(() => openAlone(url, route, false)).then(opened);
  }

  function switchTab(url: string): Promise<boolean> {
    const route = find(url, 'tab');
    if (!route) return Promise.resolve(false);
    return inTurn(() => openAlone(url, route, true)).then(opened);
  }

  const stays = (from: From) => {
    const page = top.value;
    return page !== undefined && runHooks(page, 'backPress', from).includes(true);
  };

  async function goBack(delta: number, from: From): Promise<boolean> {
    const remaining = stack.value.slice(0, Math.max(1, stack.value.length - delta));
    if (remaining.length === stack.value.length || stays(from)) return false;
    await change(remaining);
    await address.returnTo(topPlace());
    return true;
  }

  async function goAway(from: From): Promise<boolean> {
    if (stack.value.length > 1) return goBack(1, from);
    if (top.value?.declared === home || stays(from)) return false;
    await openAlone(home.route, home, true);
    return true;
  }

  const back = (delta = 1) => inTurn(() => goBack(delta, 'code'));
  const leave = () => inTurn(() => goAway('code'));

  const userBack = () => inTurn(async () => closeTopDialog() || (await goBack(1, 'user')));
  const barBack = () => inTurn(() => goAway('user'));

  // --- What the user does in the history ---

  async function follow(place: number | undefined, url: string): Promise<void> {
    const goesBack = place !== undefined && place < topPlace();
    if (goesBack && (closeTopDialog() || stays('user'))) return address.returnTo(topPlace());
    const known = stack.value.find((page) => page.place === place);
    if (known) return change(stack.value.filter((page) => page.place <= known.place));
    const route = find(url, 'any');
    if (!route) return address.returnTo(topPlace());
    // An address typed by hand stands alone; an entry left earlier opens anew in its place.
    const page = open(route, url, place ?? topPlace() + 1);
    if (place === undefined) address.write({ url, key: page.place }, 'replace');
    await change([...stack.value.filter((below) => place !== undefined && below.place < place), page]);
  }

  // --- Start ---

  function becomeVisible(): void {
    const now = document.visibilityState === 'visible';
    if (now === inFront) return;
    inFront = now;
    if (now) {
      app.onShow?.();
      show(top.value);
    } else if (top.value?.visible) {
      top.value.visible = false;
      runHooks(top.value, 'hide');
      app.onHide?.();
    }
  }

  const stopFollowing = address.onUserMove((place, url) => void inTurn(() => follow(place, url)));
  document.addEventListener('visibilitychange', becomeVisible);

  function start(): void {
    forgetShared();
    if (inFront) app.onShow?.();
    const asked = address.read();
    const route = asked ? find(asked, 'any') : undefined;
    const url = route ? asked : home.route;
    void inTurn(async () => {
      const page = open(route ?? home, url, 0);
      address.write({ url, key: 0 }, 'replace');
      await change([page]);
      // The home tab closes the splash itself, once it has something to show.
      if (page.declared !== home) void page.settled.then(closeSplash);
    });
  }

  async function stop(): Promise<void> {
    stopFollowing();
    document.removeEventListener('visibilitychange', becomeVisible);
    await inTurn(() => change([], false));
  }

  const shell: Shell = {
    stack,
    restingTabs,
    tabs,
    tabBar,
    animated,
    motion,
    push,
    redirect,
    relaunch,
    switchTab,
    back,
    leave,
    userBack,
    barBack,
    reopen,
    pullDown: async () => top.value && refresh(top.value),
    idle,
    root: markRaw({ name: 'ShellRoot', render: () => h(ShellRoot, { shell }) }),
    start,
    rewind: () => inTurn(() => address.returnTo(stack.value[0]?.place ?? 0)),
    stop,
  };
  return shell;
}
