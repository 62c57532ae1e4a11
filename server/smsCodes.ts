// The SMS codes that have been sent and not used yet. They are kept in memory, and printed in the terminal.
import { randomInt } from 'node:crypto';
import { refuse } from './call';
import { Tries } from './tries';

const codeLife = 5 * 60_000;
const pause = 60_000;
const triesPerCode = 5;

interface Sent {
  code: string;
  at: number;
  triesLeft: number;
}

export class SmsCodes {
  private readonly sent = new Map<string, Sent>();
  private readonly fixed: string | undefined;
  private readonly print: (line: string) => void;
  /** Wrong codes by phone. A new code brings new tries, so they are counted across codes. */
  private readonly wrong = new Tries(10);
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
    this.sent.set(key, { code, at: now.getTime(), triesLeft: triesPerCode });
    this.print(`SMS code for ${phone}: ${code}`);
    return true;
  }

  /** Checks a code. It can be used once, and becomes invalid after a few wrong attempts. Many of them pause the phone. */
  accept(purpose: string, phone: string, code: string, now: Date): boolean {
    const minutes = this.wrong.minutesToWait(phone, now);
    if (minutes > 0) refuse(`验证码错误次数过多，请${minutes}分钟后再试`, 429);
    const key = `${purpose} ${phone}`;
    const known = this.sent.get(key);
    if (!known || now.getTime() - known.at > codeLife || known.triesLeft < 1) return false;
    if (known.code !== code) {
      known.triesLeft -= 1;
      this.wrong.add(phone, now);
      return false;
    }
    this.sent.delete(key);
    this.wrong.forget(phone);
    return true;
  }
}
