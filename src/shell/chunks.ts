// Loads the code of the pages. Each page's chunk is fetched once, and is prefetched if another page expects it.
import { markRaw, type Component } from 'vue';
import { quietMoment } from '@/platform/quietMoment';
import type { Route } from './types';

export interface Chunks {
  /** Returns the page's component if its code has been loaded already. */
  ready: (route: Route) => Component | undefined;
  fetch: (route: Route) => Promise<Component>;
  /** Prefetches the code of these pages one by one, while the browser is idle. */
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
      // A failed prefetch is ignored, because the code is requested again when the page opens.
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
