import { openApp } from '@tests/openApp';
import { expect, it, vi } from 'vitest';
import { pageUrl } from '@/utils/pageUrl';

const pageOf = (edition_url: string) =>
  pageUrl('/pages/appUpdate/appUpdate', { obj: { edition_name: '2.1.0', describe: '更快', edition_url } });

it('shows what is new and opens where to get it', async () => {
  const open = vi.spyOn(window, 'open').mockReturnValue(window);
  const { screen, tap, shell } = await openApp({ at: pageOf('https://example.com/app') });
  expect(screen.getByText('2.1.0')).toBeTruthy();
  await tap('立即更新');
  expect(open).toHaveBeenCalledWith('https://example.com/app');
  open.mockRestore();

  await tap('以后再说');
  expect(shell.stack.value.map(({ route }) => route)).toEqual(['pages/index/index']);
});

it.each(['http://example.com/app.apk', 'javascript:alert(1)', ''])('offers no way to %j', async (address) => {
  const { screen } = await openApp({ at: pageOf(address) });
  expect(screen.queryByText('立即更新')).toBeNull();
  expect(screen.getByText('请前往应用商店更新')).toBeTruthy();
});
