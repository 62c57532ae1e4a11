/*
 * Drives a paged list through its buttons and checks the rows and messages on the screen. The rows
 * come from an in-memory `world`, which `openList` returns with the list once the first page is
 * in. Tests then change its rows, typed text or response between steps, and the next load reads
 * the new values.
 */
import userEvent from '@testing-library/user-event';
import { render, screen } from '@testing-library/vue';
import { beforeEach, expect, it } from 'vitest';
import { h } from 'vue';
import { usePageButtons, type ButtonList, type PageButtonOptions } from '@/api/pageButtons';
import { installStore, openStore } from '@/platform/storage';
import PageBar from './PageBar.vue';
import PageRows from './PageRows.vue';

beforeEach(async () => installStore(await openStore(crypto.randomUUID())));

/** Shows the rows that start with the typed text, two on a page. */
async function openList(rows: string[], options?: PageButtonOptions) {
  const world = { rows, typed: '', respond: () => Promise.resolve() };
  async function load(page: number, typed: string) {
    // The rows are picked before the wait, so a response that is held back still carries what
    // matched when it was requested.
    const found = world.rows.filter((row) => row.startsWith(typed));
    await world.respond();
    // Pages count from 1: page 2 of the five rows is `slice(2, 4)`, which gives a3 and b1.
    const records = found.slice(2 * page - 2, 2 * page);
    return { records, total: found.length, pages: Math.ceil(found.length / 2) };
  }
  const list = await new Promise<ButtonList<string>>((resolve) =>
    render({
      setup() {
        const list = usePageButtons(load, () => world.typed, options);
        resolve(list);
        return () => [
          h(PageRows<string>, { list, empty: '还没有作业' }, { default: ({ row }: { row: string }) => row }),
          h(PageBar<string>, { list, jump: true }),
        ];
      },
    }),
  );
  await list.open();
  return { world, list };
}

const five = ['a1', 'a2', 'a3', 'b1', 'b2'];
const shown = () => screen.queryAllByRole('listitem').map((row) => row.textContent);
const tap = (name: string | RegExp) => userEvent.click(screen.getByRole('button', { name }));

it('turns and jumps inside the list, and refuses to leave it', async () => {
  await openList(five);
  await tap('上一页');
  screen.getByText('当前已经是第一页了');
  await tap('下一页');
  expect(shown()).toEqual(['a3', 'b1']);
  screen.getByText('第2/3页');
  screen.getByText('共5条数据');
  await tap('跳转');
  screen.getByText('请输入正确的页数');
  await userEvent.type(screen.getByLabelText('页数'), '3{Enter}');
  await tap('下一页');
  screen.getByText('当前已经是最后一页了');
  expect(shown()).toEqual(['b2']);
});

it('treats a list without pages as its own last page', async () => {
  await openList([], { lastText: '已经是最后一页了' });
  await tap('下一页');
  screen.getByText('已经是最后一页了');
  screen.getByText('还没有作业');
});

// The text is typed after the list has opened. Page 2 of all five rows is a3 and b1, while page 2
// of the three rows that start with "a" is a3 alone.
it.each([
  [{}, ['a3', 'b1']],
  [{ liveFilter: true }, ['a3']],
])('applies a text that was typed but not searched for only on request: %o', async (options, rows) => {
  const { world } = await openList(five, options);
  world.typed = 'a';
  await tap('下一页');
  expect(shown()).toEqual(rows);
});

it.each([
  ['before', 2],
  ['first', 1],
] as const)('leaves an emptied last page: %s', async (whenEmptied, page) => {
  const { world, list } = await openList(five, { whenEmptied });
  await list.goTo(3);
  // Four rows fill only two pages, so the reload finds page 3 empty and has to land on another.
  world.rows = five.slice(0, 4);
  await list.reload();
  screen.getByText(`第${page}/2页`);
  expect(shown()).toHaveLength(2);
});

it('drops the late response for an earlier search, and keeps the rows when a page fails', async () => {
  const { world, list } = await openList(five);
  let arrive = () => {};
  // `arrive` does nothing until `load` has called `respond`, so `turn` must get that far before
  // the next statement replaces `respond`.
  world.respond = () => new Promise((resolve) => (arrive = resolve));
  const late = list.turn(1);
  Object.assign(world, { typed: 'a', respond: () => Promise.resolve() });
  await list.open();
  arrive();
  await late;
  expect(shown()).toEqual(['a1', 'a2']);

  world.respond = () => Promise.reject(new Error());
  await tap('下一页');
  expect(shown()).toEqual(['a1', 'a2']);
  world.respond = () => Promise.resolve();
  // The retry asks for the page that failed: a3 is the second page of the rows that match "a".
  await tap(/点击重试/);
  expect(shown()).toEqual(['a3']);
});
