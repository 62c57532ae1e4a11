// `npm run journeys`: drives the built app in a real browser. Arguments go to Vitest (a file's name, -t "a title").
import { spawnSync } from 'node:child_process';
import { build } from './build.mjs';
import { home, install } from './install.mjs';

await install();
await build();
const { status } = spawnSync(
  process.execPath,
  ['node_modules/vitest/vitest.mjs', 'run', '--config', 'e2e/vitest.config.ts', ...process.argv.slice(2)],
  { cwd: home, stdio: 'inherit' },
);
process.exit(status ?? 1);
