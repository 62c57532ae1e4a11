import { systemInfo } from '@/platform/device';
import * as http from '@/platform/http';
import { appInfo } from '@/platform/runtime';
import { record } from './read';
import { systemUrl } from './roots';

/**
 * Whether the app must sell through Apple's in-app purchase. The answer is never cached, because a checkout that
 * guesses would charge the wrong price. Rejects when the answer is uncertain; callers then keep their prices.
 */
export async function getIosIapMode(): Promise<boolean> {
  if (systemInfo().platform !== 'ios') return false;
  const versionCode = appInfo().versionCode.trim();
  if (!versionCode) throw new Error('未获取到 App 构建号');

  const { statusCode, data } = await http.request({
    url: `${systemUrl}/api/noToken/appVersion/paymentConfig`,
    data: { versionCode },
    header: { loginType: 'app' },
    timeout: 8000,
  }).reply;
  const { code, data: config } = record(data);
  const { useAppleIap } = record(config);
  if (statusCode !== 200 || code !== 200 || typeof useAppleIap !== 'boolean') {
    throw new Error('支付配置暂不可用');
  }
  return useAppleIap;
}
