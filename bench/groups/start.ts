// The first start of the app: how much it downloads, and how long the student waits for the home tab.
import type { App } from '../../e2e/browser';
import { backButton, lists, nextPage, openHome, searchButton } from '../home';
import { kB, ms, type Group, type Row } from '../rows';

export default { title: 'At the first start', measure } satisfies Group;

async function measure({ address }: App): Promise<Row[]> {
  const phone = await openHome(address);
  const start = [
    ms('until the home tab shows its lists', await phone.painted(lists), 1800),
    // Noted before anything else is waited for: the app now begins to fetch what comes next.
    kB('script before the home tab can be used', phone.received('Script'), 70),
    kB('style before the home tab can be used', phone.received('Stylesheet'), 15),
    ms('until the splash is painted', await phone.firstPaint(), 600),
    ms('the processor blocks input for', await phone.blocked(), 150),
  ];
  // A student looks before the first tap; meanwhile the app fetches what comes next.
  await phone.page.waitForTimeout(2000);
  const firstTap = await phone.tap(searchButton, nextPage);
  await phone.page.tap(backButton);
  const laterTap = await phone.tap(searchButton, nextPage);
  await phone.close();
  return [
    ...start,
    ms('from a tap to the next page, the first time', firstTap, 200),
    ms('from a tap to a page opened before', laterTap, 100),
  ];
}
