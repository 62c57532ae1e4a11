/*
 * Runs rows of photos on a simulated device, with uploads that stay open until a test ends them by
 * hand. `pick` fills two rows and hands out the started uploads, and `settled` lets the promise
 * steps run out between an action and its check.
 */
import { resetDevice, setDevice } from '@/platform/simulated/device';
import { afterEach, beforeEach, expect, it, vi } from 'vitest';
import { Photos, type Photo, type PhotoRules } from './photos';

beforeEach(() => setDevice({ pictures: 'sample' }));
afterEach(resetDevice);

const settled = () => new Promise(setImmediate);

/** Two rows under the same rules, with three photos picked for each. The uploads end when the test says so. */
async function pick() {
  // In the order of their start; a photo that still waits for its turn is not in here.
  const uploads: { path: string; signal: AbortSignal; end: (url: string) => void }[] = [];
  const rules: PhotoRules = {
    atOnce: 3,
    most: 0,
    running: 2,
    keep: false,
    // Ignores the signal, so an aborted upload must be given up by `Photos` itself.
    upload: (path, signal) => new Promise((end) => uploads.push({ path, signal, end })),
    mayChange: () => true,
    changed: () => {},
    toast: vi.fn(),
  };
  const lists: [Photo[], Photo[]] = [[], []];
  // Sharing the same `rules` object is what puts both rows in one queue.
  const rows = [new Photos(lists[0], rules), new Photos(lists[1], rules)] as const;
  for (const row of rows) {
    // Not awaited, since `add` resolves only after its uploads have ended.
    void row.add();
    await settled();
  }
  return { uploads, lists, rows, rules };
}

it('uploads two at a time over all rows, in the order picked, which a fast one does not change', async () => {
  const { uploads, lists } = await pick();
  expect(uploads).toHaveLength(2);
  // Starts with 0 and 1 running. Ending 1, 2 and 3 starts 2, 3 and 4 in turn, and ending 0 starts
  // 5.
  for (const place of [1, 2, 3, 0, 4, 5]) {
    uploads[place]?.end(`url${place}`);
    await settled();
  }
  expect(lists.map((list) => list.map(({ url }) => url).join())).toEqual([
    'url0,url1,url2',
    'url3,url4,url5',
  ]);
});

it('stops the upload of a removed photo, whose turn the next one gets at once', async () => {
  const { uploads, lists, rows, rules } = await pick();
  const [running, , waiting] = lists[0];
  for (const photo of [waiting, running]) if (photo) rows[0].remove(photo);
  await settled();
  // The waiting photo never got as far as `upload`: the third entry belongs to the second row.
  expect(uploads.map(({ signal }) => signal.aborted)).toEqual([true, false, false]);
  expect(uploads[2]?.path).toBe(lists[1][0]?.path);
  expect(rules.toast).not.toHaveBeenCalled();
});

it('begins no upload after its end, and takes no late reply', async () => {
  const { uploads, lists, rows } = await pick();
  for (const row of rows) row.end();
  uploads[0]?.end('late');
  await settled();
  expect(uploads.map(({ signal }) => signal.aborted)).toEqual([true, true]);
  expect(lists.flat().some(({ url }) => url)).toBe(false);
});

it('gives a late address to the photo in the list that has taken the place of the first one', async () => {
  const { uploads, rules } = await pick();
  let list: Photo[] = [];
  // A copy of the rules gets its own queue; the shared one is still full.
  const row = new Photos(() => list, { ...rules });
  void row.add();
  await settled();
  list = list.slice(1).map((photo) => ({ ...photo }));
  // The newest upload is that of the second photo, now the first in the list.
  uploads.at(-1)?.end('late');
  await settled();
  expect(list.map(({ url }) => url)).toEqual(['late', '']);
});
