// A queue in which everybody has one task at a time, so that nobody waits for all that another has sent.
import { Turns } from '@/utils/turns';

export class FairTurns {
  private readonly turns: Turns;
  /** The latest task of everybody who has some left. */
  private readonly latest = new Map<string, Promise<unknown>>();

  /** `most` is how many tasks run at once. */
  constructor(most: number) {
    this.turns = new Turns(most);
  }

  take<Result>(who: string, work: () => Promise<Result>): Promise<Result> {
    const before = this.latest.get(who) ?? Promise.resolve();
    const done = before.then(() => this.turns.take(work));
    const ended: Promise<unknown> = done
      .catch(() => undefined)
      .then(() => {
        if (this.latest.get(who) === ended) this.latest.delete(who);
      });
    this.latest.set(who, ended);
    return done;
  }
}
