// The stack of open pages, and the hooks that run when it changes.
import { endDialogsOf, giveDialogsTo } from '@/platform/dialogs';
import { hasNewBuild, reload } from '@/platform/runtime';
import { computed, nextTick, shallowRef, type ComputedRef, type ShallowRef } from 'vue';
import type { Chunks } from './chunks';
import { createPage, runHooks, type Page } from './page';
import { parseUrl } from './query';
import type { AppLifecycle, Route } from './types';

/** The animation of the last change: a page slides in, fades in, slides out, or is replaced without motion. */
type Motion = 'forth' | 'fade' | 'back' | 'still';

export interface PageStack {
  /** The open pages, bottom to top. */
  stack: Readonly<ShallowRef<Page[]>>;
  top: ComputedRef<Page | undefined>;
  /** The tab pages that stay alive while another tab is shown. */
  restingTabs: Readonly<ShallowRef<Page[]>>;
  motion: Readonly<ShallowRef<Motion>>;
  /** Creates a page and starts loading its code. `change` puts it on the stack. */
  open: (route: Route, url: string, place: number) => Page;
  /** Loads and renders a failed page again. */
  reopen: (page: Page) => Promise<void>;
  /** Replaces the stack, and runs the hooks of the affected pages in order. */
  change: (next: Page[], keepTabs?: boolean) => Promise<void>;
  /** Watches the window's visibility and size. Returns a function that stops watching. */
  followWindow: () => () => void;
}

export function createPageStack(chunks: Chunks, app: AppLifecycle): PageStack {
  const stack = shallowRef<Page[]>([]);
  const restingTabs = shallowRef<Page[]>([]);
  const motion = shallowRef<Motion>('still');
  const top = computed(() => stack.value.at(-1));
  let inFront = false;

  async function load(page: Page): Promise<void> {
    try {
      // A page whose code is cached renders at once, without waiting for a promise.
      const component = chunks.ready(page.declared) ?? (await chunks.fetch(page.declared));
      page.content = { phase: 'shown', component };
    } catch (error) {
      console.error(`The page ${page.route} could not be loaded.`, error);
      page.content = { phase: 'failed', because: (await hasNewBuild()) ? 'oldBuild' : 'chunk' };
    }
    await nextTick();
    page.settle();
  }

  function open(route: Route, url: string, place: number): Page {
    const page = createPage(route, url, parseUrl(url), place);
    void load(page);
    return page;
  }

  async function reopen(page: Page): Promise<void> {
    const because = page.content.phase === 'failed' ? page.content.because : undefined;
    if (because === 'oldBuild') return reload().catch(() => undefined);
    page.content = { phase: 'loading' };
    await load(page);
    // The browser may remember that the code did not come, so the app is reloaded if the retry fails too.
    if (because === 'chunk' && !chunks.ready(page.declared)) await reload().catch(() => undefined);
  }

  function show(page: Page): void {
    if (page.visible || !inFront) return;
    page.visible = true;
    runHooks(page, 'show');
    if (page.missedResize) runHooks(page, 'resize');
    page.missedResize = false;
  }

  function hide(page: Page): void {
    if (!page.visible) return;
    page.visible = false;
    runHooks(page, 'hide');
  }

  function end(page: Page): void {
    page.visible = false;
    runHooks(page, 'unload');
    page.settle();
  }

  async function change(next: Page[], keepTabs = true): Promise<void> {
    const alive = [...restingTabs.value, ...stack.value];
    const left = alive.filter((page) => !next.includes(page));
    const resting = keepTabs ? left.filter((page) => page.declared.tab) : [];
    const before = top.value;
    const after = next.at(-1);

    giveDialogsTo(after?.id);
    for (const page of left.reverse()) if (!resting.includes(page)) end(page);
    if (before && before !== after) hide(before);
    // Dialogs close after the unload hooks, so that a page does not mistake this for the student's "cancel".
    for (const page of left) endDialogsOf(page.id);
    const isNew = after && !alive.includes(after);
    // A new page runs its show hooks during setup. An existing page runs them once it is back in the document.
    if (isNew) after.visible = inFront;
    motion.value = motionBetween(stack.value, next);
    restingTabs.value = resting;
    stack.value = next;
    await nextTick();
    if (after && !isNew) show(after);
  }

  function followVisibility(): void {
    const isVisible = document.visibilityState === 'visible';
    if (isVisible === inFront) return;
    inFront = isVisible;
    if (isVisible) {
      app.onShow?.();
      if (top.value) show(top.value);
    } else {
      if (top.value) hide(top.value);
      app.onHide?.();
    }
  }

  function resize(): void {
    for (const page of [...restingTabs.value, ...stack.value]) {
      if (page.visible) runHooks(page, 'resize');
      else page.missedResize = true;
    }
  }

  function followWindow(): () => void {
    document.addEventListener('visibilitychange', followVisibility);
    window.addEventListener('resize', resize);
    followVisibility();
    return () => {
      document.removeEventListener('visibilitychange', followVisibility);
      window.removeEventListener('resize', resize);
    };
  }

  return { stack, top, restingTabs, motion, open, reopen, change, followWindow };
}

function motionBetween(from: Page[], to: Page[]): Motion {
  const [shorter, longer] = from.length < to.length ? [from, to] : [to, from];
  const isOver = shorter.every((page, index) => page === longer[index]);
  if (!shorter.length || !isOver || shorter.length === longer.length) return 'still';
  if (longer === from) return 'back';
  return to.at(-1)?.declared.appear ?? 'forth';
}
