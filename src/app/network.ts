// Checks the network when the app comes back to the front, and shows a dialog if the service cannot be reached.
import { systemUrl } from '@/api/roots';
import { service } from '@/api/service';
import { openAppSetting } from '@/components/actions/openAppSetting';
import { systemInfo } from '@/platform/device';
import { modal } from '@/platform/dialogs';
import { pause } from '@/utils/pause';

const system = service(systemUrl, { login: false });

/** Any response counts as success. Rejects with the last failure once every attempt has failed. */
async function pingWithRetry(tries = 2, pauseMs = 800): Promise<true> {
  for (let attempt = 1; ; attempt += 1) {
    try {
      await system.reply('get', '/api/noToken/config/getById/13', {}, { timeout: 15_000 });
      return true;
    } catch (error) {
      console.info(`热启动网络探针第 ${attempt} 次失败`);
      if (attempt >= tries) throw error;
    }
    await pause(pauseMs);
  }
}

let netChecking = false;
let told = false;

export async function checkNetworkOnResume(): Promise<void> {
  if (netChecking) return;
  netChecking = true;
  try {
    await pingWithRetry();
    return;
  } catch {
    console.info('热启动网络校验失败');
  } finally {
    netChecking = false;
  }
  // A later return to the app checks again, but must not open a second dialog over the first.
  if (!told) await tellNoNetwork();
}

async function tellNoNetwork(): Promise<void> {
  const ios = systemInfo().platform === 'ios';
  told = true;
  const again = await modal({
    title: '网络连接异常',
    content: ios ? '请检查网络，或前往「设置」>「Quorvi」开启「无线数据」后重试' : '请检查网络连接后重试',
    confirmText: '重新检测',
    cancelText: ios ? '去设置' : '知道了',
    outlivesPage: true,
  });
  told = false;
  if (again) await checkNetworkOnResume();
  else if (ios) await openAppSetting();
}
