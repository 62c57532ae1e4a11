// Opens WeChat's mini programs and its customer-service chat.
import { PlatformFailure } from './failure';
import { device, recordCall } from './simulated/device';
import { goOutside } from './simulated/outside';

interface MiniProgram {
  /** The account id of the mini program, "gh_…". */
  id: string;
  /** 0 stands for the released version. */
  type: 0;
  path: string;
}

interface CustomerServiceChat {
  corpid: string;
  url: string;
}

/** Both functions resolve when the other app has opened, and reject when that fails. */
interface ShareService {
  id: 'weixin';
  launchMiniProgram: (program: MiniProgram) => Promise<void>;
  openCustomerServiceChat: (chat: CustomerServiceChat) => Promise<void>;
}

async function openWeChat(call: string, title: string, target: string): Promise<void> {
  recordCall(call, target);
  if (device().wechat === 'refusing') return Promise.reject(new PlatformFailure(`${call}:fail`));
  void goOutside({ owner: '微信', title, details: [target], leaveText: '返回 Quorvi考研' });
  return Promise.resolve();
}

const weixin: ShareService = {
  id: 'weixin',
  launchMiniProgram: ({ id, path }) => openWeChat('launchMiniProgram', '小程序', `${id} ${path}`),
  openCustomerServiceChat: ({ url }) => openWeChat('openCustomerServiceChat', '客服会话', url),
};

/** Resolves with the phone's share services. The list is empty if WeChat is not installed. */
export async function getServices(): Promise<ShareService[]> {
  const { wechat } = device();
  if (wechat === 'failing') return Promise.reject(new PlatformFailure('getServices:fail'));
  return Promise.resolve(wechat === 'absent' ? [] : [weixin]);
}
