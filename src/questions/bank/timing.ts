// Measures the time on a question, and recognises responses that arrive too late.
import { list, number } from '@/api/read';
import { sum } from '@/utils/lists';

/**
 * Measures time while it is running, and passes it to `onDelta`. It does not know to which question the time belongs.
 */
export class PracticeClock {
  startedAt: number | null = null;

  constructor(
    readonly onDelta: (elapsedMs: number) => void,
    /** The monotonic clock is used, because the time of day can be changed while a question is on screen. */
    readonly now: () => number = () => performance.now(),
  ) {}

  /** Starts the clock. A clock that is already running is not reset. */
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

/** Numbers the requests of each channel. A response is applied only if no newer request of its channel was made. */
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

  /** Makes all responses obsolete that have not arrived yet. */
  invalidate(): void {
    for (const channel of this.sequence.keys()) this.next(channel);
  }
}

/** Both times are in ms. */
export type Period = [from: number, to: number];

export const readPeriods = (value: unknown): Period[] =>
  list(value).map((period) => {
    const [from, to] = list(period).map(number);
    return [from ?? 0, to ?? 0];
  });

/** The clock is read about once a second. A longer gap means that it has rested. */
const longestGap = 5000;

/** Adds the time that has just passed. */
export function withTime(periods: Period[] = [], elapsedMs: number, now = Date.now()): Period[] {
  const last = periods.at(-1);
  const from = now - elapsedMs;
  return last && Math.abs(from - last[1]) < longestGap
    ? [...periods.slice(0, -1), [last[0], now]]
    : [...periods, [from, now]];
}

/**
 * When each question was on screen, by its id. The service counts the answers and their time on those days, however late
 * they are handed in.
 */
export const studiedPeriods = (
  questions: { id: number | string; studied?: Period[] }[],
): Record<string, Period[]> =>
  Object.fromEntries(
    questions.flatMap(({ id, studied = [] }): [string, Period[]][] =>
      studied.length > 0 ? [[String(id), studied]] : [],
    ),
  );

/** Returns the total time spent on these questions. */
export const workedMs = (questions: { elapsedMs: number }[]): number =>
  sum(questions.map(({ elapsedMs }) => elapsedMs));
