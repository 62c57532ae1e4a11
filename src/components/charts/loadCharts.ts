type Renderer = typeof import('./renderer');

let loading: Promise<Renderer> | undefined;

/** The chart library is large: fetched once, for the first chart. A page may call this while it waits for its data. */
export function loadCharts(): Promise<Renderer> {
  loading ??= import('./renderer').catch((failure: unknown) => {
    loading = undefined; // The next chart tries again.
    throw failure;
  });
  return loading;
}
