// An error book of 500 questions with formulas: how long the student waits when they come back to its list.
import { storeLogin, type App } from '../../e2e/browser';
import { ms, type Group, type Row } from '../rows';
import { openSlowPhone } from '../slowPhone';

/**
 * The list is filled with generated questions, scrolled to its end, and left through its last row.
 * What counts is the time from the tap on the back button until that last row is painted again, so
 * the app has to bring back all 500 rows and not just the first page.
 */
const count = 500;
const pageSize = 50;

const row = '.content li';
const lastRow = `${row}:nth-child(${count}) .row`;

/**
 * The number goes into the formulas too, so no two questions have the same formula text.
 */
const questionAt = (at: number) => ({
  id: 900_001 + at,
  subject: '数学',
  section: '数列',
  examPoints: '递推数列',
  errorNum: 1,
  question: String.raw`<p>设数列 $\{a_n\}$ 满足 $a_1=${at}$，$a_{n+1}=\frac{2a_n+${at}}{3}$，$S_n=\sum_{k=1}^{n}a_k$，求 $S_{10}$。</p>`,
});

export default { title: 'In an error book of 500 questions with formulas', measure, runs: 3 } satisfies Group;

async function measure(app: App): Promise<Row[]> {
  const phone = await openSlowPhone([]);
  const { page } = phone;
  await storeLogin(phone, app);
  await page.route('**/pageByItems/**', (route) => {
    // The page number is the last segment but one of the address. Page 3 gives the questions 100
    // to 149.
    const current = Number(route.request().url().split('/').at(-2));
    const records = Array.from({ length: pageSize }, (_, at) => questionAt((current - 1) * pageSize + at));
    return route.fulfill({
      json: { code: 200, data: { records, current, pages: count / pageSize, total: count } },
    });
  });
  await page.goto(`${app.address}/#/pages/userErrorQueList/userErrorQueList`);
  await page.waitForSelector(row);
  // The first visit shows a tip over the list.
  await page.getByRole('button', { name: '知道了' }).tap();
  // Showing the last row makes the list ask for its next page, until row 500 exists after ten
  // pages.
  while ((await page.locator(lastRow).count()) === 0) {
    await page
      .locator(row)
      .last()
      .evaluate((last) => last.scrollIntoView());
    await page.waitForTimeout(200);
  }
  await page.tap(lastRow);
  // The old row must be gone first, or the measurement could find it before the list has been
  // opened again.
  await page.waitForSelector(lastRow, { state: 'detached' });
  await page.waitForTimeout(2000);
  const back = await phone.tap('[aria-label="返回"]', lastRow);
  await phone.close();
  return [ms('from the tap back to the end of the list', back, 1000)];
}
