// The SMS codes that have been sent. They are kept in memory, and printed in the terminal.
import { randomInt } from 'node:crypto';
import { refuse } from './call';
import { Tries } from './tries';

const codeLife = 5 * 60_000;
const pause = 60_000;
/** How often one network address may be wrong about a code. */
const triesPerCode = 5;

interface Sent {
  code: string;
  at: number;
  /** The wrong tries by network address, so that a stranger's do not spoil the owner's code. */
  wrong: Map<string, number>;
}

export class SmsCodes {
  /** The codes that have not been used yet. */
  private readonly sent = new Map<string, Sent>();
  /** The last request that has used a code, by phone number. */
  private readonly used = new Map<string, { attempt: string; at: number }>();
  private readonly fixed: string | undefined;
  private readonly print: (line: string) => void;
  /**
   * Wrong codes by phone, across all of its codes and from everywhere. One address alone never gets that far, so the owner
   * can always enter with a new code.
   */
  private readonly wrong = new Tries(100);
  private readonly sentTo = new Tries(10);
  private readonly sentBy = new Tries(30);

  constructor(print: (line: string) => void, fixed?: string) {
    this.print = print;
    this.fixed = fixed;
  }

  /**
   * Sends a code. Returns false if a code for the same purpose was sent less than a minute ago, or if too many were sent
   * to this phone or from this network address.
   */
  send(purpose: string, phone: string, address: string, now: Date): boolean {
    const key = `${purpose} ${phone}`;
    const earlier = this.sent.get(key);
    if (earlier && now.getTime() - earlier.at < pause) return false;
    if (this.sentTo.minutesToWait(phone, now) + this.sentBy.minutesToWait(address, now) > 0) return false;
    this.sentTo.add(phone, now);
    this.sentBy.add(address, now);
    const code = this.fixed ?? String(randomInt(1_000_000)).padStart(6, '0');
    this.sent.set(key, { code, at: now.getTime(), wrong: new Map() });
    this.print(`SMS code for ${phone}: ${code}`);
    return true;
  }

  /**
   * Checks a code. It can be used once. After a few wrong tries, it is no longer valid for the address that made them.
   *
   * The response to the request that used the code may have been lost. A retry with the same `sessionId`, which only the
   * same phone knows, therefore learns for five minutes that it has used the code "before". The next use of a code for
   * this phone number ends that.
   */
  accept(
    purpose: string,
    phone: string,
    code: string,
    address: string,
    now: Date,
    sessionId = '',
  ): 'now' | 'before' | undefined {
    const minutes = this.wrong.minutesToWait(phone, now);
    if (minutes > 0) refuse(`验证码错误次数过多，请${minutes}分钟后再试`, 429);
    const key = `${purpose} ${phone}`;
    const attempt = [purpose, code, sessionId].join(' ');
    const used = this.used.get(phone);
    const known = this.sent.get(key);
    const wrongBefore = known?.wrong.get(address) ?? 0;
    const isValid = known && now.getTime() - known.at <= codeLife && wrongBefore < triesPerCode;
    if (isValid && known.code === code) {
      this.sent.delete(key);
      this.used.set(phone, { attempt, at: now.getTime() });
      this.wrong.forget(phone);
      return 'now';
    }
    if (sessionId && used?.attempt === attempt && now.getTime() - used.at <= codeLife) return 'before';
    if (isValid) {
      known.wrong.set(address, wrongBefore + 1);
      this.wrong.add(phone, now);
    }
    return undefined;
  }

  /** Whoever has signed out needs a new code to sign in again. */
  endRetries(phone: string): void {
    this.used.delete(phone);
  }
}
