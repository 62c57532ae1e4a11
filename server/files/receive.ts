// Receives the bodies of requests. A line that breaks down in the middle of an upload stays open for minutes, and what
// has arrived over it stays in memory. So there is a limit for all that one sender has under way.

import { refuse } from '../call';

const megabyte = 1024 ** 2;

/** Nine photos of 10 MB, which a student may send at once, and more of the usual size than a browser sends at a time. */
const mostUnderWay = 96 * megabyte;

interface Arriving {
  size: number;
  /** When its latest bytes came, as a number that grows with every piece that the service receives. */
  latest: number;
  giveUp: () => unknown;
}

/** The bodies that have not arrived whole, by their sender. */
const underWay = new Map<string, Set<Arriving>>();
let pieces = 0;

/** Gives up the bodies that have been silent for longest, so that a stalled upload never keeps out a new one. */
function makeRoom(bodies: Set<Arriving>): void {
  const longestSilent = [...bodies].sort((one, other) => one.latest - other.latest);
  let size = longestSilent.reduce((sum, body) => sum + body.size, 0);
  for (const body of longestSilent) {
    if (size <= mostUnderWay) return;
    size -= body.size;
    bodies.delete(body);
    void body.giveUp();
  }
}

/** Returns undefined if the body is larger than `most`, whose rest is then still to be read. */
export async function receive(
  { body }: Request,
  sender: string,
  most: number,
): Promise<Buffer<ArrayBuffer> | undefined> {
  if (!body) return Buffer.alloc(0);
  const reader = body.getReader();
  const bodies = underWay.get(sender) ?? new Set();
  const arriving: Arriving = { size: 0, latest: 0, giveUp: () => reader.cancel() };
  underWay.set(sender, bodies.add(arriving));
  const received: Uint8Array[] = [];
  try {
    for (let next = await reader.read(); !next.done; next = await reader.read()) {
      received.push(next.value);
      arriving.size += next.value.length;
      arriving.latest = pieces += 1;
      if (arriving.size > most) return undefined;
      makeRoom(bodies);
    }
    if (!bodies.has(arriving)) refuse('上传中断，请重试');
    return Buffer.concat(received);
  } finally {
    reader.releaseLock();
    bodies.delete(arriving);
    if (bodies.size === 0) underWay.delete(sender);
  }
}
