let turn: Promise<unknown> = Promise.resolve();

const painted = () => new Promise((resolve) => requestAnimationFrame(() => setTimeout(resolve)));

/** A chart takes a cheap phone a tenth of a second: each stands on the screen before the next one is drawn. */
export function inTurn(draw: () => void): void {
  turn = turn
    .then(draw)
    .catch((failure: unknown) => console.error('A chart could not be drawn.', failure))
    .then(painted);
}
