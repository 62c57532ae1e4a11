// @vitest-environment node
import { describe, expect, it } from 'vitest';
import { createService, type Service } from './service';

/**
 * Parses the body as JSON whatever the HTTP status is, because the tests read the outcome from its
 * `code`. Without `sent` the request has no `body` at all, as a GET requires.
 */
const ask = async (service: Service, method: string, path: string, sent?: object, token?: string) => {
  const response = await service.request(path, {
    method,
    headers: token ? { Authorization: `Bearer ${token}` } : {},
    ...(sent && { body: JSON.stringify(sent) }),
  });
  return (await response.json()) as { code: number; data: unknown; msg: string };
};

describe('signing in', () => {
  it.each([
    ['by phone', { phonenumber: '13800000001', password: 'quorvi-demo' }, 200],
    ['by account id', { userOpenid: 'qrv100001', password: 'quorvi-demo' }, 200],
    ['with a wrong password', { phonenumber: '13800000001', password: 'quorvi' }, 401],
    ['to an unknown account', { phonenumber: '13900000000', password: 'quorvi-demo' }, 401],
    ['while another device holds the account', { phonenumber: '13800000004', password: 'quorvi-demo' }, 888],
  ])('%s is answered %#', async (_, sent, code) => {
    // A new service for each row, so that no row depends on what an earlier sign-in has left
    // behind.
    expect(await ask(createService(), 'POST', '/system/user/login', sent)).toMatchObject({ code });
  });

  it('by SMS code takes the code once', async () => {
    const service = createService({ smsCode: '246810' });
    // The code is fixed, but it is valid only between its sending and its first use: the first try
    // finds nothing sent, and the last finds the entry deleted. `enter` sends no `sessionId`, so
    // the last try does not pass as a retry of the successful one.
    const enter = () => ask(service, 'POST', '/system/user/code/verLogCode/13800000001/246810', {});
    expect(await enter()).toMatchObject({ code: 401 });
    expect(await ask(service, 'GET', '/system/user/code/sendCode/1/13800000001')).toMatchObject({
      data: 'OK',
    });
    expect(await enter()).toMatchObject({ code: 200, data: { user: { nickName: '林知夏' } } });
    expect(await enter()).toMatchObject({ code: 401 });
  });
});
