import { afterEach, beforeEach, expect, it, vi } from 'vitest';
import { addFile } from '@/platform/files';
import { useTransport } from '@/platform/http';
import { storage } from '@/platform/storage';
import { originOf } from '@/settings';
import { systemUrl } from './roots';
import { service, userHeader } from './service';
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
  const stored: Record<string, string> = {
    token: 't1',
    user: '{"userOpenid":"u7","userType":"4","level":3}',
  };
  vi.spyOn(storage, 'get').mockImplementation((key) => stored[key]);
});

afterEach(() => void vi.restoreAllMocks());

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
  answer = { status, body };
  expect(await service(systemUrl).get('/a')).toMatchObject(expected);
});

it('sends login and account only where they are wanted', async () => {
  answer = { body: '{}' };
  await service(systemUrl).get('/a');
  await service(systemUrl, { login: false }).get('/a');
  await service(systemUrl).post('/a', {}, { header: userHeader() });
  const sent = received.map(({ headers }) => [headers.get('Authorization'), headers.get('userAuth')]);
  expect(sent).toEqual([
    ['Bearer t1', null],
    [null, null],
    ['Bearer t1', 'u7'],
  ]);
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
  answer = { body: '{"name":""}' };
  await expect(uploadImage(picture)).rejects.toThrow('图片上传失败');
});
