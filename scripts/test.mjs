// `npm test`: types, lint, unit and page tests, browser journeys. All of them run, whatever fails; the last line counts.
import { spawn } from 'node:child_process';
import { mkdtempSync, readFileSync, rmSync } from 'node:fs';
import { tmpdir } from 'node:os';
import { join } from 'node:path';
import { home, install } from './install.mjs';

await install();
const reports = mkdtempSync(join(tmpdir(), 'quorvi-test-'));

/** Runs a Node.js program and shows what it says, at once or, when others run beside it, in one piece. */
function run(title, program, args, { beside = false } = {}) {
  const start = performance.now();
  const child = spawn(process.execPath, [program, ...args], {
    cwd: home,
    stdio: ['ignore', beside ? 'pipe' : 'inherit', beside ? 'pipe' : 'inherit'],
  });
  const said = [];
  child.stdout?.on('data', (piece) => said.push(piece));
  child.stderr?.on('data', (piece) => said.push(piece));
  if (!beside) console.log(`\n── ${title}`);
  return new Promise((resolve) => {
    child.on('close', (status) => {
      const seconds = Math.round((performance.now() - start) / 1000);
      if (beside) console.log(`\n── ${title}: ${status === 0 ? 'good' : 'failed'} (${seconds} s)`);
      process.stdout.write(Buffer.concat(said));
      resolve(status === 0);
    });
  });
}

async function check(title, program, args) {
  const good = await run(title, program, args, { beside: true });
  return { title, passed: Number(good), failed: Number(!good) };
}

async function suite(title, program, args, options) {
  const report = join(reports, `${title}.json`);
  const reporters = ['--reporter=default', '--reporter=json', `--outputFile=${report}`];
  const good = await run(title, program, [...args, ...reporters], options);
  try {
    const { numPassedTests, numFailedTests } = JSON.parse(readFileSync(report, 'utf8'));
    // A file that cannot even be loaded holds no failed test.
    return { title, passed: numPassedTests, failed: good ? 0 : Math.max(1, numFailedTests) };
  } catch {
    return { title, passed: 0, failed: 1 };
  }
}

const outcomes = [
  // None of these keeps all cores busy by itself.
  ...(await Promise.all([
    check('types', 'node_modules/vue-tsc/bin/vue-tsc.js', ['--noEmit']),
    check('lint', 'node_modules/eslint/bin/eslint.js', ['--max-warnings=0', '.']),
    // Only files that have changed since the last run are checked again.
    check('format', 'node_modules/prettier/bin/prettier.cjs', [
      '--check',
      '--log-level=warn',
      '--cache',
      '--cache-strategy=content',
      '.',
    ]),
    suite('unit and page tests', 'node_modules/vitest/vitest.mjs', ['run'], { beside: true }),
  ])),
  await suite('journeys', 'scripts/journeys.mjs', []),
];
rmSync(reports, { recursive: true });

const failed = outcomes.filter((outcome) => outcome.failed);
console.log(failed.length ? `\nTo mend: ${failed.map(({ title }) => title).join(', ')}` : '\nAll is well.');

const sum = (name) => outcomes.reduce((total, outcome) => total + outcome[name], 0);
console.log(`\n${sum('passed')} passed, ${sum('failed')} failed`);
process.exit(failed.length ? 1 : 0);
