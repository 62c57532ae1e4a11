// A queue in which everybody has one task at a time, so that nobody waits for all that another has sent.
import { Turns } from '@/utils/turns';
import { pause } from '@/utils/pause';
import { refuse } from './call';
import { hasOtherSenders } from './requestMemory';

/** 600 people behind one address, whose browsers send six requests each at once, keep no more waiting. */
const usualMost = 5000;

interface Line {
  length: number;
  latest: Promise<unknown>;
}

/** Lets the service answer others. Whoever has kept them waiting waits in turn. */
async function letOthersIn(tookMs: number): Promise<void> {
  await new Promise((resolve) => setImmediate(resolve));
  if (tookMs > 10 && hasOtherSenders()) await pause(Math.min(tookMs, 100));
}

export class FairTurns {
  private readonly turns: Turns;
  /** The tasks of everybody who has some left. */
  private readonly lines = new Map<string, Line>();

  /** `most` is how many tasks run at once, and `mostOfOne` how many somebody may have waiting. Others are refused. */
  constructor(
    most: number,
    private readonly mostOfOne = usualMost,
  ) {
    this.turns = new Turns(most);
  }

  async take<Result>(who: string, work: () => Result | Promise<Result>): Promise<Result> {
    const line = this.lines.get(who) ?? { length: 0, latest: Promise.resolve() };
    if (line.length >= this.mostOfOne) refuse('请求过多，请稍后再试', 429);
    this.lines.set(who, line);
    line.length += 1;
    let start = 0;
    const done = line.latest.then(() =>
      this.turns.take(async () => {
        start = performance.now();
        return work();
      }),
    );
    line.latest = done
      .catch(() => undefined)
      .then(() => letOthersIn(performance.now() - start))
      .then(() => {
        line.length -= 1;
        if (line.length === 0) this.lines.delete(who);
      });
    return done;
  }
}
