// Browser journeys, on what was built last: `npm run journeys` builds the app before.
import { defineConfig } from 'vitest/config';

export default defineConfig({
  test: {
    globalSetup: 'scripts/browser.mjs',
    include: ['e2e/**/*.test.ts'],
    maxWorkers: 4,
    // A long journey needs this on a busy machine. One that is stuck fails after 30 s, at the step that waits.
    testTimeout: 300_000,
    hookTimeout: 60_000,
    expect: { poll: { timeout: 30_000 } },
  },
});
