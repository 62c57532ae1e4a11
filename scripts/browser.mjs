// Finds the browser that drives the app: the one named in CHROMIUM, one on the path, else a fetched one.
import { spawnSync } from 'node:child_process';
import { existsSync } from 'node:fs';
import { delimiter, join } from 'node:path';
import { home } from './install.mjs';

// The first one has no window and starts in half the time.
const names = [
  'chromium-headless-shell',
  'chromium',
  'chromium-browser',
  'google-chrome',
  'google-chrome-stable',
];

const onPath = () =>
  (process.env.PATH ?? '')
    .split(delimiter)
    .flatMap((folder) => names.map((name) => join(folder, name)))
    .find(existsSync);

const run = (command, args) => spawnSync(command, args, { cwd: home, stdio: 'inherit' }).status === 0;

function fromDebian() {
  if (process.getuid?.() !== 0 || !existsSync('/etc/debian_version')) return undefined;
  const options = ['-qq', '-o', 'Dpkg::Use-Pty=0', '--yes', '--no-install-recommends'];
  if (run('apt-get', ['update', '-qq'])) run('apt-get', ['install', ...options, 'chromium-headless-shell']);
  return onPath();
}

async function fromPlaywright() {
  const { chromium } = await import('playwright-core');
  const path = chromium.executablePath();
  if (!existsSync(path)) run('npx', ['playwright-core', 'install', 'chromium']);
  return existsSync(path) ? path : undefined;
}

/** Sets CHROMIUM for the journeys and measurements that follow. */
export default async function provideBrowser() {
  const found = process.env.CHROMIUM || onPath();
  if (!found) console.log('Fetching a browser …');
  process.env.CHROMIUM = found ?? fromDebian() ?? (await fromPlaywright());
  if (existsSync(process.env.CHROMIUM ?? '')) return;
  console.error('No Chromium or Chrome was found. Install one, or name its path in CHROMIUM.');
  process.exit(1);
}
