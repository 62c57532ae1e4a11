import { beforePrefetching } from '@/platform/quietMoment';

type Renderer = typeof import('./renderer');

let loading: Promise<Renderer> | undefined;

/** Fetches the large chart library, once. A page may call this early, while it waits for its data. */
export function loadCharts(): Promise<Renderer> {
  loading ??= import('./renderer').catch((failure: unknown) => {
    loading = undefined; // The next chart tries again.
    throw failure;
  });
  beforePrefetching(loading);
  return loading;
}
