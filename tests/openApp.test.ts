/*
 * Checks what `openApp` promises to the page tests, using a few real pages and the service in
 * process. Each test opens an app of its own, acts through the functions it returns, and then
 * reads the screen or a list of noted events. The acts that nobody awaits, a bare request and the
 * sockets, show that `settle` covers work it was not told of.
 */
import { accounts } from '@server/accounts';
import { expect, it } from 'vitest';
import { request } from '@/platform/http';
import { openSocket } from '@/platform/sockets';
import { push } from '@/shell';
import { openApp, student } from './openApp';

it('opens a page with its arguments, and the next one over it until the back key is pressed', async () => {
  const { screen, userBack } = await openApp({
    at: '/pages/examRecord/examRank/examRank?paperId=1&paperName=100%25',
    signedIn: student,
  });
  expect(screen.getByText('100%')).toBeTruthy();
  await push('/pages/practice/searchQue/searchQue');
  expect(screen.getByText('题目查询')).toBeTruthy();
  await userBack();
  expect(screen.getByText('100%')).toBeTruthy();
});

it('waits for what a page asks that a reply has just opened', async () => {
  const { screen, settle } = await openApp({ at: '/pages/my/systemSet/systemSet', signedIn: student });
  // Not awaited on purpose: `settle` has to notice both the request and the page that its reply
  // opens.
  void request({ url: '/system/api/noToken/config/getById/10' }).reply.then(() =>
    push('/pages/practice/doQueRecord/doQueRecord'),
  );
  await settle();
  expect(screen.getAllByText(/正确率/).length).toBeGreaterThan(0);
});

it('tells of a failed look-up with the text on the screen', async () => {
  const { screen } = await openApp({ at: '/pages/my/systemSet/systemSet' });
  // `[^<]` admits no markup anywhere in the message, so a dump of the document would fail here.
  expect(() => screen.getByRole('button', { name: '没有' })).toThrow(
    /^[^<]+On the screen: [^<]*系统设置[^<]*$/,
  );
});

it('gives the service its records, and the app its sockets, until they break', async () => {
  const { settle, dropSockets } = await openApp({
    at: '/pages/my/systemSet/systemSet',
    signedIn: student,
    records: (store) => store.of(accounts).change(1, { nickName: '小林' }),
  });
  const heard: string[] = [];
  const connect = (id: string) =>
    openSocket({
      url: `ws://localhost/system/websocket/${id}`,
      onOpen: () => heard.push('open'),
      onMessage: (text) => heard.push(text),
      onError: () => heard.push('error'),
      onClose: () => heard.push('close'),
    });

  // The service gives this login no connection for that id, so an error and a close come without
  // an open. `splice(0)` also empties the list for the second socket.
  connect('qrv100002');
  await settle();
  expect(heard.splice(0)).toEqual(['error', 'close']);

  const socket = connect('qrv100001');
  await settle();
  socket.send(JSON.stringify({ sessionIds: 'chat-2', type: 1, content: '你好', createTimer: 1 }));
  await settle();
  await dropSockets();
  // The name comes from the record changed before the start, which proves that `records` took
  // effect.
  expect(heard).toEqual(['open', expect.stringContaining('"fromName":"小林"'), 'error', 'close']);
  expect(socket.send('more')).toBe(false);
});
