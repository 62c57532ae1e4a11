/*
 * Opens the update page by its address, with the release packed into the `obj` parameter, and
 * checks what the page offers for it. The download address decides whether a button or a hint at
 * the app store appears, and the release number, compared with the device's build, decides whether
 * the page stays after a reload. The accepted host comes from `settings`, which the cases share.
 */
import { openApp } from '@tests/openApp';
import { beforeEach, expect, it, vi } from 'vitest';
import { setDevice } from '@/platform/simulated/device';
import { settings } from '@/settings';
import { pageUrl } from '@/utils/pageUrl';

const pageOf = (edition_url: string) =>
  pageUrl('/pages/appUpdate/appUpdate', { obj: { edition_name: '2.1.0', describe: '更快', edition_url } });

beforeEach(() => {
  // Vitest runs the returned function after each test, so the changed host does not leak into
  // other tests.
  const { updateHost } = settings;
  settings.updateHost = 'example.com';
  return () => Object.assign(settings, { updateHost });
});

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

it('does not stay after the update, although a reload opens it again', async () => {
  const obj = { edition_name: '2.0.41', edition_number: 2412 };
  const at = pageUrl('/pages/appUpdate/appUpdate', { obj });
  const { shell, reload, settle } = await openApp({ at, device: { build: '2411' } });
  const route = () => shell.stack.value.at(-1)?.route;
  expect(route()).toBe('pages/appUpdate/appUpdate');
  // The build now equals `edition_number` 2412. At 2411 it was one behind, and the page stayed.
  setDevice({ build: '2412' });
  await reload();
  await settle();
  expect(route()).toBe('pages/index/index');
});

it("offers a download from the app's own origin", async () => {
  const { screen } = await openApp({ at: pageOf('/static/app.apk') });
  expect(screen.getByText('立即更新')).toBeTruthy();
});

// Containing `example.com` is not enough: in the third address it is only the user part before the
// @, and the host is `other.test`.
it.each([
  'http://example.com/app.apk',
  'https://example.com.other.test/app.apk',
  'https://example.com@other.test/app.apk',
  '//other.test/app.apk',
  'javascript:alert(1)',
  '',
])('offers no way to %j', async (address) => {
  const { screen } = await openApp({ at: pageOf(address) });
  expect(screen.queryByText('立即更新')).toBeNull();
  expect(screen.getByText('请前往应用商店更新')).toBeTruthy();
});
