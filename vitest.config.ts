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
        // Ten times what a test needs: other work on the computer is no failure.
        testTimeout: 20_000,
        expect: { poll: { timeout: 10_000 } },
        env: {
          // Far from China: whatever counts days in the machine's own time fails here.
          TZ: 'America/Los_Angeles',
        },
        server: { deps: { inline: ['vant'] } },
      },
    }),
  ),
);
