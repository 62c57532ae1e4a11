let urgent: Promise<unknown> | undefined;

/** Holds back all prefetching until this download has ended, so that it has the network to itself. */
export function beforePrefetching(download: Promise<unknown>): void {
  urgent = Promise.allSettled([urgent, download]);
}

/** Resolves when the browser has nothing else to do. Safari lacks idle callbacks, and waits a short time instead. */
export async function quietMoment(): Promise<void> {
  await new Promise((resolve) => {
    if ('requestIdleCallback' in window) window.requestIdleCallback(resolve);
    else setTimeout(resolve, 200);
  });
  const awaited = urgent;
  if (!awaited) return;
  await awaited;
  if (urgent === awaited) urgent = undefined;
  // The page that waited for the download now uses it, so this waits for another quiet moment.
  await quietMoment();
}
