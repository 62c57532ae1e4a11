// The customer-service chat in WeChat, with a picture to scan where the chat does not open.
import { modal, toast } from '@/platform/dialogs';
import { previewImage } from '@/platform/media';
import { getServices } from '@/platform/share';
import { settings } from '@/settings';

/** Reports that the phone could not list the apps that it can hand over to. */
export async function tellNoServices(failure: unknown): Promise<void> {
  console.info('获取服务失败', failure);
  await toast('获取服务失败，不支持该操作。', { icon: 'error' });
}

const showPicture = (): void => void previewImage({ urls: [settings.customerServicePicture] });

/** For pages that offer no picture when the chat does not open. */
export const tellChatFailure = (): void => void toast('客服会话打开失败，请稍后再试');

/** Resolves when the chat, or its fallback, has opened. */
export async function openCustomerService(
  withoutChat = showPicture,
  withoutServices = tellNoServices,
): Promise<void> {
  const services = await getServices().catch(withoutServices);
  if (!services) return;
  const [weixin] = services;
  if (!weixin) {
    void modal({ content: '当前环境不支持微信操作!', showCancel: false });
    return;
  }
  const { customerServiceCorpId: corpid, customerServiceUrl: url } = settings;
  await weixin.openCustomerServiceChat({ corpid, url }).catch((error: unknown) => {
    console.info('打开客服会话失败', error);
    withoutChat();
  });
}
