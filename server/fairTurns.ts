// A queue in which everybody has one task at a time, so that nobody waits for all that another has sent.
import { Turns } from '@/utils/turns';
import { refuse } from './call';
// Tests that fake `setTimeout`, which `@/utils/pause` uses, leave this one running.
import { setTimeout as pause } from 'node:timers/promises';

/** 600 people behind one address, whose browsers send six requests each at once, keep no more waiting. */
const usualMost = 5000;

interface Line {
  length: number;
  latest: Promise<unknown>;
  /** How long its tasks have taken since its last pause. */
  tookMs: number;
}

const longestPause = 100;

/**
 * After 10 ms of work, a sender pauses for as long as that took, at most 100 ms. The service can't know the others who wait
 * before it has let them in.
 */
async function letOthersIn(line: Line, tookMs: number): Promise<void> {
  line.tookMs += tookMs;
  if (line.tookMs < 10) return;
  const pauseMs = Math.min(line.tookMs, longestPause);
  line.tookMs = 0;
  await pause(pauseMs);
}

export class FairTurns {
  private readonly turns: Turns;
  /** The tasks of everybody who has some left, or had some a moment ago. */
  private readonly lines = new Map<string, Line>();

  /** `most` is how many tasks run at once, and `mostOfOne` how many somebody may have waiting. Others are refused. */
  constructor(
    most: number,
    private readonly mostOfOne = usualMost,
  ) {
    this.turns = new Turns(most);
  }

  async take<Result>(who: string, work: () => Result | Promise<Result>): Promise<Result> {
    const line = this.lines.get(who) ?? { length: 0, latest: Promise.resolve(), tookMs: 0 };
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
    const ended = done
      .catch(() => undefined)
      .then(() => letOthersIn(line, performance.now() - start))
      .then(() => (line.length -= 1));
    line.latest = ended;
    // The requests of many new connections come one by one, so the line outlasts the moments in which it is empty.
    void ended
      .then(() => pause(longestPause))
      .then(() => {
        if (line.latest === ended) this.lines.delete(who);
      });
    return done;
  }
}
