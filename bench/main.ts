// Measures the built app on a slow phone and prints one table: what it is, and what it has to be.
// Each file in groups/ is one group of rows. `npm run bench -- practice exam` runs only the groups with these names.
import { availableParallelism, loadavg } from 'node:os';
import { basename } from 'node:path';
import { startApp, type App } from '../e2e/browser';
import { median, type Group, type Row } from './rows';
import { closePhones } from './slowPhone';

const files = import.meta.glob<Group>('./groups/*.ts', { import: 'default', eager: true });
const groups = new Map(Object.entries(files).map(([path, group]) => [basename(path, '.ts'), group]));

function chosenGroups(names: string[]): Group[] {
  if (names.length === 0) return [...groups.values()];
  return names.map((name) => {
    const group = groups.get(name);
    if (!group)
      throw new Error(`There is no group "${name}". The groups are: ${[...groups.keys()].join(', ')}.`);
    return group;
  });
}

/** A run that fails is left out, so that it costs neither the other runs nor the groups that follow. */
async function medianRows({ measure, runs = 5 }: Group, app: App): Promise<Row[]> {
  const results: Row[][] = [];
  for (let run = 0; run < runs; run += 1) {
    await measure(app).then(
      (rows) => results.push(rows),
      (failure: unknown) => console.error('A run has failed:', failure),
    );
    await closePhones();
  }
  return (results[0] ?? []).map((row, at) => ({
    ...row,
    figure: median(results.map((rows) => rows[at]?.figure ?? NaN)),
  }));
}

function print({ name, figure, most, unit }: Row): void {
  const text = (value: number) => `${value.toFixed(unit === 'kB' ? 1 : 0)} ${unit}`.trimEnd();
  const verdict = figure <= most ? 'good' : 'too much';
  console.log(name.padEnd(50), text(figure).padStart(9), text(most).padStart(9), ` ${verdict}`);
}

// The arguments before the names are Node.js, the script that runs this file, and this file.
const chosen = chosenGroups(process.argv.slice(3));
const busy = (loadavg()[0] ?? 0) > availableParallelism() / 2;
const app = await startApp();

console.log('\nOn a slow phone: 412 × 823, round trip 150 ms, 1.6 Mbit/s, processor slowed four times.\n');
console.log(' '.repeat(50), 'it is'.padStart(9), 'at most'.padStart(9));
for (const group of chosen) {
  console.log(`\n${group.title}:\n`);
  (await medianRows(group, app)).forEach(print);
}
if (busy) console.log('\nThis computer had other work: on an idle one the times are shorter.');
await app.stop();
