/*
 * Runs the service client, the uploads and the reading of the user record, with the transport and
 * the reads from storage replaced. The transport keeps each request in `received` and builds its
 * response from `answer`, so a test sets `answer` before it calls. `Request` and `Response` are
 * the web platform's own classes here, not those of request.ts.
 */
import { afterEach, beforeEach, expect, it, vi } from 'vitest';
import { addFile } from '@/platform/files';
import { useTransport } from '@/platform/http';
import { storage } from '@/platform/storage';
import { originOf } from '@/settings';
import { systemUrl } from './roots';
import { isNewId, service } from './service';
import { uploadImage, uploadToFolder } from './upload';
import { readUser } from './user';

let received: Request[];
let answer: { status?: number; body: string };

beforeEach(() => {
  received = [];
  useTransport((request) => {
    received.push(request);
    return Promise.resolve(new Response(answer.body, { status: answer.status ?? 200 }));
  });
  // The signed-in account is u7, which `owner` is compared with. `userType` is stored as text to
  // show that it is read as a number.
  const stored: Record<string, string> = {
    token: 't1',
    user: '{"userOpenid":"u7","userType":"4","level":3}',
  };
  vi.spyOn(storage, 'get').mockImplementation((key) => stored[key]);
});

afterEach(() => void vi.restoreAllMocks());

// A bare host gets https and port 21000; an address with a scheme keeps its own port and loses the
// final slash.
it.each([
  ['api.example.com', 'https://api.example.com:21000'],
  ['http://localhost:4000/', 'http://localhost:4000'],
  ['', ''],
])('reaches the host %j at %s', (host, origin) => expect(originOf(host)).toBe(origin));

it.each([
  [
    '{"code":"200","data":[1],"message":"好"}',
    200,
    { status: 200, code: 200, data: [1], msg: '好', success: true },
  ],
  ['<h1>Bad gateway</h1>', 502, { status: 502, code: 0, data: undefined, msg: '' }],
  ['{"code":200,"success":false}', 200, { code: 200, success: false }],
])('reads the reply %s', async (body, status, expected) => {
  // `reply` resolves for each of these, the 502 too. A body that is no JSON reads as code 0, and a
  // code given as text becomes a number.
  answer = { status, body };
  expect(await service(systemUrl).reply('get', '/a')).toMatchObject(expected);
});

it('sends login and account only where they are wanted', async () => {
  answer = { body: '{"code":200}' };
  await service(systemUrl).get('/a');
  await service(systemUrl, { login: false }).get('/a');
  await service(systemUrl).post('/a', {}, { owner: 'u7' });
  const sent = received.map(({ headers }) => [headers.get('Authorization'), headers.get('userAuth')]);
  expect(sent).toEqual([
    ['Bearer t1', null],
    [null, null],
    ['Bearer t1', 'u7'],
  ]);
});

it.each([
  ['{"code":400,"msg":"题目已更新"}', 200, { message: '题目已更新', code: 400, isFinal: true }],
  ['{"code":500,"data":{"rejected":true}}', 200, { message: '', data: { rejected: true }, isFinal: false }],
  ['{"code":200,"data":0}', 200, { code: 200, isFinal: true }],
  ['<h1>Sign in to this network</h1>', 200, { code: 0, isFinal: false }],
  ['{"code":404}', 503, { status: 503, isFinal: false }],
])('takes %s with status %i for a refusal', async (body, status, expected) => {
  // Only the row with code 200 gets as far as `isNewId`, which rejects its 0; that refusal is
  // final. Code 404 under status 503 is not, because a status from 500 up rules it out whatever
  // the code.
  answer = { status, body };
  await expect(service(systemUrl).post('/a', {}, { accepts: isNewId })).rejects.toMatchObject(expected);
});

it("never sends a student's work under the login of another", async () => {
  await expect(service(systemUrl).post('/a', {}, { owner: 'u8' })).rejects.toThrow('登录账号已变化');
  expect(received).toEqual([]);
});

it('keeps a new login when a late reply says that the old one has ended', async () => {
  answer = { body: '{"code":28004}' };
  const remove = vi.spyOn(storage, 'remove');
  const late = service(systemUrl).get('/a');
  // The call has read t1 before its first await. When the reply is judged, the stored token is t2,
  // so the two differ and the login is kept.
  vi.spyOn(storage, 'get').mockReturnValue('t2');
  await expect(late).rejects.toMatchObject({ needsLogin: true, isFinal: false });
  expect(remove).not.toHaveBeenCalled();
});

it('keeps the fields of the user record that it does not know', () => {
  expect(readUser()).toMatchObject({
    userOpenid: 'u7',
    userType: 4,
    nickName: '',
    enterInfo: null,
    level: 3,
  });
});

it('resolves an upload with the address, and fails with what the service says', async () => {
  const picture = addFile(new File(['x'], 'a.png'));
  answer = { body: '{"name":"https://files.example/a.png"}' };
  expect(await uploadToFolder(picture, 'appAudio')).toBe('https://files.example/a.png');

  answer = { body: '{"code":500,"msg":"图片太大"}' };
  await expect(uploadImage(picture)).rejects.toThrow('图片太大');
  // An empty `name` is a failure without a message from the service, so the upload's own text is
  // used.
  answer = { body: '{"name":""}' };
  await expect(uploadImage(picture)).rejects.toThrow('图片上传失败');
});
