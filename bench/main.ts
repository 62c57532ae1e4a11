// Measures the built app on a slow phone and prints one table: what it is, and what it has to be.
import { availableParallelism, loadavg } from 'node:os';
import { startApp } from '../e2e/browser';
import { measureCourse } from './course';
import { measureExam } from './exam';
import { measurePractice } from './practice';
import { openSlowPhone } from './slowPhone';
import { measureStudy } from './study';

const runs = 5;
const visits = 20;

const lists = 'body:not(:has(#splash:not(.closing))) .home article';
const searchButton = '.home .search';
const nextPage = '.page:not(:has(.home)) .body > :not(.loading)';
const backButton = '.title-bar .back';

async function openHome(address: string) {
  const phone = await openSlowPhone([lists]);
  const advertisement = phone.page.getByRole('dialog', { name: '推荐活动' });
  await phone.page.addLocatorHandler(advertisement, () =>
    phone.page.getByRole('button', { name: '关闭' }).tap(),
  );
  await phone.page.goto(address);
  return phone;
}

async function measureStart(address: string) {
  const phone = await openHome(address);
  const start = {
    lists: await phone.painted(lists),
    splash: await phone.firstPaint(),
    blocked: await phone.blocked(),
    script: phone.received('Script'),
    style: phone.received('Stylesheet'),
  };
  // A student looks before the first tap; meanwhile the app fetches what comes next.
  await phone.page.waitForTimeout(2000);
  const firstTap = await phone.tap(searchButton, nextPage);
  await phone.page.tap(backButton);
  const laterTap = await phone.tap(searchButton, nextPage);
  await phone.close();
  return { ...start, firstTap, laterTap };
}

/** What is still held after a page was opened and left again and again. */
async function measureVisits(address: string) {
  const phone = await openHome(address);
  await phone.painted(lists);
  const visit = async () => {
    await phone.tap(searchButton, nextPage);
    await phone.page.tap(backButton);
  };
  const visitAll = async () => {
    for (let time = 0; time < visits; time += 1) await visit();
  };
  // The first visits fill what is kept on purpose, by the app and by the browser.
  await visitAll();
  const before = await phone.held();
  await visitAll();
  const after = await phone.held();
  await phone.close();
  return { bytes: after.bytes - before.bytes, nodes: after.nodes - before.nodes };
}

const busy = (loadavg()[0] ?? 0) > availableParallelism() / 2;
const app = await startApp();
const starts: Awaited<ReturnType<typeof measureStart>>[] = [];
const practices: Awaited<ReturnType<typeof measurePractice>>[] = [];
const exams: Awaited<ReturnType<typeof measureExam>>[] = [];
const studies: Awaited<ReturnType<typeof measureStudy>>[] = [];
const firstFrames: number[] = [];
for (let run = 0; run < runs; run += 1) {
  starts.push(await measureStart(app.address));
  practices.push(await measurePractice(app));
  exams.push(await measureExam(app));
  studies.push(await measureStudy(app));
  firstFrames.push((await measureCourse(app)).firstFrame);
}
const kept = await measureVisits(app.address);
await app.stop();

function middle(figures: number[]): number {
  figures.sort((a, b) => a - b);
  return figures[Math.floor(figures.length / 2)] ?? NaN;
}

const median = (name: keyof (typeof starts)[0]) => middle(starts.map((start) => start[name]));
const sat = (name: keyof (typeof exams)[0]) => middle(exams.map((exam) => exam[name]));
const studied = (name: keyof (typeof studies)[0]) => middle(studies.map((study) => study[name]));
const practised = (name: keyof (typeof practices)[0]) => middle(practices.map((practice) => practice[name]));

function row(name: string, figure: number, most: number, unit: 'kB' | 'ms' | '') {
  const text = (value: number) => `${value.toFixed(unit === 'kB' ? 1 : 0)} ${unit}`.trimEnd();
  const verdict = figure <= most ? 'good' : 'too much';
  console.log(name.padEnd(46), text(figure).padStart(9), text(most).padStart(9), ` ${verdict}`);
}

console.log('\nOn a slow phone: 412 × 823, round trip 150 ms, 1.6 Mbit/s, processor slowed four times.\n');
console.log(' '.repeat(46), 'it is'.padStart(9), 'at most'.padStart(9));
row('script before the home tab can be used', median('script') / 1000, 80, 'kB');
row('style before the home tab can be used', median('style') / 1000, 15, 'kB');
row('until the splash is painted', median('splash'), 600, 'ms');
row('until the home tab shows its lists', median('lists'), 1800, 'ms');
row('the processor blocks input for', median('blocked'), 150, 'ms');
row('from a tap to the next page, the first time', median('firstTap'), 200, 'ms');
row('from a tap to a page opened before', median('laterTap'), 100, 'ms');
row(`memory kept after ${visits} visits of a page`, kept.bytes / 1000, 200, 'kB');
row(`elements kept after ${visits} visits of a page`, kept.nodes, 0, '');
if (busy) console.log('\nThis computer had other work: on an idle one the times are shorter.');
console.log('\nIn a practice of 100 questions with formulas:\n');
row('from a tap to the marked answer', practised('answer'), 50, 'ms');
row('until the next question is painted', practised('next'), 100, 'ms');
row('from a tap to the answer card', practised('card'), 100, 'ms');
row('from a start of the app to the resumed question', practised('start'), 2000, 'ms');
console.log('\nIn a mock exam of 60 questions with formulas:\n');
row('from the tap to the first question', sat('start'), 2000, 'ms');
row('from a tap to the marked answer', sat('answer'), 100, 'ms');
row('until the next question is painted', sat('next'), 100, 'ms');
row('until a letter on the bubble sheet is filled', sat('bubble'), 100, 'ms');
row('memory kept from question 10 to question 60', sat('bytes') / 1000, 500, 'kB');
row('elements kept from question 10 to question 60', sat('nodes'), 0, '');
console.log('\nIn the study statistics and 500 records:\n');
row('from opening the statistics to the first chart', studied('firstChart'), 2000, 'ms');
row('from the figures of a subject to their chart', studied('laterChart'), 300, 'ms');
row('the longest frame while the records scroll', studied('frame'), 50, 'ms');
console.log('\nIn a classroom:\n');
row('from the tap to the first frame of the lesson', middle(firstFrames), 1500, 'ms');
