// The code of the pages: each is fetched once, ahead of time where a page tells what comes next.
import { markRaw, type Component } from 'vue';
import type { Route } from './types';

export interface Chunks {
  /** The page's component, when its code is here already. */
  ready: (route: Route) => Component | undefined;
  fetch: (route: Route) => Promise<Component>;
  /** Fetches these one by one, each when nothing else goes on. */
  expect: (routes: Route[]) => void;
}

export function createChunks(idle: () => Promise<void>): Chunks {
  const components = new Map<Route, Component>();
  const expected = new Set<Route>();

  async function fetch(route: Route): Promise<Component> {
    const component = markRaw((await route.load()).default);
    components.set(route, component);
    return component;
  }

  async function fetchExpected(): Promise<void> {
    for (const route of expected) {
      await idle();
      await quietMoment();
      // What fails now is asked for again when the page opens.
      if (!components.has(route)) await fetch(route).catch(() => undefined);
      expected.delete(route);
    }
  }

  return {
    ready: (route) => components.get(route),
    fetch,
    expect(routes) {
      const isRunning = expected.size > 0;
      for (const route of routes) if (!components.has(route)) expected.add(route);
      if (!isRunning) void fetchExpected();
    },
  };
}

/** Safari lacks idle callbacks. */
const quietMoment = () =>
  new Promise<unknown>((resolve) => {
    if ('requestIdleCallback' in window) window.requestIdleCallback(resolve);
    else setTimeout(resolve, 200);
  });
