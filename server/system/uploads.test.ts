/*
 * Checks uploads from the form to the served file, against a new service for each test. The
 * helpers build a file whose claimed name and type are misleading, send it for an account and read
 * the address from the reply. The tests then fetch that address without signing in, whole or in
 * part. Others cover size limits, stalled streams, the quota, and how long other requests wait
 * meanwhile.
 */
import { beforeEach, expect, it } from 'vitest';
import { record, text } from '@/api/read';
import { askingAs, longestWait } from '../asking';
import { createService, type Service } from '../service';

const student = '13800000001';
const classmate = '13800000005';

let service: Service;

// Vitest runs the returned function after each test, so every service is closed before the next
// one is created.
beforeEach(() => {
  service = createService();
  return () => service.close();
});

/**
 * The name has a path and the ending of a web page, and the type claims a picture, so a test
 * passes only if the service ignores both. Latin-1 turns each character of the start into one
 * byte; UTF-8 would make two of \x89 and spoil the signature. The zero bytes that follow only add
 * size.
 */
function formWith(start: string, size = 100): FormData {
  const form = new FormData();
  const content = Buffer.concat([Buffer.from(start, 'latin1'), Buffer.alloc(size)]);
  form.append('file', new File([content], '../../x.html', { type: 'image/png' }));
  return form;
}

const send = (phone: string, call: string, form: FormData) =>
  askingAs(service, phone)(`POST /system/api/${call}`, form);

const addressOf = async (call: string, form: FormData) => text(record(await send(student, call, form)).name);

const png = '\x89PNG\r\n';

// The start counts towards the size: 10 MB of zeros plus the 6 bytes of the PNG start are just
// over the limit for a file.
it.each([
  ['a page that calls itself a picture', 'uploadImg', '<html><script>', 100, 415],
  ['a vector picture, which may hold scripts', 'uploadImg', '<svg xmlns=', 100, 415],
  ['a recording as a picture', 'uploadImg', 'ID3', 100, 415],
  ['a picture as a recording', 'uploadFileToDic', png, 100, 415],
  ['more than 10 MB', 'uploadImg', png, 10 * 1024 * 1024, 413],
  ['more than any call may send', 'uploadImg', png, 13 * 1024 * 1024, 413],
])('refuses %s', async (_, call, start, size, code) => {
  expect(await send(student, call, formWith(start, size))).toMatchObject({ code });
});

it('serves a file under a name of the service’s own, as what it is', async () => {
  const address = await addressOf('uploadImg', formWith(png));
  // The 1 is the id of the first upload record in a new service, and 24 hexadecimal digits are 12
  // random bytes.
  expect(address).toMatch(/^\/system\/files\/1\/[0-9a-f]{24}\.png$/);
  const served = await service.request(address);
  expect(served.headers.get('Content-Type')).toBe('image/png');
  // The 6 bytes of the PNG start and 100 zeros.
  expect((await served.arrayBuffer()).byteLength).toBe(106);
  // The id exists, but the name does not belong to it. Knowing an id is not enough to get the
  // file.
  expect((await service.request('/system/files/1/other.png')).status).toBe(404);
});

// The file has 10 bytes, so the last position is 9. An end beyond it is cut to 9, "-2" means the
// last two bytes, and a start at 10 cannot be satisfied. A request for two ranges gets the whole
// file with status 200.
it.each([
  ['bytes=0-1', 206, 'bytes 0-1/10', 'ID'],
  ['bytes=7-', 206, 'bytes 7-9/10', 'efg'],
  ['bytes=8-99', 206, 'bytes 8-9/10', 'fg'],
  ['bytes=-2', 206, 'bytes 8-9/10', 'fg'],
  ['bytes=10-', 416, 'bytes */10', ''],
  ['bytes=0-1,4-5', 200, null, 'ID3abcdefg'],
])('serves the part that a request asks for: %s', async (Range, status, range, content) => {
  const address = await addressOf('uploadFileToDic', formWith('ID3abcdefg', 0));
  const served = await service.request(address, { headers: { Range } });
  const got = [served.status, served.headers.get('Content-Range'), await served.text()];
  expect(got).toEqual([status, range, content]);
});

it('keeps nobody waiting, however often a large picture is named or read in part', async () => {
  const address = await addressOf('uploadImg', formWith(png, 5 * 1024 ** 2));
  // Reading the content for each of the 500 mentions would mean about 2.5 GB, so the check has to
  // do with the upload's record.
  const essay = { apprType: '199北京', apprContext: `<img src="${address}">`.repeat(500) };
  const handIn = askingAs(service, student)('POST /exam/api/essay/correctLimit/addJobReduceNum', essay);
  expect(await longestWait(service, handIn)).toBeLessThan(1000);
  // The pictures are accepted. The form lacks other fields.
  expect(await handIn).toMatchObject({ msg: '请将信息填写完整！' });

  // Positions 1 to 3 follow the byte \x89 and hold "PNG". The set below shrinks to one element
  // only if all 200 answers agree.
  const parts = Promise.all(
    Array.from({ length: 200 }, async () =>
      (await service.request(address, { headers: { Range: 'bytes=1-3' } })).text(),
    ),
  );
  expect(await longestWait(service, parts)).toBeLessThan(1000);
  expect(new Set(await parts)).toEqual(new Set(['PNG']));
});

it('gives up the uploads that have stalled, and not the new ones, when an account has too much under way', async () => {
  const { token } = service.signIn(student);
  const lines: ReadableStreamDefaultController[] = [];
  // Sends 10 MB and leaves the body open, so the request cannot finish until its controller closes
  // it. The stream calls start at once, so the controllers are collected in the order of the
  // calls.
  const stall = async () => {
    const body = new ReadableStream({
      start(line) {
        line.enqueue(new Uint8Array(10 * 1024 ** 2));
        lines.push(line);
      },
    });
    const headers = { Authorization: `Bearer ${token}` };
    const request = { method: 'POST', headers, body, duplex: 'half' };
    return service.request('/system/api/uploadImg', request);
  };
  // One that is refused for its size, but whose rest never comes, is given up as well.
  void stall();
  // With these 3 MB the first upload reaches 13 MB, the size that is refused above for any call.
  lines[0]?.enqueue(new Uint8Array(3 * 1024 ** 2));
  // Lets the service deal with the oversized upload before the ten others begin.
  await new Promise(setImmediate);
  const stalled = Array.from({ length: 10 }, stall);
  const first = await stalled[0];
  expect(await first?.json()).toMatchObject({ msg: '上传中断，请重试' });
  expect(await send(student, 'uploadImg', formWith(png))).toMatchObject({ code: 200 });
  // The first two controllers belong to the oversized upload and to stalled[0], which have been
  // given up. Closing the other nine lets their requests finish.
  for (const line of lines.slice(2)) line.close();
  expect(new Set((await Promise.all(stalled.slice(1))).map(({ status }) => status))).toEqual(new Set([200]));
});

it('breaks off the download of a file that has become shorter meanwhile', async () => {
  const address = await addressOf('uploadImg', formWith(png, 1024 ** 2));
  // The response is obtained while the file is still large, and its body is read only after the
  // file has shrunk to 6 bytes. The download must then fail instead of passing for a complete one.
  const served = await service.request(address);
  service.store.files.write(
    { userOpenid: 'qrv100001', name: address.split('/').at(-1) ?? '' },
    Buffer.from(png),
  );
  await expect(served.arrayBuffer()).rejects.toThrow('shorter');
});

it('refuses in words what exceeds the quota of an account, and takes the files of others', async () => {
  const upload = (phone: string) => send(phone, 'uploadImg', formWith(png));
  await upload(student);
  // A record without a file is enough, since the quota adds up the sizes in the records. It leaves
  // 10 bytes of the 2 GB, and the first upload has already used more than that.
  const held = { userOpenid: 'qrv100001', size: 2 * 1024 ** 3 - 10 };
  service.store.all().get('upload')?.add(held);
  expect(await upload(student)).toMatchObject({ code: 413, msg: expect.stringContaining('上限') as string });
  expect(await upload(classmate)).toMatchObject({ code: 200 });
});
