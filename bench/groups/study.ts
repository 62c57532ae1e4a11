// The study statistics and a long list of records: how long the student waits for a chart, and how evenly the list moves.
import { signIn, type App } from '../../e2e/browser';
import { ms, type Group, type Row } from '../rows';
import { openSlowPhone, type SlowPhone } from '../slowPhone';

const statistics = '/pages/practice/studyData/studyData';
const records = '/pages/practice/doQueRecord/doQueRecord';
const count = 500;
const pageSize = 15;

const chart = '.chart canvas';
/**
 * phone.tap waits until nothing matches this selector before it taps, so it must not fit a chart
 * that stays on the screen.
 */
const chapters = '.chart[aria-label*="未做"] canvas';
const mathTab = 'nav[aria-label="科目"] button:text("数学")';
const row = '.records li';

/**
 * Returns the page's own clock, which the painted times also use, so the two can be subtracted.
 */
const open = ({ page }: SlowPhone, url: string) =>
  page.evaluate((hash) => {
    location.hash = hash;
    return performance.now();
  }, url);

export default { title: 'In the study statistics and 500 records', measure } satisfies Group;

async function measure(app: App): Promise<Row[]> {
  const phone = await openSlowPhone([chart]);
  const { page } = phone;
  await signIn(phone, app);
  await page.waitForTimeout(2000);

  const opened = await open(phone, statistics);
  const firstChart = (await phone.painted(chart)) - opened;

  await page.waitForTimeout(1000);
  const tapped = await phone.tap(mathTab, chapters);
  // The tap's time includes the request. This takes the latest overview reply, since opening the
  // page may have fetched one too, and measures from the tap to its end: a chart after 900 ms with
  // a reply at 650 ms leaves 250 ms for drawing.
  const waited = await page.evaluate(() => {
    const [reply] = performance
      .getEntriesByType('resource')
      .filter(({ name }) => name.includes('/studyData/overview'))
      .slice(-1);
    return reply instanceof PerformanceResourceTiming ? reply.responseEnd - window.notes.tapped : NaN;
  });
  const frame = await measureRecords(phone);
  await phone.close();
  return [
    ms('from opening the statistics to the first chart', firstChart, 2000),
    ms('from the figures of a subject to their chart', tapped - waited, 300),
    ms('the longest frame while the records scroll', frame, 50),
  ];
}

/** The longest frame while all records are scrolled through, each page of them fetched on the way. */
async function measureRecords(phone: SlowPhone): Promise<number> {
  const { page } = phone;
  await page.route('**/userDoqueRecord/page/**', (route) => {
    // The page number is the last path segment but one.
    const current = Number(route.request().url().split('/').at(-2));
    const first = (current - 1) * pageSize;
    // Ids fall from 500 to 1. Page 1 holds 500 to 486; page 34 starts after 495 records and holds
    // the remaining five, so the list ends at exactly the count that the scrolling waits for.
    const shown = Array.from({ length: Math.min(pageSize, count - first) }, (_, at) => ({
      id: count - first - at,
      recordName: '数列（等差数列与等比数列）',
      answerResult: { allQueNum: 5, rightRate: 0.6, useTime: '5分30秒' },
      createTime: '2026-03-09 08:05:00',
    }));
    const data = { records: shown, current, pages: Math.ceil(count / pageSize) };
    return route.fulfill({ json: { code: 200, data } });
  });
  // The route has to stand before the page opens, or its first request would pass it by.
  await open(phone, records);
  await page.waitForSelector(row);
  // The first page of records settles here, outside the measured frames.
  await page.waitForTimeout(1000);
  return phone.longestFrame(async () => {
    // The count is read rarely and without a locator, whose search would itself make long frames.
    const shown = () => page.evaluate((rows) => document.querySelectorAll(rows).length, row);
    // Each round scrolls five swipes of 480 px. The loop ends only when all 500 rows stand in the
    // document together, and the bound turns a stalled list into an error.
    for (let round = 0; (await shown()) < count; round += 1) {
      if (round > 100) throw new Error('The records did not scroll to their end.');
      await phone.scroll(2400);
    }
  });
}
