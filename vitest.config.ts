// Unit and page tests, in jsdom with the local service in process. Browser journeys have their own configuration.
import { defineConfig, mergeConfig } from 'vitest/config';
import app from './vite.config.ts';

export default defineConfig((env) =>
  mergeConfig(
    app(env),
    defineConfig({
      test: {
        environment: 'jsdom',
        include: ['{src,server,tests}/**/*.test.ts'],
        setupFiles: ['tests/setup.ts'],
        // One window and one set of modules for all files of a worker: three times as fast.
        isolate: false,
        // Each worker loads the whole app first, so more of them cost more than they bring.
        maxWorkers: '50%',
        restoreMocks: true,
        unstubGlobals: true,
        css: false,
        silent: 'passed-only',
        // These limits end only what is stuck. On a busy computer, a test may take ten times as long as on a quiet one.
        testTimeout: 120_000,
        hookTimeout: 120_000,
        expect: { poll: { timeout: 30_000 } },
        env: {
          // Far from China: whatever counts days in the machine's own time fails here.
          TZ: 'America/Los_Angeles',
        },
        server: { deps: { inline: ['vant'] } },
      },
    }),
  ),
);
