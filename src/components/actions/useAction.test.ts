import { openApp, student, type App, type AppOptions } from '@tests/openApp';
import { outcome } from '@tests/outcome';
import { expect, it, vi } from 'vitest';
import { examUrl } from '@/api/roots';
import { service } from '@/api/service';
import { withoutLoading } from '@/platform/dialogs';
import { push } from '@/shell';
import { useSafeAction } from './safeAction';
import { unconfirmedText, useAction } from './useAction';

const write = () => service(examUrl).post('/api/note/add');
const lost = () => Promise.reject(new TypeError('Failed to fetch'));
const loginEnded = () => Response.json({ code: 28004 });

const open = (respond: () => Response | Promise<Response>, device?: AppOptions['device']) =>
  openApp({
    at: '/pages/practice/queFeedback/queFeedback',
    signedIn: student,
    device,
    answer: ({ url }) => (url.includes('/note/') ? respond() : undefined),
  });

it.each([
  ['a refusal', () => Response.json({ code: 500 }), 'wifi', false, '保存失败'],
  ['a request that was never sent', lost, 'none', false, '保存失败'],
  ['a lost response to a read', lost, 'wifi', true, '保存失败'],
  ['a lost response to a write', lost, 'wifi', false, unconfirmedText],
  ['a gateway timeout', () => new Response('', { status: 504 }), 'wifi', false, unconfirmedText],
] as const)(
  'reports %s, and reloads only after an unconfirmed write',
  async (_, respond, network, readOnly, text) => {
    const app = await open(respond, { network });
    const recheck = vi.fn();
    const { run, busy } = useAction(write, { failed: '保存失败', loading: '保存中', readOnly, recheck });
    await run();
    await app.settle();
    expect([outcome(app), busy.value, app.screen.queryByText('保存中')]).toEqual([text, false, null]);
    expect(recheck).toHaveBeenCalledTimes(Number(text === unconfirmedText));
  },
);

it.each([
  ['useAction', () => useAction(write, { failed: '保存失败' }).run()],
  ['safeAction', () => useSafeAction().safeAction('save', write)],
])('offers the sign-in after an ended login: %s', async (_, run) => {
  const app = await open(loginEnded);
  await run();
  await app.settle();
  await app.tap('去登录');
  expect(outcome(app)).toBe('pages/login/login');
});

it.each([
  ['返回', (app: App) => app.tap('返回')],
  ['the back key', (app: App) => app.userBack()],
])('masks its page alone while a response hangs, and lets the student leave by %s', async (_, leave) => {
  const app = await open(() => new Promise(() => {}));
  await push('/pages/my/systemSet/systemSet');
  const { run, busy } = useAction(write, { failed: '保存失败', loading: '保存中' });
  const indicator = () => [
    app.screen.queryByText('保存中') !== null,
    document.querySelector('.waiting') !== null,
  ];

  withoutLoading(run);
  await app.settle();
  expect([busy.value, ...indicator()], 'begun by the app').toEqual([true, false, false]);
  void run();
  await app.settle();
  expect(indicator(), 'tapped').toEqual([true, true]);
  await leave(app);
  expect([outcome(app), ...indicator()]).toEqual(['操作结果未确认，请稍后查看', false, false]);
  expect(app.shell.stack.value).toHaveLength(1);
});

it('drops a second tap on the same row, but not a tap on another row', async () => {
  const send = (id: number) => Promise.resolve(id);
  const { run, busy } = useAction(send, { failed: '', key: (id) => id });
  const runs = [run(1), run(1), run(2)];
  expect(busy.value).toBe(true);
  expect(await Promise.all(runs)).toEqual([1, undefined, 2]);
  expect(await run(1)).toBe(1);
});
