// Unit and page tests, in jsdom with the local service in process. Browser journeys have their own configuration.
import { defineConfig, mergeConfig } from 'vitest/config';
import app from './vite.config.ts';

export default defineConfig((env) =>
  mergeConfig(
    app(env),
    defineConfig({
      test: {
        environment: 'jsdom',
        include: ['src/**/*.test.ts', 'server/**/*.test.ts', 'tests/**/*.test.ts'],
        setupFiles: ['tests/setup.ts'],
        isolate: false,
        css: false,
        env: { NODE_ENV: 'development' },
        server: { deps: { inline: ['vant'] } },
      },
    }),
  ),
);
