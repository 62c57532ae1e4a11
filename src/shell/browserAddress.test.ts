// The browser's own history: jsdom has one, without the Navigation API, as older browsers do.
import { beforeEach, expect, it, vi } from 'vitest';
import { browserAddress } from './browserAddress';

beforeEach(() => {
  history.replaceState(null, '', '/');
  // An address listens for as long as its window lives, and would rewrite the entries of the next test.
  const listen = vi.spyOn(window, 'addEventListener');
  // Vitest runs the function returned here after each test. The spy calls through to the real
  // `addEventListener`, so its calls list what has to be removed.
  return () => {
    for (const [type, listener] of listen.mock.calls) window.removeEventListener(type, listener);
    listen.mockRestore();
  };
});

it('keeps over a reload what is too long for the address bar, and the pages below', () => {
  // The repeated part alone has 9 × 300 = 2700 characters, over the limit of 2000, so the hash
  // gets the bare path and the entry's state the full address.
  const url = `/pages/practice/answerQue/answerQue?queinfo=${'%E7%BB%83'.repeat(300)}`;
  const address = browserAddress();
  address.write({ url: '/pages/a/a', key: 0 }, 'replace');
  address.write({ url: '/pages/a/a?day=2', key: 0 }, 'replace');
  address.write({ url, key: 1 }, 'push');
  expect(location.hash).toBe('#/pages/practice/answerQue/answerQue');
  // A second address starts from `history.state` alone, as after a reload.
  const afterReload = browserAddress();
  expect([afterReload.read(), afterReload.below]).toEqual([url, ['/pages/a/a?day=2']]);
});

it('tells where the user went, and not where the app went itself', async () => {
  const address = browserAddress();
  const moved = vi.fn();
  address.onUserMove(moved);
  address.write({ url: '/pages/a/a', key: 0 }, 'replace');
  address.write({ url: '/pages/b/b?x=1', key: 1 }, 'push');
  address.write({ url: '/pages/c/c', key: 2 }, 'push');

  await address.returnTo(1);
  expect(address.read()).toBe('/pages/b/b?x=1');
  expect(moved).not.toHaveBeenCalled();

  history.back();
  await vi.waitFor(() => expect(moved).toHaveBeenCalledWith({ key: 0, url: '/pages/a/a' }));
});

it.each([
  { links: 2, undone: 0 },
  { links: 3, undone: 2 },
])('goes back past $links links of a web page, $undone of them undone', async ({ links, undone }) => {
  const address = browserAddress();
  address.write({ url: '/pages/a/a', key: 0 }, 'replace');
  address.write({ url: '/pages/b/b', key: 1 }, 'push');
  address.write({ url: '/pages/web/web', key: 2 }, 'push');
  // The frames of jsdom add no steps; those of a browser repeat the app's entry.
  for (let link = 0; link < links; link += 1) history.pushState(history.state, '');
  if (undone) {
    history.go(-undone);
    // `history.go` returns before the move happens, and `returnTo` must count from the entry
    // reached.
    await new Promise((arrived) => window.addEventListener('popstate', arrived, { once: true }));
  }

  // Counted from a, the web page is entry 3. After 2 links, a copy pushed at the end is entry 6,
  // and 6 - 3 + 1 = 4 steps lead back to b, entry 2. With 2 of 3 links undone, the copy is entry
  // 5, so 3 steps do.
  await address.returnTo(1);
  expect(address.read()).toBe('/pages/b/b');
  await address.returnTo(0);
  expect(address.read()).toBe('/pages/a/a');
});

it('drops an unwanted spare entry in a new tab, and keeps the address that was written on it', async () => {
  const address = browserAddress();
  address.write({ url: '/pages/a/a', key: 0 }, 'replace');
  // A length of 2 just after the spare entry is added means that nothing came before the app.
  // Earlier tests share this history and may have made it longer.
  const length = vi.spyOn(history, 'length', 'get').mockReturnValue(2);
  await address.keepSpareEntry(true);
  length.mockRestore();
  address.write({ url: '/pages/a/a?day=2', key: 0 }, 'replace');
  address.write({ url: '/pages/b/b', key: 1 }, 'push');
  await address.returnTo(0);
  expect(history.state).toMatchObject({ place: 0, spare: true });

  // The step back reaches the original, which still holds the old address; the popstate listener
  // copies the newer one onto it.
  await address.keepSpareEntry(false);
  expect(history.state).toMatchObject({ place: 0, spare: false });
  expect(address.read()).toBe('/pages/a/a?day=2');
});

it('keeps the address of the page when the user goes forward onto the spare entry again', async () => {
  const address = browserAddress();
  const moved = vi.fn();
  address.onUserMove(moved);
  address.write({ url: '/pages/a/a', key: 0 }, 'replace');
  await address.keepSpareEntry(true);
  history.back();
  await vi.waitFor(() => expect(moved).toHaveBeenCalledTimes(1));
  // This changes only the original; the spare entry ahead holds a's address until the listener
  // rewrites it on arrival.
  address.write({ url: '/pages/b/b', key: 0 }, 'replace');

  history.forward();
  await vi.waitFor(() => expect(moved).toHaveBeenLastCalledWith({ key: 0, url: '/pages/b/b' }));
  expect(history.state).toMatchObject({ place: 0, spare: true });
});
