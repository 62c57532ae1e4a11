// Requests that once stopped the service for everybody. While each is being answered, somebody else's ordinary request
// must still get its response.
import { beforeEach, expect, it } from 'vitest';
import { asking } from './asking';
import { createService, type Service } from './service';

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
