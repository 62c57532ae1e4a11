// Time on a question, and tickets that tell a late reply from a current one.
import { sum } from '@/utils/lists';

/** Measures time while it runs and hands it on; it does not know which question that time belongs to. */
export class PracticeClock {
  startedAt: number | null = null;

  constructor(
    readonly onDelta: (elapsedMs: number) => void,
    /** Not the time of day, which can be set while a question is on the screen. */
    readonly now: () => number = () => performance.now(),
  ) {}

  /** A running clock keeps its start. */
  start(): void {
    this.startedAt ??= this.now();
  }

  flush(): void {
    if (this.startedAt === null) return;
    const now = this.now();
    const elapsed = Math.max(0, Math.round(now - this.startedAt));
    this.startedAt = now;
    if (elapsed) this.onDelta(elapsed);
  }

  pause(): void {
    this.flush();
    this.startedAt = null;
  }
}

/** One counter a channel. A reply is applied only while its ticket is still the channel's latest. */
export class RequestGate {
  readonly sequence = new Map<string, number>();

  next(channel: string): number {
    const ticket = (this.sequence.get(channel) ?? 0) + 1;
    this.sequence.set(channel, ticket);
    return ticket;
  }

  current(channel: string, ticket: number): boolean {
    return this.sequence.get(channel) === ticket;
  }

  /** Makes every reply that is still on its way stale. */
  invalidate(): void {
    for (const channel of this.sequence.keys()) this.next(channel);
  }
}

/** The time spent on these questions together. */
export const workedMs = (questions: { elapsedMs: number }[]): number =>
  sum(questions.map(({ elapsedMs }) => elapsedMs));
