import { render } from '@testing-library/vue';
import { defineComponent, h, KeepAlive, nextTick, ref } from 'vue';
import { beforeEach, expect, it, vi } from 'vitest';
import { usePagedList, type PagedList } from './pages';

type Answer = { records: string[]; pages: number } | Error;

let list: PagedList<string>;
let asked: { page: number; answer: (answer: Answer) => Promise<void> }[];
const inFront = ref(true);

const Page = defineComponent({
  setup() {
    list = usePagedList(
      (page) =>
        new Promise((resolve, reject) => {
          const answer = async (given: Answer) => {
            if (given instanceof Error) reject(given);
            else resolve(given);
            await nextTick();
          };
          asked.push({ page, answer });
        }),
    );
    return () => list.rows.value.map((row) => (row.type === 'item' ? row.item : `(${row.type})`)).join(' ');
  },
});

/** Answers the latest call. */
const answer = async (given: Answer) => asked.at(-1)?.answer(given);
const drawn = () => document.body.textContent;

beforeEach(() => {
  vi.spyOn(console, 'info').mockReturnValue();
  asked = [];
  inFront.value = true;
  const page = render({ render: () => h(KeepAlive, () => (inFront.value ? h(Page) : null)) });
  void list.open();
  return () => page.unmount();
});

it('adds pages to the end until there are no more', async () => {
  expect(drawn()).toBe('(loading)');
  await answer({ records: ['a', 'b'], pages: 2 });
  void list.more();
  void list.more();
  await nextTick();
  expect(drawn()).toBe('a b (loading)');
  await answer({ records: ['c'], pages: 2 });
  void list.more();
  expect([drawn(), asked.map(({ page }) => page)]).toEqual(['a b c', [1, 2]]);
});

it('stops at a failure until the student asks again', async () => {
  await answer({ records: ['a'], pages: 3 });
  void list.more();
  await answer(new Error('no network'));
  void list.more();
  expect([drawn(), asked.length]).toEqual(['a (failed)', 2]);
  void list.retry();
  await answer({ records: ['b'], pages: 3 });
  expect([drawn(), asked.at(-1)?.page]).toEqual(['a b', 2]);
});

it('keeps the old items while it starts anew, and when that fails', async () => {
  await answer({ records: ['a'], pages: 1 });
  void list.refresh();
  await nextTick();
  expect(drawn()).toBe('a');
  await answer(new Error('no network'));
  expect(drawn()).toBe('(failed) a');
});

it('drops the reply to what is no longer asked for', async () => {
  const first = asked[0];
  void list.open();
  await answer({ records: [], pages: 0 });
  await first?.answer({ records: ['other filter'], pages: 1 });
  expect(drawn()).toBe('(empty)');
});

it('loads nothing while its page is covered, and then what it was told to', async () => {
  await answer({ records: ['a'], pages: 1 });
  inFront.value = false;
  await nextTick();
  void list.refresh();
  expect(asked).toHaveLength(1);
  inFront.value = true;
  await nextTick();
  await answer({ records: ['a', 'b'], pages: 1 });
  expect([drawn(), asked.length]).toEqual(['a b', 2]);
});
