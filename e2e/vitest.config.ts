// Browser journeys, on what was built last: `npm run journeys` builds the app before.
import { availableParallelism } from 'node:os';
import { defineConfig } from 'vitest/config';
import { BaseSequencer, type TestSpecification } from 'vitest/node';

const opensEveryPage = ({ moduleId }: TestSpecification) => moduleId.includes('/everyPage/shard');

/** The files that open every page run the longest. If they began last, the other workers would have nothing left to do. */
class EveryPageFirst extends BaseSequencer {
  override async sort(files: TestSpecification[]) {
    const sorted = await super.sort(files);
    return [...sorted.filter(opensEveryPage), ...sorted.filter((file) => !opensEveryPage(file))];
  }
}

export default defineConfig({
  test: {
    globalSetup: 'scripts/browser.mjs',
    include: ['e2e/**/*.test.ts'],
    sequence: { sequencer: EveryPageFirst },
    // A worker with its browser and its service keeps about one core busy.
    maxWorkers: Math.max(4, Math.floor(availableParallelism() * 0.75)),
    // A long journey needs this on a busy machine. One that is stuck fails after 30 s, at the step that waits.
    testTimeout: 300_000,
    hookTimeout: 60_000,
    expect: { poll: { timeout: 30_000 } },
  },
});
