// Installs the packages that are missing. Runs on a fresh clone, so it needs nothing but Node.js itself.
import { spawn } from 'node:child_process';
import { once } from 'node:events';
import { readFileSync } from 'node:fs';
import { fileURLToPath } from 'node:url';

export const home = fileURLToPath(new URL('..', import.meta.url));

const lacking = { packages: {} };

function read(lockFile) {
  try {
    return JSON.parse(readFileSync(`${home}/${lockFile}`, 'utf8')).packages;
  } catch {
    return lacking.packages;
  }
}

/** npm notes in node_modules what it has installed; packages for other systems are never there. */
function installed() {
  const present = read('node_modules/.package-lock.json');
  return Object.entries(read('package-lock.json')).every(
    ([path, wanted]) => path === '' || wanted.optional || present[path]?.version === wanted.version,
  );
}

export async function install() {
  const [major, minor] = process.versions.node.split('.').map(Number);
  if (major < 20 || (major === 20 && minor < 19)) {
    console.error(`Node.js 20.19 or newer is needed; this is ${process.versions.node}.`);
    process.exit(1);
  }
  if (installed()) return;
  console.log('Installing packages …');
  const npm = spawn('npm', ['install', '--no-audit', '--no-fund', '--loglevel=error'], {
    cwd: home,
    stdio: 'inherit',
    shell: process.platform === 'win32',
  });
  // On Ctrl-C, npm would go on unseen, and the next start would collide with it. It ignores gentler signals.
  let isStopped = false;
  const stop = () => {
    isStopped = true;
    npm.kill('SIGKILL');
  };
  process.on('SIGINT', stop);
  const [status] = await once(npm, 'close');
  process.off('SIGINT', stop);
  if (isStopped) process.exit(130);
  if (status !== 0) {
    console.error('The packages could not be installed.');
    process.exit(1);
  }
}
