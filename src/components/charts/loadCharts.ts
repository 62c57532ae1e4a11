import { beforePrefetching } from '@/platform/quietMoment';

type Renderer = typeof import('./renderer');

let loading: Promise<Renderer> | undefined;

/** Whether the library has arrived, so that a new chart is drawn without showing that it loads. */
export let areChartsLoaded = false;

/** Fetches the large chart library, once. A page may call this early, while it waits for its data. */
export function loadCharts(): Promise<Renderer> {
  loading ??= import('./renderer').then(
    (renderer) => {
      areChartsLoaded = true;
      return renderer;
    },
    (failure: unknown) => {
      loading = undefined; // The next chart tries again.
      throw failure;
    },
  );
  beforePrefetching(loading);
  return loading;
}
