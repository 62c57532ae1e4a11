// Builds the app (dist/app) and the local service (dist/server), when something that they are made of has changed.
import { createHash } from 'node:crypto';
import { existsSync, readdirSync, readFileSync, rmSync, writeFileSync } from 'node:fs';
import { readFile, writeFile } from 'node:fs/promises';
import { join } from 'node:path';
import { fileURLToPath } from 'node:url';
import { promisify } from 'node:util';
import { brotliCompress, constants } from 'node:zlib';
import { home, install } from './install.mjs';

/**
 * A name with a dot is read as one file, a name without one is walked as a folder; see
 * fingerprint.
 */
const madeOf = [
  'index.html',
  'package-lock.json',
  'public',
  'scripts/build.mjs',
  'server',
  'src',
  'viewer.config.ts',
  'vite.config.ts',
];
const stamp = join(home, 'dist/made-of');
const compressible = /\.(css|html|js|json|mjs|svg|txt|wasm)$/;
const brotli = promisify(brotliCompress);

/**
 * A missing folder yields nothing instead of throwing.
 */
function* filesBelow(path) {
  if (!existsSync(path)) return;
  const entries = readdirSync(path, { recursive: true, withFileTypes: true });
  for (const entry of entries) if (entry.isFile()) yield join(entry.parentPath, entry.name);
}

/** One text that differs whenever a source, a dependency or a setting does. */
function fingerprint() {
  const hash = createHash('sha256');
  const settingsFiles = readdirSync(home).filter((name) => name.startsWith('.env'));
  // The .env files are listed afresh each time, so adding or removing one also changes the result.
  for (const part of [...madeOf, ...settingsFiles]) {
    const path = join(home, part);
    // Sorted, because the hash depends on order and a folder listing promises none.
    const files = part.includes('.') ? [path] : [...filesBelow(path)].sort();
    for (const file of files) {
      // Tests are left out, so editing one causes no rebuild. The path is hashed too, which makes
      // a rename count.
      if (!file.endsWith('.test.ts')) hash.update(`${file}\0`).update(readFileSync(file));
    }
  }
  const settings = Object.entries(process.env).filter(([name]) => name.startsWith('VITE_'));
  return hash.update(JSON.stringify(settings.sort())).digest('hex');
}

/** The service sends these ready-made: compressing at full strength takes seconds, once. */
async function compress(folder) {
  const files = [...filesBelow(folder)].filter((file) => compressible.test(file));
  await Promise.all(
    files.map(async (file) => {
      const content = await readFile(file);
      const params = { [constants.BROTLI_PARAM_SIZE_HINT]: content.length };
      const small = await brotli(content, { params });
      // Tiny files can grow under Brotli; those get no .br beside them.
      if (small.length < content.length) await writeFile(`${file}.br`, small);
    }),
  );
}

export async function build() {
  // Taken before the build starts: a source saved while it runs no longer matches the stamp, and
  // the next call builds again.
  const now = fingerprint();
  if (existsSync(stamp) && readFileSync(stamp, 'utf8') === now) return;
  console.log('Building …');
  // The stamp goes first and returns last, so a build that fails or is stopped halfway is never
  // taken for a finished one.
  rmSync(stamp, { force: true });
  const vite = await import('vite');
  const rolldownOptions = { checks: { bundlerTimings: false } };
  const options = { root: home, logLevel: 'warn' };
  await vite.build({ ...options, build: { rolldownOptions } });
  // The app's build empties dist/app, so the contract viewer is built into it afterwards.
  await vite.build({
    configFile: join(home, 'viewer.config.ts'),
    logLevel: 'warn',
    build: { rolldownOptions },
  });
  await vite.build({ ...options, build: { rolldownOptions, ssr: 'server/main.ts' } });
  // Runs once both the app and the viewer are in the folder, so that the files of both are
  // compressed.
  await compress(join(home, 'dist/app'));
  writeFileSync(stamp, now);
}

// True only when Node.js was started with this file; scripts that import build do their own
// installing.
if (process.argv[1] === fileURLToPath(import.meta.url)) {
  await install();
  await build();
}
