// Runs a TypeScript program that uses the built app and a browser: node scripts/onApp.mjs bench/main.ts
import provideBrowser from './browser.mjs';
import { build } from './build.mjs';
import { home, install } from './install.mjs';

await install();
await build();
await provideBrowser();
const { runnerImport } = await import('vite');
await runnerImport(`./${process.argv[2]}`, {
  root: home,
  configFile: false,
  logLevel: 'warn',
  resolve: { alias: { '@': `${home}/src` } },
});
