/*
 * Checks how a signed address is built, how the service answers an essay itself or relays it to a
 * model, and which essay record requests it refuses. Most cases go through `ask`, which signs an
 * address, connects to the service without a network and sends a frame at once, collecting
 * whatever comes back in `heard`. The relay cases call `model` first. It starts a WebSocket server
 * on this machine and points the environment at it, and from then on the service relays instead of
 * demonstrating. Refusals can be read straight away, but relayed replies cross a real socket and
 * have to be polled for.
 */
import { createHmac } from 'node:crypto';
import { once } from 'node:events';
import { beforeEach, describe, expect, it, onTestFinished, vi } from 'vitest';
import { WebSocketServer, type WebSocket } from 'ws';
import { record, text } from '@/api/read';
import { getWebSocketUrl, readReply, requestFrame } from '@/features/essays/gradingProtocol';
import { settings } from '@/settings';
import { askingAs } from '../asking';
import { createService, type Service } from '../service';

const [student, teacher, administrator] = ['13800000001', '13800000002', '13800000003'];
/**
 * This is 00:05 GMT, the time in the signed text below. Because the service's clock stands still
 * here, a test can compute the relay's signed address again and compare it in full.
 */
const now = new Date('2026-03-09T08:05+08:00');
const local = settings.gradingAccount;

let service: Service;
beforeEach(() => {
  service = createService({ now: () => now });
  return () => service.close();
});

function ask({
  phone = '',
  account = local,
  date = now,
  frame = requestFrame('local', 'u', '一二三\n\n四五') as object,
}) {
  // Only the path and query are handed to the service. The query carries the host, date and
  // authorization, which is all that the signature check needs.
  const { pathname, search } = new URL(getWebSocketUrl('http://localhost/outside', account, date));
  const heard = { frames: new Array<string>(), isClosed: false };
  // An empty `phone` is passed on as an empty token, so the connection has no signed-in caller.
  const line = service.connect(pathname + search, phone && service.signIn(phone).token, {
    send: (sent) => heard.frames.push(sent),
    close: () => (heard.isClosed = true),
  });
  const send = () => line?.hear(JSON.stringify(frame));
  send();
  // Ending the line also makes a relay close its upstream socket, which could otherwise outlive
  // the test.
  onTestFinished(() => line?.end());
  return { heard, send, end: () => line?.end(), replies: () => heard.frames.map(readReply) };
}

it('signs the host, the date and the request line', () => {
  // The three signed lines stand in the order that `headers` names them, with no line break after
  // the last.
  const signature = createHmac('sha256', 'S')
    .update('host: model.example\ndate: Mon, 09 Mar 2026 00:05:00 GMT\nGET /v3.1/chat HTTP/1.1')
    .digest('base64');
  const authorization = btoa(
    `api_key="K", algorithm="hmac-sha256", headers="host date request-line", signature="${signature}"`,
  );
  expect(getWebSocketUrl('https://model.example', { appId: 'A', key: 'K', secret: 'S' }, now)).toBe(
    `wss://model.example/v3.1/chat?authorization=${authorization}&date=Mon,%2009%20Mar%202026%2000:05:00%20GMT&host=model.example`,
  );
});

describe('the stand-in', () => {
  it('describes the paragraphs in about three seconds, once for each connection', () => {
    // The clock has to be faked before `ask`, because the answer starts streaming as soon as the
    // frame is heard.
    vi.useFakeTimers();
    onTestFinished(() => void vi.useRealTimers());
    const { replies, send } = ask({});
    // A second frame on the same connection must be ignored. If it were answered too, the statuses
    // below would contain a second 0.
    send();
    vi.advanceTimersByTime(3300);
    expect(
      replies()
        .map((reply) => reply?.status)
        .join(''),
    ).toMatch(/^01+2$/);
    expect(
      replies()
        .map((reply) => reply?.piece)
        .join(''),
    ).toMatch(/^这是本地演示.*\n\n.*“一二三”.*3字。\n第2段.*\n\n全文共\$5\$字。$/);
  });

  // Each request has one fault and passes the checks that come before it. The date, for example,
  // is signed correctly but lies two days and five minutes before `now`, where less than one day
  // is allowed.
  it.each([
    ['authorization', { account: { ...local, secret: 'other' } }],
    ['date', { date: new Date('2026-03-07') }],
    ['app_id', { frame: requestFrame('other', 'u', '文章') }],
    ['frame', { frame: { ...requestFrame('local', 'u', '文章'), parameter: {} } }],
  ])('answers a wrong %s with an error frame', (part, request) => {
    expect(ask(request).heard.frames.map((frame): unknown => JSON.parse(frame))).toEqual([
      { header: { code: 400, message: `${part}有误`, status: 2 } },
    ]);
  });
});

describe('the relay', () => {
  // All three values contain "real", so one pattern can later find any of them in a frame or a
  // log.
  const real = { appId: 'realApp', key: 'realKey', secret: 'realSecret' };
  const piece = (content: string, status: number) =>
    JSON.stringify({ header: { code: 0, status }, payload: { choices: { text: [{ content }] } } });

  /** Starts a stub of the model on this machine. */
  async function model(answer: (socket: WebSocket) => void) {
    // Port 0 lets the system choose a free port, which is known only once the server is listening.
    const server = new WebSocketServer({ port: 0, host: '127.0.0.1' });
    await once(server, 'listening');
    const origin = `http://127.0.0.1:${text(record(server.address()).port)}`;
    const requests: { url: string; frame: unknown }[] = [];
    server.on('connection', (socket, { url = '' }) =>
      socket.on('message', (frame: Buffer) => {
        // The request is recorded before it is answered, so a test that has seen the reply can
        // rely on finding it here.
        requests.push({ url, frame: JSON.parse(frame.toString()) });
        answer(socket);
      }),
    );
    // The service reads these variables for each request, so they take effect although it was
    // created earlier.
    vi.stubEnv('GRADING_ORIGIN', origin);
    vi.stubEnv('GRADING_APP_ID', real.appId);
    vi.stubEnv('GRADING_KEY', real.key);
    vi.stubEnv('GRADING_SECRET', real.secret);
    onTestFinished(() => {
      vi.unstubAllEnvs();
      server.close();
    });
    return { server, origin, requests };
  }

  it('asks under its own account, passes the pieces back, and hangs up with the app', async () => {
    const { server, origin, requests } = await model((socket) => socket.send(piece('好', 0)));
    // The app id and user in this frame must not reach the model. The relay builds a new frame
    // from its own app id and the openid of the signed-in account.
    const { replies, end } = ask({ phone: teacher, frame: requestFrame('local', 'somebody', '文章') });
    await expect.poll(replies).toEqual([{ code: 0, status: 0, piece: '好' }]);
    const { pathname, search } = new URL(getWebSocketUrl(origin, real, now));
    expect(requests).toEqual([
      { url: pathname + search, frame: requestFrame('realApp', 'qrv100002', '文章') },
    ]);
    end();
    await expect.poll(() => server.clients.size).toBe(0);
  });

  // The codes list every frame the app receives. An early close or a refused connection gives one
  // 502, while a close after status 2 is a normal end and adds no error.
  it.each([
    ['an error frame', (socket: WebSocket) => socket.send('{"header":{"code":7,"message":"realKey"}}'), [7]],
    ['an early close', (socket: WebSocket) => socket.close(), [502]],
    [
      'a close after the final frame',
      (socket: WebSocket) => socket.send(piece('完', 2), () => socket.close()),
      [0],
    ],
    ['a refused connection', undefined, [502]],
  ])('ends after %s, and reveals no key', async (_, answer, codes) => {
    const logged = vi.spyOn(console, 'info').mockImplementation(() => {});
    const { server } = await model((socket) => answer?.(socket));
    // The address stays in the environment, but nothing listens there any more, so the connection
    // is refused.
    if (!answer) server.close();
    const { heard, replies } = ask({ phone: teacher });
    // Waiting for the close ensures that a surplus error frame would be counted too.
    await expect.poll(() => heard.isClosed).toBe(true);
    expect(replies().map((reply) => reply?.code)).toEqual(codes);
    expect(JSON.stringify([heard.frames, logged.mock.calls])).not.toMatch(/real|authorization/);
  });

  it.each([
    ['', 28004],
    [student, 403],
  ])('refuses the account "%s"', async (phone, code) => {
    // Without an origin in the environment the demonstration would answer anybody. Login and
    // permission are checked only before relaying.
    await model(() => {});
    expect(ask({ phone }).replies()).toMatchObject([{ code }]);
  });
});

it.each([
  [student, 'POST add', { apprContext: '文章' }, 403],
  [student, 'GET pageByOpenid/1/20', {}, 403],
  [administrator, 'GET getById/1', {}, 403],
  [administrator, 'GET pageByOpenid/1/20', { userOpenid: 'qrv100002' }, 403],
  [administrator, 'POST add', { userOpenid: 'qrv100002', apprContext: '文章' }, 403],
  [teacher, 'POST add', { apprContext: ' ' }, 400],
])('refuses %s the record request %s %j', async (phone, request, sent, code) => {
  // Only the first space is replaced, so "POST add" becomes "POST /exam/api/essay/gpt/add".
  const reply = await askingAs(service, phone)(request.replace(' ', ' /exam/api/essay/gpt/'), sent);
  expect(reply.code).toBe(code);
});
