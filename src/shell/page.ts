// One page on the stack: what it shows, and the hooks of its components.
import { isRecord } from '@/api/read';
import { markRaw, nextTick, shallowReactive, type Component } from 'vue';
import { callHooks, type Hook, type HookName, type PageContext, type Registered } from './hooks';
import type { PageAddress } from './query';
import type { PageEntry, Route } from './types';

/** The page's code did not come, or belongs to a build that a newer one has replaced, or the page could not be drawn. */
export type PageFailure = 'chunk' | 'oldBuild' | 'drawing';

type Content =
  { phase: 'loading' } | { phase: 'shown'; component: Component } | { phase: 'failed'; because: PageFailure };

export interface Page extends PageEntry, PageContext {
  readonly id: number;
  readonly declared: Route;
  /** As it was opened: "/pages/infoDetails/infoDetails?id=1" */
  readonly url: string;
  /** The page's position in the history. A page that replaces another inherits its position. */
  place: number;
  content: Content;
  visible: boolean;
  exposed: Record<string, unknown> | null;
  /** The element that scrolls when the page scrolls as a whole. */
  scroller: HTMLElement | null;
  /** The window changed its size while the page was covered. */
  missedResize: boolean;
  /** A pull-down refresh is running. */
  refreshing: boolean;
  /** Resolves when the page has rendered for the first time, has failed or has closed. */
  readonly settled: Promise<void>;
  settle: () => void;
}

let lastId = 0;

export function createPage(declared: Route, url: string, { route, query }: PageAddress, place: number): Page {
  let settle = () => {};
  const settled = new Promise<void>((resolve) => (settle = resolve));
  return shallowReactive<Page>({
    id: ++lastId,
    declared,
    url,
    route: route.slice(1),
    query,
    place,
    content: { phase: 'loading' },
    visible: false,
    exposed: null,
    scroller: null,
    missedResize: false,
    refreshing: false,
    hooks: markRaw(new Set<Registered>()),
    settled,
    settle,
  });
}

/** Runs the hooks of every component of the page; one that fails is logged and stops no other. */
export function runHooks<Name extends HookName>(
  page: Page,
  name: Name,
  ...values: Parameters<Hook<Name>>
): unknown[] {
  return [...page.hooks].flatMap((own) => callHooks(own, name, ...values));
}

/** Stores the members that the page exposes. Vue passes null while the page is covered, but they must stay callable. */
export function keepMembers(page: Page, instance: unknown): void {
  if (isRecord(instance)) page.exposed = instance;
}

/** Runs the page's clean-up hooks and then replaces the page with the error screen. */
export async function failWhileDrawing(page: Page): Promise<void> {
  await nextTick();
  if (page.content.phase !== 'shown') return;
  if (page.visible) runHooks(page, 'hide');
  runHooks(page, 'unload');
  page.exposed = null;
  page.content = { phase: 'failed', because: 'drawing' };
}

/** Runs the page's pull-down refresh hooks and waits for all of them. */
export async function refresh(page: Page): Promise<void> {
  if (page.refreshing) return;
  page.refreshing = true;
  await Promise.all(runHooks(page, 'pullDownRefresh'));
  page.refreshing = false;
}
