/** In ms. A request ends sooner, so a window whose turn takes longer has been suspended by the phone. */
const longestTurn = 70_000;

/**
 * Runs `work` once no other window has its turn under this name. The turn of a window that is closed or killed ends at
 * once. Browsers have locks only on HTTPS and localhost; elsewhere, nobody waits.
 */
export async function takeTurn(name: string, work: () => unknown): Promise<void> {
  if (!('locks' in navigator)) return;
  const signal = AbortSignal.timeout(longestTurn);
  await navigator.locks.request(name, { signal }, work).catch(() => undefined);
}
