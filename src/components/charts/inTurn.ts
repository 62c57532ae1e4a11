import { painted } from '@/platform/painted';

let turn: Promise<unknown> = Promise.resolve();

/** Queues the drawing of a chart. One chart takes a slow phone 100 ms, so each is painted before the next is drawn. */
export function inTurn(draw: () => void): void {
  turn = turn
    .then(draw)
    .catch((failure: unknown) => console.error('A chart could not be drawn.', failure))
    .then(painted);
}
