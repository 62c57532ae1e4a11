// Limits the memory that the requests of one sender take: bodies that are arriving or being worked on, and replies that
// have not been fetched yet. A line that breaks down in the middle of either stays open for minutes.
import type { ServerResponse } from 'node:http';

const megabyte = 1024 ** 2;

/** Nine photos of 10 MB, which a student may send at once, and more of the usual size than a browser sends at a time. */
const mostOfAccount = 96 * megabyte;

/** A guest's address may be that of a school, in which hundreds open the same printed exam at once. */
const mostOfAddress = 256 * megabyte;

interface Sender {
  readonly most: number;
  size: number;
  requests: Set<RequestMemory>;
}

const senders = new Map<string, Sender>();
let changes = 0;

export class RequestMemory {
  private readonly sender: Sender;
  private size = 0;
  /** When the size has changed last, as a number that grows with every change of any request. */
  private latest = 0;
  private giveUp: (() => unknown) | undefined;

  constructor(
    private readonly name: string,
    isGuest: boolean,
    private readonly outgoing?: ServerResponse,
  ) {
    const most = isGuest ? mostOfAddress : mostOfAccount;
    this.sender = senders.get(name) ?? { most, size: 0, requests: new Set() };
    this.sender.requests.add(this);
    senders.set(name, this.sender);
  }

  get hasEnded(): boolean {
    return !this.sender.requests.has(this);
  }

  /**
   * Says how many bytes the request takes by now. When the sender's requests take too much together, those that have been
   * silent for longest are given up, so that a stalled one never keeps out a new one. One without `giveUp` goes on.
   */
  take(size: number, giveUp?: () => unknown): void {
    if (this.hasEnded) return;
    this.sender.size += size - this.size;
    this.size = size;
    this.giveUp = giveUp;
    this.latest = changes += 1;
    if (this.sender.size > this.sender.most) this.makeRoom();
  }

  /** Counts a reply of this many bytes in place of the body. */
  holdReply(size: number): void {
    // A reply that waits for an earlier one of the same connection cannot be ended by itself.
    this.take(size, () => this.outgoing?.req.socket.destroy());
  }

  end(): void {
    if (!this.sender.requests.delete(this)) return;
    this.sender.size -= this.size;
    if (this.sender.requests.size === 0) senders.delete(this.name);
  }

  private makeRoom(): void {
    const longestSilent = [...this.sender.requests].sort((one, other) => one.latest - other.latest);
    for (const request of longestSilent) {
      if (this.sender.size <= this.sender.most) return;
      if (!request.giveUp) continue;
      request.end();
      void request.giveUp();
    }
  }
}

/** Calls `act` when the connection has taken the whole reply, or has closed. */
function whenTaken(outgoing: ServerResponse, act: () => void): void {
  const { socket } = outgoing.req;
  if (socket.destroyed) return act();
  const stop = () => {
    socket.off('close', stop);
    act();
  };
  outgoing.once('finish', stop);
  // A reply that waits for an earlier one of the same connection is not told that the connection has closed.
  socket.once('close', stop);
}

/**
 * Answers a request, whose memory is free when the connection has taken the reply. The work on it goes on, and needs its
 * memory, also after the sender has closed the connection. `sender` is an account or, for a guest, the network address. A
 * test has no connection.
 */
export async function withMemory(
  { sender, isGuest }: { sender: string; isGuest: boolean },
  outgoing: ServerResponse | undefined,
  answer: (memory: RequestMemory) => Promise<Response>,
): Promise<Response> {
  const memory = new RequestMemory(sender, isGuest, outgoing);
  try {
    return await answer(memory);
  } finally {
    if (outgoing) whenTaken(outgoing, () => memory.end());
    else memory.end();
  }
}
