import { painted } from '@/platform/painted';
import { pause } from '@/utils/pause';

let turn: Promise<unknown> = Promise.resolve();
const waiting = new Map<Element, () => void>();

function drawTopmost(): void {
  const [box] = [...waiting.keys()].sort((one, other) =>
    one.compareDocumentPosition(other) & Node.DOCUMENT_POSITION_FOLLOWING ? -1 : 1,
  );
  if (!box) return;
  const draw = waiting.get(box);
  waiting.delete(box);
  draw?.();
}

/**
 * Queues the drawing of a chart into its box, the topmost chart first. One chart takes a slow phone 100 ms, so each is
 * painted before the next is drawn.
 */
export function inTurn(box: Element, draw: () => void): void {
  waiting.set(box, draw);
  turn = turn
    // The browser reports the charts of a page in any order, but all in one task.
    .then(() => pause(0))
    .then(drawTopmost)
    .catch((failure: unknown) => console.error('A chart could not be drawn.', failure))
    .then(painted);
}
