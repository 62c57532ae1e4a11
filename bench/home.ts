// The home tab on the slow phone, and the way from it to another page and back.
import { openSlowPhone } from './slowPhone';

export const lists = 'body:not(:has(#splash:not(.closing))) .home article';
export const searchButton = '.home .search';
export const nextPage = '.page:not(:has(.home)) .body > :not(.loading)';
export const backButton = '.title-bar .back';

export async function openHome(address: string, browserArgs?: string[]) {
  const phone = await openSlowPhone([lists], browserArgs);
  const advertisement = phone.page.getByRole('dialog', { name: '推荐活动' });
  await phone.page.addLocatorHandler(advertisement, () =>
    phone.page.getByRole('button', { name: '关闭' }).tap(),
  );
  await phone.page.goto(address);
  return phone;
}
