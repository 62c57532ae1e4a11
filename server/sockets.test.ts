/*
 * Checks who may open a socket, what its messages cause, and when the service closes it. Only the
 * test of the upgrade uses a real HTTP server and real clients. The others join fake peers to the
 * service with `connected`, send frames with `say`, and read from the mocks what was sent and
 * whether the line was closed. A fake peer does not react to `close`, so its line ends only when a
 * test calls `end`.
 */
import { once } from 'node:events';
import { createServer } from 'node:http';
import { expect, it, onTestFinished, vi } from 'vitest';
import { WebSocket } from 'ws';
import { number, record } from '@/api/read';
import { asking } from './asking';
import { mostStored } from './limits';
import { createService } from './service';
import { chatMessages } from './system/chat';
import { upgradeTo } from './upgrade';

const address = '/system/websocket/qrv100001';

/**
 * Each call signs in anew, so two calls with the same service stand for two phones of one account.
 * If the service refuses the connection, `line` is undefined and `say` silently does nothing.
 */
function connected(service = createService(), phone = '13800000001', to = address) {
  const { token } = service.signIn(phone);
  const peer = { send: vi.fn<(text: string) => void>(), close: vi.fn<() => void>() };
  const line = service.connect(to, token, peer);
  return { service, token, peer, end: line?.end, say: (frame: object) => line?.hear(JSON.stringify(frame)) };
}

it('refuses before the upgrade: without a login, for another account, and from a foreign origin', async () => {
  const service = createService();
  // With port 0 the system picks a free port, which is known only after "listening".
  const server = createServer().on('upgrade', upgradeTo(service)).listen(0);
  onTestFinished(() => void server.close());
  await once(server, 'listening');
  const host = `localhost:${number(record(server.address()).port)}`;
  const login = `quorvi=${service.signIn('13800000001').token}`;

  // A refused upgrade makes the socket emit "error", on which `once` rejects, and the result is
  // false. On "open" it resolves to an array, which `Boolean` turns into true even when it is
  // empty.
  async function opens(path: string, cookie: string, origin = `http://${host}`) {
    const socket = new WebSocket(`ws://${host}${path}`, { origin, headers: { cookie } });
    const isOpen = await once(socket, 'open').then(Boolean, () => false);
    socket.terminate();
    return isOpen;
  }

  // The control: this address, cookie and origin are admitted together, and each refusal below
  // changes just one of them.
  expect(await opens(address, login)).toBe(true);
  expect(await opens('//', login)).toBe(false);
  expect(await opens(address, '')).toBe(false);
  expect(await opens('/system/websocket/qrv100002', login)).toBe(false);
  // Another port is another origin, although both ports share their cookies. Browsers send the
  // text "null" as the origin of, for example, a sandboxed frame.
  expect(await opens(address, login, 'http://localhost:1')).toBe(false);
  expect(await opens(address, login, 'null')).toBe(false);
});

it('renews a missing or different cookie with every signed response', async () => {
  const { service, token } = connected();
  // The Authorization header signs all three requests, so the cookie alone decides whether a new
  // one is set.
  const renewal = async (Cookie: string) => {
    const headers = { Authorization: `Bearer ${token}`, Cookie };
    const response = await service.request('/system/api/system/msgCenter/getUnReadChatNum', { headers });
    return response.headers.get('Set-Cookie');
  };
  expect(await renewal('')).toContain(token);
  expect(await renewal('quorvi=of-another-service')).toContain(token);
  expect(await renewal(`quorvi=${token}`)).toBeNull();
});

it('closes the lines of a phone that signs out, and only those', async () => {
  const { service, token, peer } = connected();
  const otherPhone = connected(service);
  const teacher = connected(service, '13800000002', '/system/websocket/qrv100002');
  await asking(service, token)('GET /system/user/logout/1');
  // Sent after the sign-out, this message shows which lines still listen: the account's other
  // phone hears it once, and the one that signed out hears nothing.
  teacher.say({ sessionIds: 'chat-2', toOpenid: 'qrv100001', type: 1, content: '在吗', createTimer: 1 });
  expect(peer.close).toHaveBeenCalledOnce();
  expect(peer.send).not.toHaveBeenCalled();
  expect(otherPhone.peer.send).toHaveBeenCalledOnce();
  expect(otherPhone.peer.close).not.toHaveBeenCalled();
  expect(teacher.peer.close).not.toHaveBeenCalled();
});

it('tells of a message only when it is stored for good', () => {
  const { service, say } = connected();
  const teacher = connected(service, '13800000002', '/system/websocket/qrv100002');
  // What the store holds at the moment when the teacher is told. An undefined entry would mean
  // that the message was announced before it was stored.
  const heard: unknown[] = [];
  // No transaction can begin before the last one has been committed.
  teacher.peer.send.mockImplementation(() =>
    service.store.transaction(() =>
      heard.push(service.store.of(chatMessages).find({ createTimer: 1 })?.content),
    ),
  );
  say({ sessionIds: 'chat-2', toOpenid: 'qrv100002', type: 1, content: '在吗', createTimer: 1 });
  expect(heard).toEqual(['在吗']);
});

it('tells nobody of a message that the service refuses because its sender has stored too much', () => {
  const { service, peer, say } = connected();
  const teacher = connected(service, '13800000002', '/system/websocket/qrv100002');
  const message = { sessionIds: 'chat-2', toOpenid: 'qrv100002', type: 1, content: '在吗', createTimer: 1 };
  let size = mostStored;
  // The size starts at the limit and grows with each call, so the account appears to pass the
  // limit without the test having to fill the store.
  vi.spyOn(service.store, 'sizeOf').mockImplementation(() => size++);
  say(message);
  expect(peer.close).toHaveBeenCalledOnce();
  expect([...peer.send.mock.calls, ...teacher.peer.send.mock.calls]).toEqual([]);
});

it('closes a line at the sign-out also when an earlier one of the account has ended late', async () => {
  const { service, say, end } = connected();
  // This refused frame closes the first line, but its `end` comes only after the next line has
  // joined, as on a slow network. The late end must not remove the newer line, or the sign-out
  // would not find it.
  say({});
  const next = connected(service);
  end?.();
  await asking(service, next.token)('GET /system/user/logout/1');
  expect(next.peer.close).toHaveBeenCalledOnce();
});

it('passes on a typed "chatHeartBeat" as a message, and closes the line after a refused frame', () => {
  const { service, peer, say } = connected();
  const teacher = connected(service, '13800000002', '/system/websocket/qrv100002');
  // The `createTimer` marks this as typed text, so it reaches the chat handler and is not answered
  // as a heartbeat.
  say({ sessionIds: 'chat-2', toOpenid: 'qrv100002', type: 1, content: 'chatHeartBeat', createTimer: 1 });
  expect(teacher.peer.send).toHaveBeenCalledWith(expect.stringContaining('"content":"chatHeartBeat"'));
  expect(peer.close).not.toHaveBeenCalled();
  say({});
  expect(peer.close).toHaveBeenCalledOnce();
});

it('closes the line of an account that floods it, also on its next sockets, and its oldest one of too many', () => {
  const flooded = connected();
  // The first 100 heartbeats are answered, and the 101st closes the line. The count belongs to the
  // account, so a new socket does not reset it and is closed at its first frame.
  for (let sent = 0; sent < 101; sent += 1) flooded.say({ content: 'chatHeartBeat' });
  expect(flooded.peer.send).toHaveBeenCalledTimes(100);
  expect(flooded.peer.close).toHaveBeenCalledOnce();
  const next = connected(flooded.service);
  next.say({ content: 'chatHeartBeat' });
  expect(next.peer.close).toHaveBeenCalledOnce();

  // The 31st line pushes out the first but not the second, so 30 stay open.
  const [oldest, second] = Array.from({ length: 31 }, () => connected(flooded.service));
  expect(oldest?.peer.close).toHaveBeenCalledOnce();
  expect(second?.peer.close).not.toHaveBeenCalled();
});
