/*
 * Runs stores from `openStore` against an IndexedDB that the tests can make fail, abort or
 * disconnect. Stores opened in one test share its random name, and with it the disk and the
 * broadcast channel, so they act as windows of one app or as a restart. Writes update memory at
 * once and reach the disk and the other windows later, so a test must await `save`, `settled` or
 * `vi.waitFor` before it looks there. The last group wraps a store with `withExpiry` and moves a
 * faked clock.
 */
import { forceCloseDatabase } from 'fake-indexeddb';
import { afterEach, beforeEach, describe, expect, it, vi } from 'vitest';
import { openDisk } from '../disk';
import { openStore, withExpiry, type Store } from './index';

let name = '';
let windows: Store[] = [];

/** Opens the app once more; all windows of a test share one disk. */
async function openWindow(): Promise<Store> {
  const store = await openStore(name);
  windows.push(store);
  return store;
}

// A fresh name gives each test an empty disk and a channel on which no other test's messages
// arrive.
beforeEach(() => {
  name = crypto.randomUUID();
  windows = [];
});

// The mocks go first, because `close` waits for running writes and then closes the disk, which
// should meet the real functions again.
afterEach(async () => {
  vi.restoreAllMocks();
  vi.useRealTimers();
  await Promise.all(windows.map((store) => store.close()));
});

describe('a store', () => {
  it('has after a restart what was written last', async () => {
    const before = await openWindow();
    // Nothing is awaited until the last `save`, so the test also relies on writes reaching the
    // disk in the order of the calls.
    for (const subject of ['math', 'logic', 'english']) before.set('aiSubject', subject);
    before.set('token', 'gone');
    before.remove('token');
    before.set('contractInfo', { signed: false });
    await before.save('contractInfo', { signed: true });

    const after = await openWindow();
    expect(after.keys().sort()).toEqual(['aiSubject', 'contractInfo']);
    expect(after.get('aiSubject')).toBe('english');
    expect(after.get('contractInfo')).toEqual({ signed: true });
  });

  it('keeps what was stored when the written or the read value is changed', async () => {
    const store = await openWindow();
    const settings = { letters: ['A'] };
    store.set('brushQueSet', settings);
    settings.letters.push('B');
    // `set` turns the value into JSON text at once and `get` parses that text anew on each call,
    // so neither change reaches the store.
    Object.assign(store.get('brushQueSet') ?? {}, { letters: [] });
    expect(store.get('brushQueSet')).toEqual({ letters: ['A'] });
  });

  it('tells a full disk, goes on in memory, and saves again once there is room', async () => {
    const store = await openWindow();
    const logged = vi.spyOn(console, 'error').mockImplementation(() => {});
    // Aborting instead of committing makes each write fail with an AbortError, while the database
    // stays open.
    const full = vi.spyOn(IDBTransaction.prototype, 'commit').mockImplementation(function (
      this: IDBTransaction,
    ) {
      this.abort();
    });

    await expect(store.save('aiSubject', 'math')).rejects.toMatchObject({ errMsg: 'disk:fail AbortError' });
    store.set('token', 'new');
    await store.settled();
    // Only the failed `set` is logged. The failed `save` hands its error to the caller instead.
    expect(logged).toHaveBeenCalledOnce();
    expect(store.get('aiSubject')).toBe('math');

    full.mockRestore();
    await store.save('aiSubject', 'math');
    // The successful write starts the missed write of `token` again, but `save` does not wait for
    // it. Without `settled`, the next window could open too early.
    await store.settled();
    const after = await openWindow();
    expect([after.get('aiSubject'), after.get('token')]).toEqual(['math', 'new']);
  });

  it('writes on after the phone dropped its storage process, which only a new document reaches again', async () => {
    // `open` is bound before it is spied on, so the mocked iframe still reaches the real function
    // when the document's own `open` throws.
    const ofNewDocument = { indexedDB: { open: indexedDB.open.bind(indexedDB) } };
    vi.spyOn(HTMLIFrameElement.prototype, 'contentWindow', 'get').mockReturnValue(ofNewDocument as Window);
    const opened = vi.spyOn(indexedDB, 'open');
    const store = await openWindow();
    // The result of this first request is the store's connection, which `forceCloseDatabase` needs
    // later.
    const request = opened.mock.results[0]?.value as IDBOpenDBRequest;
    opened.mockImplementation(() => {
      throw new DOMException('', 'UnknownError');
    });
    const later: Promise<void>[] = [];
    // The storage process ends during the first write, and the second write is the first to notice.
    vi.spyOn(IDBTransaction.prototype, 'commit').mockImplementationOnce(function (this: IDBTransaction) {
      // The second save starts inside the first one's commit, when the connection is already
      // closed. Later commits are real again, as the mock holds for one call.
      this.abort();
      forceCloseDatabase(request.result as never);
      later.push(store.save('aiSubject', 'logic'));
    });

    // This must resolve although its first transaction was aborted, so the value has to be written
    // again over a new connection, and before "logic".
    await store.save('aiSubject', 'math');
    await Promise.all(later);
    expect((await openWindow()).get('aiSubject')).toBe('logic');
  });

  it('works without a disk, but confirms no save', async () => {
    const logged = vi.spyOn(console, 'error').mockImplementation(() => {});
    vi.spyOn(indexedDB, 'open').mockImplementation(() => {
      throw new DOMException('', 'SecurityError');
    });
    const store = await openWindow();
    store.set('aiSubject', 'math');
    expect(store.get('aiSubject')).toBe('math');
    await expect(store.save('aiSubject', 'logic')).rejects.toMatchObject({ errMsg: 'disk:fail not open' });
    // The one log comes from opening. Without a disk, a failed `set` is not logged, and `save`
    // rejects.
    expect(logged).toHaveBeenCalledOnce();
  });

  it('has no value where the stored text is broken', async () => {
    const logged = vi.spyOn(console, 'error').mockImplementation(() => {});
    const disk = await openDisk<string>(name);
    // Writing to the disk directly bypasses `JSON.stringify`, the only way to get half a JSON text
    // in there.
    await disk.write('brushQueSet', '{"letters":', 'relaxed');
    await disk.close();
    expect((await openWindow()).get('brushQueSet')).toBeUndefined();
    expect(logged).toHaveBeenCalledOnce();
  });
});

describe('two windows', () => {
  it('see each other’s changes', async () => {
    const [one, other] = [await openWindow(), await openWindow()];
    const changed = vi.fn();
    const stop = other.onChange(changed);
    one.set('token', 'new');
    // A plain write sends `removed: null`, which listeners receive as undefined.
    await vi.waitFor(() => expect(changed).toHaveBeenCalledExactlyOnceWith('token', undefined));
    expect(other.get('token')).toBe('new');

    stop();
    one.remove('token');
    // Ending the subscription silences the listener only; the store itself still follows the other
    // window.
    await vi.waitFor(() => expect(other.keys()).toEqual([]));
    expect(changed).toHaveBeenCalledOnce();
  });

  it('learn what the last value was, also if it was removed before they could read it', async () => {
    const [one, other] = [await openWindow(), await openWindow()];
    const changed = vi.fn();
    other.onChange(changed);
    for (const subject of ['math', 'logic']) one.set('aiSubject', subject);
    one.remove('aiSubject');
    await vi.waitFor(() => expect(changed).toHaveBeenCalled());
    // The messages about "math" and "logic" find the key already gone from the disk and are
    // skipped. The third reports the last value as JSON text, hence the inner quotes.
    expect(changed).toHaveBeenCalledExactlyOnceWith('aiSubject', '"logic"');
  });

  it('follow also a window with an older version of the app, whose messages tell only the key', async () => {
    const store = await openWindow();
    await store.save('token', 'old');
    const [disk, older] = [await openDisk<string>(name), new BroadcastChannel(name)];
    await disk.write('token', undefined, 'relaxed');
    // `removed` is absent here, not null. With null, the store would skip the message and wait for
    // another one about the removal.
    older.postMessage({ key: 'token', begunAt: Date.now() });
    await vi.waitFor(() => expect(store.get('token')).toBeUndefined());
    older.close();
    await disk.close();
  });

  it('agree in the end when both write the same key at once', async () => {
    const [one, other] = [await openWindow(), await openWindow()];
    for (const round of ['1', '2', '3']) {
      one.set('aiSubject', `one ${round}`);
      other.set('aiSubject', `other ${round}`);
    }
    await Promise.all([one.settled(), other.settled()]);
    // Either window may win, so the disk's value is the measure. `settled` does not cover messages
    // still under way, hence the wait.
    const last = (await openWindow()).get('aiSubject');
    await vi.waitFor(() => expect([one.get('aiSubject'), other.get('aiSubject')]).toEqual([last, last]));
  });

  it('that write at once tell only the one whose value is gone', async () => {
    const [one, other] = [await openWindow(), await openWindow()];
    const told: string[] = [];
    one.onChange((key) => told.push(`one: ${key}`));
    other.onChange((key) => told.push(`other: ${key}`));
    // "stays" is written last. Window one reads it in place of its own "gone" and tells its
    // listener; the other reads its own text, written after the message's `begunAt`, and stays
    // silent.
    await Promise.all([one.save('aiSubject', 'gone'), other.save('aiSubject', 'stays')]);
    // Messages arrive in their order. Once this one has arrived, the other window has received all of them.
    await one.save('token', 'new');
    await vi.waitFor(() => expect(told.toSorted()).toEqual(['one: aiSubject', 'other: token']));
  });
});

describe('a lifetime', () => {
  const wrong = '参数错误，有效时间请使用正整数类型！';
  // The 900 ms show that the end is cut to whole seconds: 08:05:00.900 plus 2 s is stored as
  // 08:05:02. One second later, at 01.900, the value is still valid; at 02.900 it is not.
  const start = new Date('2026-03-09T08:05:00.900+08:00');

  async function openAt(now: Date) {
    // Only `Date` is faked, so that timers keep running for the asynchronous work of the stores.
    vi.useFakeTimers({ toFake: ['Date'], now });
    vi.spyOn(console, 'info').mockImplementation(() => {});
    const stored = await openWindow();
    return { stored, store: withExpiry(stored) };
  }

  // The number 0 and the text "0" differ: the first stores the plain value without an end, the
  // second ends at once. The first read after the end gives an empty string, later ones undefined.
  it.each([
    { lifetime: undefined, stored: 'math', afterOneSecond: 'math', afterTwoSeconds: 'math' },
    { lifetime: 0, stored: 'math', afterOneSecond: 'math', afterTwoSeconds: 'math' },
    { lifetime: '', stored: 'math', afterOneSecond: 'math', afterTwoSeconds: 'math' },
    { lifetime: '0', stored: '2026/03/09 08:05:00', afterOneSecond: '', afterTwoSeconds: undefined },
    { lifetime: 2, stored: '2026/03/09 08:05:02', afterOneSecond: 'math', afterTwoSeconds: '' },
    { lifetime: '2', stored: '2026/03/09 08:05:02', afterOneSecond: 'math', afterTwoSeconds: '' },
  ])('of $lifetime', async ({ lifetime, stored: expected, afterOneSecond, afterTwoSeconds }) => {
    const { stored, store } = await openAt(start);
    store.set('aiSubject', 'math', lifetime);
    // Reading past the wrapper shows the envelope with `data` and `expires` that it puts around
    // the value.
    const raw: unknown = stored.get('aiSubject');
    expect(raw).toEqual(expected === 'math' ? 'math' : { data: 'math', expires: expected });
    vi.setSystemTime(start.getTime() + 1000);
    expect(store.get('aiSubject')).toBe(afterOneSecond);
    vi.setSystemTime(start.getTime() + 2000);
    expect(store.get('aiSubject')).toBe(afterTwoSeconds);
    // An expired entry is gone from the store once it has been read; both '' and undefined count
    // as gone here.
    expect(stored.keys()).toEqual(afterTwoSeconds ? ['aiSubject'] : []);
  });

  it.each([-1, 1.5, '3s', '-3', '1.5', Infinity])('of %s is refused and stores nothing', async (lifetime) => {
    const { stored, store } = await openAt(start);
    // The error is thrown by the call itself, before anything is stored.
    expect(() => store.set('aiSubject', 'math', lifetime)).toThrow(wrong);
    expect(stored.keys()).toEqual([]);
  });
});
