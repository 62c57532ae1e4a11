/*
 * Mounts the sheet, filter bar, menu, form field and cell in a DOM and drives them with clicks,
 * typed keys and `closeTopDialog`, which plays the phone's back key and returns whether something
 * took it. Several tests cover a page in `KeepAlive`, bring it back and then ask who answers that
 * key. After such a change, `nextTick` lets Vue update before the next check.
 */
import { closeTopDialog, modal } from '@/platform/dialogs';
import userEvent from '@testing-library/user-event';
import { cleanup, render, screen } from '@testing-library/vue';
import { afterEach, describe, expect, it, vi } from 'vitest';
import { h, KeepAlive, nextTick, ref } from 'vue';
import Cell from './layout/Cell.vue';
import Field from './form/Field.vue';
import FilterBar from './form/FilterBar.vue';
import HeadMenu from './layout/HeadMenu.vue';
import Sheet from './sheets/Sheet.vue';

// Unmounts what a test has rendered. The sheet that the last `KeepAlive` test leaves open would
// otherwise still answer the back key in the filter test, which expects `false`.
afterEach(cleanup);

describe('a sheet', () => {
  it.each([
    ['its cross', () => userEvent.click(screen.getByRole('button', { name: '关闭章节' }))],
    ['its mask', () => userEvent.click(screen.getByRole('dialog').parentElement ?? document.body)],
    ['Escape', () => userEvent.keyboard('{Escape}')],
    ['the back key', () => Promise.resolve(closeTopDialog())],
  ])('is closed by %s, unless it is locked', async (_, act) => {
    // One listener counts for both rounds: the first `act` meets a locked sheet and must not reach
    // it, the second meets an unlocked one and must reach it exactly once.
    const onClose = vi.fn();
    const sheet = render(Sheet, { props: { title: '章节', locked: true, onClose } });
    await act();
    await sheet.rerender({ locked: false });
    // A click on the title must not pass for one on the mask around the sheet.
    await userEvent.click(screen.getByText('章节'));
    expect(onClose).not.toHaveBeenCalled();
    await act();
    expect(onClose).toHaveBeenCalledOnce();
  });

  it('can be left while its write runs, without a question about the words that the form keeps', async () => {
    const [onClose, discard] = [vi.fn(), vi.fn()];
    render(Sheet, { props: { title: '章节', busy: true, form: { hasEdits: true, discard }, onClose } });
    await userEvent.click(screen.getByRole('button', { name: '关闭章节' }));
    // One close and no discard: despite `hasEdits`, the busy sheet leaves at once and the form
    // keeps its words.
    expect([onClose.mock.calls.length, discard.mock.calls.length]).toEqual([1, 0]);
  });

  it('gives way one at a time, also after a return: the question over it, the later sheet, the earlier one', async () => {
    const [isInFront, open] = [ref(true), ref(['先', '后'])];
    const close = (title: string) => (open.value = open.value.filter((other) => other !== title));
    const sheet = (title: string) => h(Sheet, { key: title, title, onClose: () => close(title) });
    const page = { render: () => h('main', open.value.map(sheet)) };
    render(() => h(KeepAlive, () => (isInFront.value ? h(page) : null)));
    // Covers the page and brings it back. `KeepAlive` keeps both sheets alive meanwhile, and they
    // must answer in their old order afterwards.
    for (const turned of [false, true]) {
      isInFront.value = turned;
      await nextTick();
    }
    const answer = modal({ content: '放弃修改？' });
    // What is still open after each press: the first takes only the question, so both sheets stay;
    // the second takes 后 and the third 先.
    for (const left of [['先', '后'], ['先'], []]) {
      expect(closeTopDialog()).toBe(true);
      await nextTick();
      expect(open.value).toEqual(left);
    }
    // The back key answers the question with a no, and with both sheets gone a fourth press finds
    // nothing to close.
    expect(await answer).toBe(false);
    expect(closeTopDialog()).toBe(false);
  });

  it('that opens on a covered page takes the back key only once that page is back', async () => {
    const [isInFront, isOpen] = [ref(true), ref(false)];
    const page = { render: () => h('main', isOpen.value ? [h(Sheet, { title: '活动' })] : []) };
    render(() => h(KeepAlive, () => (isInFront.value ? h(page) : null)));
    const caught = [];
    // Covers the page, opens the sheet on it, then uncovers it. The sheet is asked for in the
    // second step, but may take the key only in the third.
    for (const turned of [isInFront, isOpen, isInFront]) {
      turned.value = !turned.value;
      await nextTick();
      caught.push(closeTopDialog());
    }
    expect(caught).toEqual([false, false, true]);
  });

  it('leaves the back key to a page that has come over its own', async () => {
    const isInFront = ref(true);
    const below = () => h(Sheet, { title: '章节' });
    const page = { setup: () => below };
    render(() => h(KeepAlive, () => (isInFront.value ? h(page) : null)));
    // Here the sheet is open before its page is covered. It has no `onClose` to remove it, so it
    // is still there to answer after the return.
    for (const state of [false, true]) {
      isInFront.value = state;
      await nextTick();
      expect(closeTopDialog()).toBe(state);
    }
  });
});

it('a filter closes on a choice, also on the one it has, and on the back key', async () => {
  const filters = [{ field: 'subject', name: '科目', choices: ['数学', '逻辑'] }];
  const bar = render(FilterBar, { props: { filters, chosen: { subject: '数学' } } });
  const open = () => userEvent.click(screen.getByRole('button', { name: '科目：数学' }));
  await open();
  await userEvent.click(screen.getByRole('radio', { checked: true }));
  expect(bar.emitted('choose')).toEqual([['subject', '数学']]);
  // Nothing is left to take the key, so the choice has closed the list although the value is the
  // same as before.
  expect(closeTopDialog()).toBe(false);
  await open();
  expect(closeTopDialog()).toBe(true);
  await nextTick();
  expect(screen.queryByRole('radio')).toBeNull();
});

it('a menu gives the focus back to the button that has opened it', async () => {
  const isOpen = ref(false);
  render(() => [
    h('button', { onClick: () => (isOpen.value = true) }, '切换视图'),
    isOpen.value ? h(HeadMenu, { items: ['列表视图'], onClose: () => (isOpen.value = false) }) : null,
  ]);
  await userEvent.click(screen.getByRole('button', { name: '切换视图' }));
  // Takes the focus away from the opening button; otherwise the check below could pass without the
  // menu giving anything back.
  screen.getByRole('button', { name: '列表视图' }).focus();
  await userEvent.keyboard('{Escape}');
  await vi.waitFor(() => expect(document.activeElement?.textContent).toBe('切换视图'));
  expect(screen.queryByText('列表视图')).toBeNull();
});

it('the return key leads past the eye and a disabled field, and sends the form from the last one', async () => {
  const onSubmit = vi.fn((event: Event) => event.preventDefault());
  render(() =>
    h('form', { onSubmit }, [
      h(Field, { label: '密码', modelValue: '', type: 'password' }),
      h(Field, { label: '账号', modelValue: '', disabled: true }),
      h(Field, { label: '昵称', modelValue: '', last: true }),
      h('button', '保存'),
    ]),
  );
  await userEvent.type(screen.getByLabelText('密码'), '{Enter}');
  expect(document.activeElement).toBe(screen.getByLabelText('昵称'));
  // A `button` without a type submits its form, so the browser's own handling of Enter would have
  // sent it from the first field already.
  expect(onSubmit).not.toHaveBeenCalled();
  await userEvent.keyboard('{Enter}');
  expect(onSubmit).toHaveBeenCalledOnce();
});

it('a cell is a button only where a tap does something, and shows a value of 0', async () => {
  const onClick = vi.fn();
  render(() => [h(Cell, { title: '积分', value: 0 }), h(Cell, { title: '订单', onClick })]);
  // `getByRole` throws on a second match, so this also proves that the cell without `onClick` is
  // no button.
  await userEvent.click(screen.getByRole('button'));
  expect(onClick).toHaveBeenCalledOnce();
  expect(screen.getByText('0')).toBeTruthy();
});
