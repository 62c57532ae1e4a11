// Requests that once stopped the service for everybody. While each is being answered, somebody else's ordinary request
// must still get its response.
import jpeg from 'jpeg-js';
import { beforeEach, expect, it } from 'vitest';
import { sheetQuestions, sheetSizes } from '@/platform/capture/sampleSheets';
import { asking } from './asking';
import { createService, type Service } from './service';
import { questionsIn } from './system/questionReader';

let service: Service;
beforeEach(() => {
  service = createService();
  return () => service.close();
});

const tokenOf = (phone: string) => ({ Authorization: `Bearer ${service.signIn(phone).token}` });
const student = '13800000005';

/** Sends a request and, at the same time, an ordinary one, which must not wait for it. */
async function attack(path: string, request: RequestInit) {
  const start = performance.now();
  const attacked = service.request(path, { method: 'POST', ...request });
  const { code } = await asking(service)('GET /system/api/noToken/appIndexPop/getAppPop');
  expect(code).toBe(200);
  expect(performance.now() - start).toBeLessThan(5000);
  return (await (await attacked).json()) as { code: number };
}

const fields = 'a&'.repeat(4_000_000);
const part = '--x\r\nContent-Disposition: form-data; name="a"\r\n\r\n\r\n';

it.each([
  ['a guest', '/system/user/login', 'application/x-www-form-urlencoded', fields, 413],
  ['a guest who may send a file', '/outside/asrapi', 'application/x-www-form-urlencoded', fields, 400],
  ['a student', '/system/api/uploadImg', 'multipart/form-data; boundary=x', part.repeat(200_000), 400],
])('refuses the countless fields of %s', async (_, path, type, body, code) => {
  const headers = { 'Content-Type': type, ...(path.endsWith('uploadImg') && tokenOf(student)) };
  expect(await attack(path, { headers, body })).toMatchObject({ code });
});

/** A photo of one colour. */
function photo([red, green, blue]: readonly number[], width: number, height: number) {
  const pixel = Uint8Array.from([red ?? 0, green ?? 0, blue ?? 0, 255]);
  const data = new Uint8Array(4 * width * height).map((_, at) => pixel[at % 4] ?? 0);
  return jpeg.encode({ width, height, data }, 90).data;
}

/** The segment of a JPEG file that tells its size. */
function frame(width: number, height: number) {
  const segment = Buffer.from('ffc00011080000000003011100021100031100', 'hex');
  segment.writeUInt16BE(height, 5);
  segment.writeUInt16BE(width, 7);
  return segment;
}

it('reads a photo by its own size, whatever a header says, and refuses one without any', async () => {
  const [question] = sheetQuestions;
  expect(await questionsIn(photo(question?.ground ?? [], 80, 40))).toEqual([question]);

  const { width, height } = sheetSizes.questions;
  const flat = photo([0, 0, 0], 8, 8);
  const size = flat.indexOf('ffc0', 0, 'hex') + 7;
  flat.writeUInt16BE(0, size);
  const lying = Buffer.concat([flat.subarray(0, 2), frame(width, height), flat.subarray(2)]);
  const send = (path: string) => {
    const body = new FormData();
    body.set('file', new File([lying], 'a.jpg'));
    return attack(path, { headers: tokenOf(student), body });
  };
  expect(await send('/exam/api/exam/paper/recognizeEduPaperCutUploadImg')).toMatchObject({ code: 200 });
  expect(await send('/system/api/chatGpt/recPictureQueByGpt')).toMatchObject({ code: 415 });
});
