/*
 * Runs `usePagedList` against a small in-memory service, `stored`, that the tests change between
 * requests. `load` cuts a page at the moment of the request and notes it in `asked`; `reply`
 * delivers the newest one later, so a deletion or a new login can fall in between. The list lives
 * in a page under `KeepAlive`, which lets `inFront` cover and uncover it. Each test begins with
 * the request for page 1 still unanswered.
 */
import { storage } from '@/platform/storage';
import { render } from '@testing-library/vue';
import { defineComponent, h, KeepAlive, nextTick, ref } from 'vue';
import { afterEach, beforeEach, expect, it, vi } from 'vitest';
import { usePagedList, type PagedList } from './pages';
import { LOGIN_EXPIRED, Refusal } from './refusal';
import { forgetLogin, loginChanged } from './user';

const size = 10;
const numbers = (count: number) => Array.from({ length: count }, (_, at) => at + 1);

let list: PagedList<number>;
/** What the service holds. */
let stored: number[];
let asked: { page: number; filter: string; reply: (failure?: Error) => void }[];
const typed = ref('');
const inFront = ref(true);

/** A page is cut when it is asked for, and arrives when the test says so. */
const load = (page: number, filter: string) =>
  new Promise<{ records: number[]; pages: number; total: number }>((resolve, reject) => {
    const records = stored.slice((page - 1) * size, page * size);
    const cut = { records, pages: Math.ceil(stored.length / size), total: stored.length };
    asked.push({ page, filter, reply: (failure) => (failure ? reject(failure) : resolve(cut)) });
  });

const Page = defineComponent({
  setup() {
    list = usePagedList(load, { keyOf: (item) => item, size, filter: () => typed.value });
    return () => null;
  },
});

async function reply(failure?: Error) {
  asked.at(-1)?.reply(failure);
  await nextTick();
}

const phase = () => list.state.value.phase;

/**
 * Asks for more and answers until the list settles. One call can take several replies, because the
 * list requests a page again when the total has dropped.
 */
async function readOn() {
  void list.more();
  while (phase() === 'loading') await reply();
}

/**
 * Deletes on the service first and then tells the list, so that a page requested by `list.remove`
 * is already cut without the item.
 */
function remove(item: number) {
  stored = stored.filter((other) => other !== item);
  list.remove(item);
}

async function signIn(userOpenid: string) {
  storage.set('token', 't');
  storage.set('user', JSON.stringify({ userOpenid }));
  loginChanged();
  await nextTick();
}

beforeEach(async () => {
  vi.spyOn(console, 'info').mockReturnValue();
  const kept: Record<string, never> = {};
  vi.spyOn(storage, 'get').mockImplementation((key) => kept[key]);
  vi.spyOn(storage, 'set').mockImplementation((key, value) => void Reflect.set(kept, key, value));
  vi.spyOn(storage, 'remove').mockImplementation((key) => void Reflect.deleteProperty(kept, key));
  // The login must exist before the page is rendered, because the list notes its owner during
  // setup.
  await signIn('u1');
  [stored, asked, typed.value, inFront.value] = [numbers(100), [], '', true];
  render({ render: () => h(KeepAlive, () => (inFront.value ? h(Page) : null)) });
  void list.open();
});

afterEach(() => void vi.restoreAllMocks());

it('asks for each page once until there are no more', async () => {
  expect(list.total.value).toBeUndefined();
  await reply();
  void list.more();
  while (phase() !== 'complete') await readOn();
  await list.more();
  expect([list.items.value, asked.map(({ page }) => page)]).toEqual([stored, numbers(10)]);
});

it('shows every other item once when 30 of 100 are removed on the way', async () => {
  await reply();
  for (const count of [6, 1, 13, 0, 10]) {
    // For a count of 0, `-count` is falsy and `slice(Infinity)` removes nothing, whereas
    // `slice(-0)` would remove every item.
    for (const item of list.items.value.slice(-count || Infinity)) remove(item);
    expect(list.total.value).toBe(stored.length);
    // The first round may only close the gap. After 6 of 10 items are removed, 4 rows count as
    // passed, so page 1 is requested again and adds 6 items; the second round reads page 2.
    await readOn();
    await readOn();
    expect(list.items.value).toEqual(stored.slice(0, list.items.value.length));
  }
  while (phase() !== 'complete') await readOn();
  expect([list.items.value, list.total.value]).toEqual([stored, 70]);
});

// Each case gives the items expected at the end. Those deleted on another phone stay visible, but
// the total falls from 100 to 97, so the list steps back 3 rows and reads page 1 again. After an
// addition at the head, page 2 begins with the known item 10, which is merged by its key; the new
// item 0 stays unseen.
it.each([
  [
    'removed while a page is on its way',
    () => {
      void list.more();
      // The page on its way was cut before this deletion, so the list requests again and ignores
      // the older reply.
      remove(3);
    },
    (all: number[]) => all,
  ],
  ['removed on another phone', () => stored.splice(0, 3), (all: number[]) => [1, 2, 3, ...all]],
  ['added at the head', () => stored.unshift(0), (all: number[]) => all.slice(1)],
])('skips and repeats nothing when items are %s', async (_, happen, expected) => {
  await reply();
  happen();
  while (phase() !== 'complete') await readOn();
  expect([list.items.value, list.total.value]).toEqual([expected(stored), stored.length]);
});

it('stops at a failure until the student asks again', async () => {
  await reply();
  void list.more();
  await reply(new Error('no network'));
  await list.more();
  // Still two requests: `more` acts only in the phase "partial", and `anew: false` makes `retry`
  // repeat page 2 instead of page 1.
  expect([list.state.value, asked.length]).toMatchObject([{ phase: 'failed', anew: false }, 2]);
  void list.retry();
  await reply();
  expect(list.items.value).toEqual(numbers(20));
});

it('keeps the old items while it starts anew, and when that fails', async () => {
  await reply();
  void list.refresh();
  await reply(new Error('no network'));
  expect([list.state.value, list.items.value]).toMatchObject([{ phase: 'failed', anew: true }, numbers(10)]);
});

it('keeps its filter until it is opened again, and then drops the replies to the old one', async () => {
  await reply();
  typed.value = '数列';
  void list.more();
  // This is page 2 under the old filter. Its reply comes after the list was opened again, and an
  // outdated ticket keeps it out.
  const late = asked.at(-1);
  stored = [];
  void list.open();
  await reply();
  late?.reply();
  await nextTick();
  expect([list.items.value, asked.map(({ filter }) => filter)]).toEqual([[], ['', '', '数列']]);
});

it('loads nothing while its page is covered, and then what it was told to', async () => {
  await reply();
  inFront.value = false;
  await nextTick();
  // While covered, the list only notes that a load is waiting; returning to the page sends it.
  void list.refresh();
  expect(asked).toHaveLength(1);
  inFront.value = true;
  await nextTick();
  expect(asked).toHaveLength(2);
});

it('goes on where it was after an ended login, and starts anew for another account', async () => {
  await reply();
  void list.more();
  forgetLogin({ hasEnded: true });
  await reply(new Refusal('登录失效', { code: LOGIN_EXPIRED }));
  expect(list.state.value).toMatchObject({ failure: { recovery: 'signIn' } });
  // The same account is back, so the list retries the failed page 2 and keeps its first 10 items.
  await signIn('u1');
  await reply();
  expect(list.items.value).toEqual(numbers(20));

  stored = [500];
  await signIn('u2');
  // The other account's items are gone at once, before any reply for the new one.
  expect(list.items.value).toEqual([]);
  await reply();
  expect(list.items.value).toEqual([500]);
});
