// Counts what must not happen too often, such as wrong passwords, by account, phone number or network address. Too many
// tries pause further ones for ten minutes. The counts are kept in memory, because a refusal rolls the request's
// transaction back.

const minute = 60_000;
const pause = 10 * minute;

export class Tries {
  private readonly most: number;
  private readonly counted = new Map<string, { count: number; forgottenAt: number }>();

  constructor(most: number) {
    this.most = most;
  }

  /** The minutes until the next try is allowed; 0 when it is allowed now. */
  minutesToWait(who: string, now: Date): number {
    const known = this.recent(who, now);
    return known && known.count >= this.most ? Math.ceil((known.forgottenAt - now.getTime()) / minute) : 0;
  }

  add(who: string, now: Date): void {
    const count = (this.recent(who, now)?.count ?? 0) + 1;
    this.counted.set(who, { count, forgottenAt: now.getTime() + pause });
  }

  forget(who: string): void {
    this.counted.delete(who);
  }

  private recent(who: string, now: Date) {
    const known = this.counted.get(who);
    return known && known.forgottenAt > now.getTime() ? known : undefined;
  }
}
