/** Resolves when the browser has nothing else to do. Safari lacks idle callbacks, and waits a short time instead. */
export const quietMoment = () =>
  new Promise<unknown>((resolve) => {
    if ('requestIdleCallback' in window) window.requestIdleCallback(resolve);
    else setTimeout(resolve, 200);
  });
