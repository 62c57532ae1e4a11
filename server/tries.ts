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
    // The entries stay in the order in which they are forgotten, so that the old ones can go.
    this.counted.delete(who);
    this.counted.set(who, { count, forgottenAt: now.getTime() + pause });
    for (const [other, { forgottenAt }] of this.counted) {
      if (forgottenAt > now.getTime()) break;
      this.counted.delete(other);
    }
  }

  forget(who: string): void {
    this.counted.delete(who);
  }

  private recent(who: string, now: Date) {
    const known = this.counted.get(who);
    return known && known.forgottenAt > now.getTime() ? known : undefined;
  }
}

/**
 * Counts the failed tries to enter an account, by account and network address. A stranger soon has to pause, but does not
 * keep the owner out. All addresses together may fail far more often, so that many strangers cannot guess either.
 */
export class LoginTries {
  private readonly ofCaller: Tries;
  private readonly ofAll: Tries;

  constructor(most: number, mostOfAll: number) {
    this.ofCaller = new Tries(most);
    this.ofAll = new Tries(mostOfAll);
  }

  minutesToWait(who: string, address: string, now: Date): number {
    const ofCaller = this.ofCaller.minutesToWait(`${who} ${address}`, now);
    return Math.max(ofCaller, this.ofAll.minutesToWait(who, now));
  }

  add(who: string, address: string, now: Date): void {
    this.ofCaller.add(`${who} ${address}`, now);
    this.ofAll.add(who, now);
  }

  forget(who: string, address: string): void {
    this.ofCaller.forget(`${who} ${address}`);
    this.ofAll.forget(who);
  }
}
