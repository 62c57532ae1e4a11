// Pauses an account's password login after too many wrong passwords. The counts are kept in memory, because the
// refusal of a wrong password rolls the request's transaction back.

const mostFailures = 10;
const minute = 60_000;
const pause = 10 * minute;

export class PasswordFailures {
  private readonly failures = new Map<string, { count: number; forgottenAt: number }>();

  /** The minutes until the account may try a password again; 0 when it may now. */
  minutesToWait(userOpenid: string, now: Date): number {
    const known = this.recent(userOpenid, now);
    return known && known.count >= mostFailures ? Math.ceil((known.forgottenAt - now.getTime()) / minute) : 0;
  }

  add(userOpenid: string, now: Date): void {
    const count = (this.recent(userOpenid, now)?.count ?? 0) + 1;
    this.failures.set(userOpenid, { count, forgottenAt: now.getTime() + pause });
  }

  forget(userOpenid: string): void {
    this.failures.delete(userOpenid);
  }

  private recent(userOpenid: string, now: Date) {
    const known = this.failures.get(userOpenid);
    return known && known.forgottenAt > now.getTime() ? known : undefined;
  }
}
