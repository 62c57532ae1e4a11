import { afterEach, beforeEach, expect, it, vi } from 'vitest';
import * as dialogs from '@/platform/dialogs';
import { NoResponse } from '@/platform/failure';
import { useSafeAction } from './safeAction';
import { unconfirmedText } from './useAction';

const tooOften = '操作太频繁啦，慢一点哦~';
let toasts: string[];

beforeEach(() => {
  vi.useFakeTimers({ toFake: ['Date'], now: new Date(2026, 2, 9) });
  vi.spyOn(console, 'info').mockReturnValue();
  vi.spyOn(console, 'warn').mockReturnValue();
  toasts = [];
  vi.spyOn(dialogs, 'toast').mockImplementation((text) => {
    toasts.push(text);
    return Promise.resolve();
  });
});

afterEach(() => {
  vi.restoreAllMocks();
  vi.useRealTimers();
});

it('drops a tap while the action runs, but not on another action', async () => {
  const { actionPending, safeAction } = useSafeAction();
  let finish: (value: string) => void = () => undefined;
  const first = safeAction('list', () => new Promise<string>((resolve) => (finish = resolve)));
  expect(actionPending.value).toBe(true);
  expect(await safeAction('list', () => 'second')).toBeUndefined();
  expect(await safeAction('grab', () => 'other')).toBe('other');
  finish('first');
  expect([await first, toasts, actionPending.value]).toEqual(['first', [], false]);
});

it.each([
  ['too early', 500, {}, undefined, [tooOften]],
  ['after the cool-down', 1000, {}, 'again', []],
  ['at once without a cool-down', 0, { cooldown: 0 }, 'again', []],
  ['when the clock was set back', -60_000, {}, 'again', []],
])('judges the second tap %s', async (_, ms, options, result, told) => {
  const { safeAction } = useSafeAction();
  await safeAction('list', () => 'once');
  vi.setSystemTime(Date.now() + ms);
  expect(await safeAction('list', () => 'again', options)).toBe(result);
  expect(toasts).toEqual(told);
});

it('tells of a failure and takes the indicator away', async () => {
  const hide = vi.fn();
  const show = vi.spyOn(dialogs, 'showLoading').mockReturnValue(hide);
  const { safeAction } = useSafeAction();
  const fail = () => {
    throw new Error('refused');
  };
  expect(await safeAction('grab', fail, { loading: '接单中...' })).toBeUndefined();
  expect(show).toHaveBeenCalledWith('接单中...', expect.objectContaining({ mask: true }));
  expect(hide).toHaveBeenCalledOnce();
  expect(toasts).toEqual(['网络异常，请稍后重试']);
});

it('reports a lost response as unconfirmed, and takes no tap until it has rechecked', async () => {
  const { safeAction } = useSafeAction();
  const lost = () => Promise.reject(new NoResponse('lost'));
  const recheck = vi.fn(() => safeAction('grab', lost));
  expect(await safeAction('grab', lost, { recheck })).toBeUndefined();
  expect([toasts, recheck.mock.calls.length]).toEqual([[unconfirmedText], 1]);
});
