/** Resolves once the browser has painted the next frame. Work that waits for it does not delay that frame. */
export const painted = (): Promise<void> =>
  new Promise((resolve) => requestAnimationFrame(() => setTimeout(resolve)));
