// The page stack as pages meet it: in the real shell, with an address bar in memory.
import { modal } from '@/platform/dialogs';
import { installStore, openStore } from '@/platform/storage';
import { withArguments } from '@/utils/pageUrl';
import { createApp, defineComponent, h, ref, type App, type SetupContext, type VNodeChild } from 'vue';
import { afterEach, beforeEach, describe, expect, it, vi } from 'vitest';
import {
  callMember,
  createShell,
  hideTabBar,
  onPullDownRefresh,
  onReachBottom,
  showTabBar,
  tabBadge,
  tabDot,
  memoryAddress,
  onBackPress,
  onHide,
  onLoad,
  onReady,
  onShow,
  onUnload,
  pageBelow,
  pages,
  type Route,
  type Shell,
} from './index';

/**
 * Setup hands back the render function, so a test can choose whether its page fails in setup, in a
 * hook or while drawing.
 */
type SetupFunction = (props: object, context: SetupContext) => () => VNodeChild;

/**
 * The hooks push to whichever array this variable holds when they run. A test can therefore assign
 * a new array after its preparations and see only the lines of the step it checks.
 */
let log: string[];
/**
 * The answer that the pages made by `page` give to the back hook: true refuses to leave, false
 * lets the page go.
 */
let keeps: boolean;

const url = (name: string) => `/pages/${name}/${name}`;

/**
 * `more` is spread last, so a test can add flags such as `tab` and can also replace `load`.
 */
function plain(name: string, setup: SetupFunction, more: Partial<Route> = {}): Route {
  const component = defineComponent({ setup });
  return { route: url(name), title: name, load: () => Promise.resolve({ default: component }), ...more };
}

/** A page that writes down its hooks. */
const page = (name: string, more: Partial<Route> = {}) =>
  plain(
    name,
    (_, { expose }) => {
      const title = ref(name);
      // `void` drops the new length that `push` returns, so these hooks return undefined.
      const say = (what: string) => () => void log.push(`${name} ${what}`);
      onLoad((query) => void log.push(`${name} load ${JSON.stringify(query)}`));
      onShow(say('show'));
      onReady(say('ready'));
      onHide(say('hide'));
      onUnload(say('unload'));
      onBackPress((from) => {
        log.push(`${name} asked by ${from}`);
        return keeps;
      });
      // The title can be read and changed from outside while another page covers this one.
      // `updateEssay` is deliberately absent from these members, because a test below calls it.
      expose({ updatePage: () => title.value, updateBatchQueType: (text: string) => (title.value = text) });
      return () => {
        // Written at every drawing, not just the first, so the log also shows whether a page was
        // drawn anew.
        log.push(`${name} drawn`);
        return h('h2', title.value);
      };
    },
    more,
  );

const tab = { text: 'tab', icon: 'tab' };
/**
 * Names the open pages from bottom to top. An entry's route has no leading slash, so
 * "pages/list/list" gives "list". Resting tabs are not on the stack and do not appear here.
 */
const open = () => pages().map((entry) => entry.route.split('/')[1]);
/**
 * Reads the headings from the document itself, so a page that is covered and out of the document
 * does not count.
 */
const shown = () => [...document.querySelectorAll('h2')].map((heading) => heading.textContent);

let shell: Shell;
let app: App;
/**
 * The type is taken from the function because `MemoryHistory`, which adds `back`, `forward` and
 * `type` to the address, is not exported.
 */
let address: ReturnType<typeof memoryAddress>;

/**
 * `at` is the address the app is opened with, and `below` lists the addresses that were open under
 * it before a reload. The four standard pages are declared in each test, and `routes` adds to
 * them.
 */
async function start(at = '', routes: Route[] = [], below: string[] = []): Promise<void> {
  address = memoryAddress(at, below);
  // `createShell` also makes this shell the current one, on which `pages`, `tabDot` and the other
  // imported functions act.
  shell = createShell({
    routes: [page('home', { tab }), page('me', { tab }), page('list'), page('details'), ...routes],
    address,
  });
  app = createApp(shell.root);
  app.mount(document.body.appendChild(document.createElement('div')));
  // The start page has run its hooks after this wait, so a log cleared next holds nothing of the
  // start.
  await shell.idle();
}

beforeEach(async () => {
  installStore(await openStore(crypto.randomUUID()));
  log = [];
  keeps = false;
});

afterEach(async () => {
  await shell.stop();
  app.unmount();
  // Unmounting empties the element that `start` appended but leaves it in the body. The helpers
  // search the whole document, so the body is cleared between tests.
  document.body.replaceChildren();
  vi.restoreAllMocks();
});

it('ends what a page asked once the page knows of its end, and leaves what the app asked', async () => {
  await start();
  await shell.push(url('list'));
  // The answer is not awaited here, since it comes only when the dialog ends. It then appears in
  // the log as "go on false", for example.
  const ask = (title: string, outlivesPage = false) =>
    void modal({ title, mustAnswer: !outlivesPage, outlivesPage }).then((yes) => log.push(`${title} ${yes}`));
  ask('network', true);
  ask('go on');
  await shell.push(url('details'));
  await shell.back();
  // Clearing the log here also shows that covering the page did not end its question: "go on
  // false" must still come after this point.
  log = [];
  await shell.switchTab(url('me'));
  expect(log.filter((line) => !line.startsWith('me '))).toEqual(['list unload', 'go on false']);
  // Going back answers the dialog that outlived its page, and the answer is false.
  await shell.userBack();
  expect(log.at(-1)).toBe('network false');
});

describe('the order of the hooks', () => {
  it('hides the page below first, and shows it again after the one above has ended', async () => {
    await start();
    log = [];
    await shell.push(`${url('list')}?id=1`);
    // `change` hides home before it replaces the stack. The new page is marked visible beforehand,
    // so its show hook runs before the first drawing, and ready follows once it is mounted.
    expect(log).toEqual(['home hide', 'list load {"id":"1"}', 'list show', 'list drawn', 'list ready']);
    log = [];
    await shell.back();
    // There is no "list hide", because `end` marks the page as not visible before `change` would
    // hide it. Home is shown again without being loaded or drawn anew.
    expect(log).toEqual(['list asked by code', 'list unload', 'home show']);
    expect(shown()).toEqual(['home']);
  });

  it('ends a page before the one that takes its place loads', async () => {
    await start();
    await shell.push(url('list'));
    log = [];
    await shell.redirect(url('details'));
    // Only the first two lines matter here: the old page must have ended before setup of the new
    // one begins.
    expect(log.slice(0, 2)).toEqual(['list unload', 'details load {}']);
    expect(open()).toEqual(['home', 'details']);
  });

  it('keeps tabs until a relaunch and ends what was pushed on them', async () => {
    await start();
    await shell.push(url('list'));
    log = [];
    await shell.switchTab(url('me'));
    // Home is missing from this log because it was already hidden when list covered it, and as a
    // tab it rests instead of ending.
    expect(log).toEqual(['list unload', 'me load {}', 'me show', 'me drawn', 'me ready']);
    log = [];
    await shell.switchTab(url('home'));
    expect(log).toEqual(['me hide', 'home show']);
    log = [];
    await shell.relaunch(url('me'));
    // Relaunch ends the resting me as well, although me is the page asked for, and opens a new
    // one. Pages end in reverse order with the resting tabs last, so home comes before me.
    expect(log.slice(0, 3)).toEqual(['home unload', 'me unload', 'me load {}']);
    expect(open()).toEqual(['me']);
  });

  it('tells the page on top when the whole app leaves and returns', async () => {
    await start();
    await shell.push(url('list'));
    log = [];
    const state = vi.spyOn(document, 'visibilityState', 'get').mockReturnValue('hidden');
    document.dispatchEvent(new Event('visibilitychange'));
    state.mockReturnValue('visible');
    document.dispatchEvent(new Event('visibilitychange'));
    // Only the page on top is told. Home stays covered throughout and must not appear.
    expect(log).toEqual(['list hide', 'list show']);
  });
});

// Each case gives a target and the query the page must receive. The "%20" inside the JSON would
// turn into a space if it were decoded twice. In the last case "&c=2" stays with the web address,
// and its "%25" is left undecoded.
describe('arguments', () => {
  it.each([
    ['text with signs of its own', withArguments(url('list'), { q: '50% & 1+1=2?' }), { q: '50% & 1+1=2?' }],
    ['an object as JSON', withArguments(url('list'), { q: { a: '%20' } }), { q: '{"a":"%20"}' }],
    ['a stray "%" of a careless caller', `${url('list')}?q=100%&r=1+1`, { q: '100%', r: '1+1' }],
    [
      'a web address that nobody encoded',
      `${url('list')}?a=1&url=https://x.cn/?b=%25&c=2`,
      { a: '1', url: 'https://x.cn/?b=%25&c=2' },
    ],
  ])('arrive as they left: %s', async (_, target, query) => {
    await start();
    await shell.push(target);
    expect(pages().at(-1)?.query).toEqual(query);
  });
});

describe('the page below', () => {
  it('answers to calls and takes values while it is covered', async () => {
    await start();
    await shell.push(url('list'));
    await shell.push(url('details'));
    expect(callMember(pageBelow(), 'updatePage')).toBe('list');
    callMember(pageBelow(), 'updateBatchQueType', 'set');
    // The page exposes no such member, so this call must do nothing and must not throw.
    callMember(pageBelow(), 'updateEssay');
    expect(callMember(pageBelow(), 'updatePage')).toBe('set');
    await shell.back();
    // The title changed while list was covered, and the heading shows it once the page is back.
    expect(shown()).toEqual(['set']);
  });
});

describe('going back', () => {
  it('stays on a page that refuses, and puts the history forward again', async () => {
    await start();
    await shell.push(url('list'));
    keeps = true;
    address.back();
    await shell.idle();
    expect(log.at(-1)).toBe('list asked by user');
    expect(open()).toEqual(['home', 'list']);
    // The browser has already moved to the entry of home when the page is asked, so a refusal has
    // to bring the address back to list.
    expect(address.read()).toBe(url('list'));
    keeps = false;
    address.back();
    await shell.idle();
    expect(open()).toEqual(['home']);
    // Going back leaves the later entry in the history, so moving forward finds the address of
    // list and opens it anew.
    address.forward();
    await shell.idle();
    expect(open()).toEqual(['home', 'list']);
  });

  it('leads home from a page that was opened by its address', async () => {
    await start(`${url('details')}?id=7`);
    expect(open()).toEqual(['details']);
    expect(pages()[0]?.query).toEqual({ id: '7' });
    // The page is asked and agrees, but no page is below it, so nothing is left to go back to.
    // `leave` opens the home tab instead.
    expect(await shell.userBack()).toBe(false);
    expect(log.at(-1)).toBe('details asked by user');
    expect(await shell.leave()).toBe(true);
    expect(open()).toEqual(['home']);
    expect(address.read()).toBe(url('home'));
  });

  it('opens the pages anew that were below before a reload, until a tab has closed them', async () => {
    // The history holds home, list, details and details, with the app opened on the last. The
    // first `leave` opens the lower details and the second opens list with its id of 7.
    await start(url('details'), [], [url('home'), `${url('list')}?id=7`, url('details')]);
    await shell.leave();
    await shell.leave();
    expect([open(), pages()[0]?.query]).toEqual([['list'], { id: '7' }]);
    await shell.switchTab(url('me'));
    await shell.leave();
    expect([open(), address.read()]).toEqual([['home'], url('home')]);
  });
});

describe('what cannot be opened', () => {
  it('refuses undeclared pages, and tabs where a page is asked for', async () => {
    const error = vi.spyOn(console, 'error').mockReturnValue();
    await start('/pages/unknown/unknown');
    expect(open()).toEqual(['home']);
    expect(await shell.push('/pages/unknown/unknown')).toBe(false);
    expect(await shell.push(url('me'))).toBe(false);
    expect(await shell.switchTab(url('list'))).toBe(false);
    expect(open()).toEqual(['home']);
    // One error for each refusal: the unknown start address, the unknown page, the tab given to
    // `push` and the plain page given to `switchTab`.
    expect(error).toHaveBeenCalledTimes(4);
  });

  it('opens one page for two taps', async () => {
    await start();
    // The second call is made before the first has finished. Both report success, yet only one
    // page may be opened.
    expect(await Promise.all([shell.push(url('list')), shell.push(url('list'))])).toEqual([true, true]);
    expect(open()).toEqual(['home', 'list']);
  });
});

/**
 * Matches the text or the label, since a button that shows only an icon has no text. Without a
 * match the result is undefined and `?.click()` does nothing, so the expectation after it has to
 * notice.
 */
const button = (name: string) =>
  [...document.querySelectorAll('button')].find(
    (element) => element.textContent === name || element.getAttribute('aria-label') === name,
  );
const seen = () => document.body.textContent;

describe('a page that goes wrong', () => {
  it.each<[string, SetupFunction]>([
    [
      'while it is set up',
      () => {
        throw new Error('broken');
      },
    ],
    [
      'with its arguments',
      () => {
        onLoad(() => {
          throw new Error('broken');
        });
        return () => 'half a page';
      },
    ],
    [
      'while it is drawn',
      () => () => {
        throw new Error('broken');
      },
    ],
  ])('says so %s, and leads back', async (_, setup) => {
    const error = vi.spyOn(console, 'error').mockReturnValue();
    vi.spyOn(console, 'warn').mockReturnValue();
    await start('', [plain('broken', setup)]);
    await shell.push(url('broken'));
    // `failWhileDrawing` waits a tick before it puts up the error screen, so that screen may come
    // later than the end of `push`.
    await shell.idle();
    expect(seen()).toContain('页面出了点问题');
    button('返回')?.click();
    await shell.idle();
    expect(shown()).toEqual(['home']);
    expect(error).toHaveBeenCalled();
  });

  it('ends in order when it breaks later, and stays when only a handler fails', async () => {
    vi.spyOn(console, 'error').mockReturnValue();
    // Declared outside setup, so that it keeps its value when the page is loaded again.
    const breaks = ref(false);
    const setup = () => {
      onHide(() => void log.push('hide'));
      onUnload(() => void log.push('unload'));
      const fail = () => {
        throw new Error('broken');
      };
      return () => (breaks.value ? fail() : h('button', { onClick: fail }, 'tap'));
    };
    await start('', [plain('broken', setup)]);
    await shell.push(url('broken'));
    button('tap')?.click();
    await shell.idle();
    // An error in a click handler leaves the drawn page intact, so it must not bring up the error
    // screen.
    expect(button('tap')).toBeDefined();
    log = [];
    breaks.value = true;
    await shell.idle();
    // The drawing that throws comes a tick after the change, and `failWhileDrawing` waits for
    // another before it runs the hooks.
    await shell.idle();
    expect(log).toEqual(['hide', 'unload']);
    // Has to be reset before the retry button is clicked, or the new drawing would throw again.
    breaks.value = false;
    button('重试')?.click();
    await shell.idle();
    expect(button('tap')).toBeDefined();
  });

  it('can be loaded again when its code did not come', async () => {
    vi.spyOn(console, 'error').mockReturnValue();
    let online = false;
    const { load } = page('late');
    await start('', [page('late', { load: () => (online ? load() : Promise.reject(new Error('offline'))) })]);
    // True although the code did not come: the page is on the stack and shows the failure with a
    // button to retry.
    expect(await shell.push(url('late'))).toBe(true);
    expect(seen()).toContain('页面没有加载出来');
    online = true;
    button('重试')?.click();
    await shell.idle();
    expect(shown()).toEqual(['late']);
  });
});

describe('a page whose code is still on its way', () => {
  it('shows its title at once, and can be left and covered meanwhile', async () => {
    let arrive = () => {};
    const here = new Promise<void>((resolve) => (arrive = resolve));
    const { load } = page('slow');
    await start('', [page('slow', { load: () => here.then(load) })]);
    const first = shell.push(url('slow'));
    // The title comes from the declared route, so it can be drawn before the component exists.
    await vi.waitFor(() => expect(document.querySelector('h1')?.textContent).toBe('slow'));
    expect(await shell.back()).toBe(true);
    // The code has still not arrived. Closing the page settles it, so the waiting `push` ends
    // instead of hanging.
    expect(await first).toBe(true);

    void shell.push(url('slow'));
    await shell.push(url('details'));
    log = [];
    arrive();
    await shell.idle();
    await shell.back();
    // Here show comes last, unlike in a normal opening. The page was covered before its code came,
    // so it was not marked visible when mounted, and `change` calls its show hooks after it is
    // back.
    expect(log.filter((line) => line.startsWith('slow'))).toEqual([
      'slow load {}',
      'slow drawn',
      'slow ready',
      'slow show',
    ]);
  });
});

describe('the bars', () => {
  it('show what is new on a tab, and lead there', async () => {
    await start();
    expect(document.querySelector('nav')).toBeNull();
    showTabBar();
    // Tabs are counted from 0, so 1 is me. Both tabs have the same text, so only the index tells
    // them apart.
    tabDot(1, true);
    await shell.idle();
    expect(document.title).toBe('home');
    expect(document.querySelector('[aria-label="有新内容"]')?.closest('button')?.textContent).toContain(
      'tab',
    );
    tabBadge(1, '3');
    await shell.idle();
    const second = document.querySelectorAll<HTMLElement>('nav button')[1];
    expect(second?.textContent).toContain('3');
    second?.click();
    await shell.idle();
    expect(open()).toEqual(['me']);
    hideTabBar();
    await shell.idle();
    expect(document.querySelector('nav')).toBeNull();
  });

  it('turn the indicator until a pull-down refresh has ended', async () => {
    let finish = () => {};
    const setup = () => {
      // The promise stays open until the test calls `finish`, which keeps the refresh running
      // while the indicator is checked.
      onPullDownRefresh(() => new Promise<void>((resolve) => (finish = resolve)));
      return () => 'list';
    };
    await start(url('list'), [plain('fresh', setup, { pullDown: 'light' })]);
    await shell.push(url('fresh'));
    const body = document.querySelector('.body');
    const finger = (type: string, clientY: number) =>
      body?.dispatchEvent(new MouseEvent(type, { clientX: 100, clientY, bubbles: true }));
    finger('mousedown', 100);
    finger('mousemove', 300);
    finger('mouseup', 300);
    await shell.idle();
    const indicator = () => document.querySelector('[aria-label="正在刷新"]');
    expect(indicator()).not.toBeNull();
    finish();
    // The refresh ends only after the hook's promise has settled and the page is drawn again, so
    // the check is repeated until it passes.
    await vi.waitFor(() => expect(indicator()).toBeNull());
  });
});

it('tells a page once that its end comes near, and again when it has grown', async () => {
  const setup = () => {
    onReachBottom(() => void log.push('near'));
    return () => 'list';
  };
  await start(url('long'), [plain('long', setup, { reachBottom: 100 })]);
  const body = document.querySelector('.body') ?? document.body;
  const scrollTo = (scrollTop: number, scrollHeight: number) => {
    for (const [name, value] of Object.entries({ scrollTop, scrollHeight, clientHeight: 800 })) {
      // Fixed values replace the element's real measurements. They must be configurable, because
      // each call defines them again.
      Object.defineProperty(body, name, { value, configurable: true });
    }
    body.dispatchEvent(new Event('scroll'));
    // This page logs nothing but "near", so the length is the number of times the hook has run.
    return log.length;
  };
  // With a height of 2000 and 800 visible, 1099 leaves 101 px, which is too far. At 1100 exactly
  // 100 are left and the hook runs. At 1200 the height is unchanged, so it stays silent.
  expect([1099, 1100, 1200].map((top) => scrollTo(top, 2000))).toEqual([0, 1, 1]);
  // After growing to 3000, position 1200 leaves 1000 px and makes the hook ready again. At 2100
  // there are 100 left, so it runs a second time.
  expect([1200, 2100].map((top) => scrollTo(top, 3000))).toEqual([1, 2]);
});
