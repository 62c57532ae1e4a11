// `npm run bench`: measures the built app on a slow phone. bench/main.ts says what and against which targets.
import { provideBrowser } from './browser.mjs';
import { build } from './build.mjs';
import { home, install } from './install.mjs';

install();
await build();
await provideBrowser();
const { runnerImport } = await import('vite');
await runnerImport('./bench/main.ts', { root: home, configFile: false, logLevel: 'warn' });
