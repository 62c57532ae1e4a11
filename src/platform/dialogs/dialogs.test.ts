/*
 * Opens dialogs, toasts and loading indicators through the module's public functions, then
 * operates them as a student would, by clicks, keys and the back key. Each dialog function returns
 * a promise, so a test opens the dialog first, acts on it, and only then awaits the answer. What
 * is open is state of the module that the tests share, so each dialog is answered before its test
 * ends. The timing tests replace the timers and put the real ones back in `finally`.
 */
import { screen, waitFor, within } from '@testing-library/dom';
import userEvent from '@testing-library/user-event';
import { beforeEach, describe, expect, it, vi } from 'vitest';
import { actionSheet, closeTopDialog, giveDialogsTo, modal, showLoading, toast } from '.';

const user = userEvent.setup();

beforeEach(() => {
  document.body.innerHTML = '<main><button>开始练习</button></main>';
});

describe('modal', () => {
  it.each([
    {
      way: 'confirm button',
      act: () => user.click(screen.getByRole('button', { name: '去登录' })),
      answer: true,
    },
    {
      way: 'cancel button',
      act: () => user.click(screen.getByRole('button', { name: '取消' })),
      answer: false,
    },
    { way: 'Escape key', act: () => user.keyboard('{Escape}'), answer: false },
    { way: 'back key', act: () => Promise.resolve(closeTopDialog()), answer: false },
  ])('answers $answer to the $way', async ({ act, answer }) => {
    // No `cancelText` is given, so the row for the cancel button also checks the default label.
    const asked = modal({ title: '温馨提示', content: '请先登录', confirmText: '去登录' });
    await screen.findByRole('dialog', { name: '温馨提示', description: '请先登录' });
    await act();
    expect(await asked).toBe(answer);
    // The answer may arrive before the dialog has left the page, hence the wait.
    await waitFor(() => expect(screen.queryByRole('dialog')).toBeNull());
  });

  it('stays open for the back key when its "no" would throw something away', async () => {
    const asked = modal({ title: '继续上次练习', mustAnswer: true });
    // True although the modal stays open: the key counts as used up, so its caller does not go
    // back a page instead.
    expect(closeTopDialog()).toBe(true);
    await user.click(await screen.findByRole('button', { name: '确定' }));
    expect(await asked).toBe(true);
  });

  it('keeps the focus inside and gives it back after the last question', async () => {
    const start = screen.getByRole('button', { name: '开始练习' });
    start.focus();
    const first = modal({ content: '确定返回？' });
    const panel = await screen.findByRole('dialog', { name: '确定返回？' });
    await waitFor(() => expect(document.activeElement).toBe(panel));
    await user.keyboard('{Enter}');
    // The focus starts on the panel and not on a button, so an Enter pressed too early answers
    // nothing.
    expect(document.activeElement).toBe(panel);
    await user.tab({ shift: true });
    // Tabbing backwards from the panel wraps round to the last button, and the next Tab wraps
    // forwards to the first.
    expect(document.activeElement?.textContent.trim()).toBe('确定');
    await user.tab();
    expect(document.activeElement?.textContent.trim()).toBe('取消');
    expect(start.closest('main')?.inert).toBe(true);

    await user.keyboard('{Enter}');
    expect(await first).toBe(false);
    const second = modal({ content: '真的吗？', showCancel: false });
    await user.click(await screen.findByRole('button', { name: '确定' }));
    expect(await second).toBe(true);
    // The second question opened right after the first, yet the focus must return to the page's
    // own button and not to anything in a closed dialog.
    await waitFor(() => expect(document.activeElement).toBe(start));
    expect(start.closest('main')?.inert).toBe(false);
  });

  it('is closed from the top by the back key, which then finds nothing to close', async () => {
    const below = modal({ title: '返回练习列表' });
    const above = actionSheet(['拍照', '从相册选择']);
    // Both dialogs were opened in the same tick, so this also shows that the back key works before
    // they are drawn.
    expect(closeTopDialog()).toBe(true);
    expect(await above).toBeUndefined();
    await screen.findByRole('dialog', { name: '返回练习列表' });
    expect(closeTopDialog()).toBe(true);
    expect(await below).toBe(false);
    expect(closeTopDialog()).toBe(false);
  });
});

describe('action sheet', () => {
  it('answers the place of the tapped item, and nothing when cancelled', async () => {
    const chosen = actionSheet(['拍照', '从相册选择'], { title: '上传图片' });
    const sheet = await screen.findByRole('dialog', { name: '上传图片' });
    await user.click(within(sheet).getByRole('button', { name: '从相册选择' }));
    // Places count from 0, so the first item answers 0. Callers must compare with `undefined` to
    // detect a cancelled sheet.
    expect(await chosen).toBe(1);

    const cancelled = actionSheet(['拍照']);
    await user.click(await screen.findByRole('button', { name: '取消' }));
    expect(await cancelled).toBeUndefined();
  });
});

describe('toast and loading', () => {
  // The indicator's text comes first and the toast's second. Both elements stay in the page while
  // empty, since `getAllByRole` throws when it finds none.
  const shown = () => screen.getAllByRole('status').map((status) => status.textContent.trim());

  it('shows one toast at a time, each for its own time', async () => {
    vi.useFakeTimers({ toFake: ['setTimeout', 'clearTimeout'] });
    try {
      const gone: string[] = [];
      void toast('预约失败', { duration: 3000 }).then(() => gone.push('预约失败'));
      void toast('预约成功').then(() => gone.push('预约成功'));
      await vi.advanceTimersByTimeAsync(1499);
      expect(shown()).toEqual(['', '预约成功']);
      // The second toast replaced the first at once, and the first one's promise resolved then,
      // not after its 3000 ms. The second lasts the default 1500 ms, so it still shows at 1499.
      expect(gone).toEqual(['预约失败']);
      await vi.advanceTimersByTimeAsync(1);
      expect(shown()).toEqual(['', '']);
      expect(gone).toEqual(['预约失败', '预约成功']);
    } finally {
      vi.useRealTimers();
    }
  });

  it('keeps the indicator until its last holder lets go, whatever a toast or a second release does', async () => {
    const releaseLogin = showLoading('登录中');
    const releaseList = showLoading('加载中...');
    void toast('网络较慢');
    await waitFor(() => expect(shown()).toEqual(['加载中...', '网络较慢']));

    releaseList();
    // A repeated release must not count against the other holder, or the login's indicator would
    // vanish too early.
    releaseList();
    await waitFor(() => expect(shown()[0]).toBe('登录中'));
    releaseLogin();
    await waitFor(() => expect(shown()[0]).toBe(''));
  });

  it('shows a delayed indicator only while its page is in front', async () => {
    vi.useFakeTimers({ toFake: ['setTimeout', 'clearTimeout'] });
    try {
      // Released before its 800 ms are over, so this text never appears.
      showLoading('快', { delay: 800 })();
      showLoading('慢', { delay: 800 });
      await vi.advanceTimersByTimeAsync(799);
      expect(shown()[0]).toBe('');
      await vi.advanceTimersByTimeAsync(1);
      expect(shown()[0]).toBe('慢');
      showLoading('迟', { delay: 800 });
      // Another page comes to the front during the delay. When the 800 ms end, neither the late
      // indicator nor the one already shown may appear over it.
      giveDialogsTo(1);
      await vi.advanceTimersByTimeAsync(800);
      expect(shown()[0]).toBe('');
    } finally {
      giveDialogsTo(undefined);
      vi.useRealTimers();
    }
  });
});
