/*
 * Checks that `getIosIapMode` accepts a boolean only when the HTTP status and the body's `code`
 * are both the number 200, and rejects with one message otherwise. A simulated device and a fake
 * transport replace the phone and the network.
 */
import { afterEach, expect, it } from 'vitest';
import { useTransport } from '@/platform/http';
import { resetDevice, setDevice } from '@/platform/simulated/device';
import { getIosIapMode } from './getIosIapMode';

afterEach(resetDevice);

it.each([
  [{ code: 200, data: { useAppleIap: true } }, 200, true],
  [{ code: 200, data: { useAppleIap: false } }, 200, false],
  [{ code: 200, data: { useAppleIap: 'true' } }, 200, '支付配置暂不可用'],
  [{ code: '200', data: { useAppleIap: true } }, 200, '支付配置暂不可用'],
  [{ code: 200, data: { useAppleIap: true } }, 500, '支付配置暂不可用'],
])('takes %j with status %d for %s', async (body, status, expected) => {
  setDevice({ platform: 'ios' });
  useTransport(({ url }) => {
    expect(url).toContain('versionCode=2412');
    return Promise.resolve(new Response(JSON.stringify(body), { status }));
  });
  const outcome = getIosIapMode().catch((error: unknown) => (error instanceof Error ? error.message : error));
  expect(await outcome).toBe(expected);
});

it('asks nobody on Android', async () => {
  // This transport would make the call reject, so false shows that the platform check returned
  // before any request.
  useTransport(() => Promise.reject(new Error('asked')));
  expect(await getIosIapMode()).toBe(false);
});
