// A contract of 30 pages: how long the student waits for its first page once the viewer's files are cached.
import { signIn, type App } from '../../e2e/browser';
import { ms, type Group, type Row } from '../rows';
import { openSlowPhone } from '../slowPhone';

export default { title: 'Opening a contract', measure } satisfies Group;

async function measure(app: App): Promise<Row[]> {
  const phone = await openSlowPhone([]);
  const { page } = phone;
  await signIn(phone, app);
  await page.evaluate(() => (location.hash = '/pages/contract/myContract/myContract'));

  async function openContract(): Promise<number> {
    await page.getByText('全年督学计划').tap();
    // The viewer's content is inert until the first page has been drawn.
    await page.frameLocator('iframe').locator('main:not([inert])').waitFor({ state: 'attached' });
    return page.evaluate(() => performance.now() - window.notes.tapped);
  }

  await openContract();
  await page.goBack();
  const firstPage = await openContract();
  await phone.close();
  return [ms('from the tap to page 1 of 30, with the viewer cached', firstPage, 3000)];
}
