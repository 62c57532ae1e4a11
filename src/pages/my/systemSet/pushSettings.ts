// This phone at the push service: its id, and whether it may show notifications.
import { refreshClientid } from '@/api/clientid';
import { tell } from '@/features/account/modalCall';
import { copyText } from '@/components/actions/copyText';
import { openAppSetting } from '@/components/actions/openAppSetting';
import { isGranted, systemInfo } from '@/platform/device';
import { modal } from '@/platform/dialogs';

export async function getCid(): Promise<void> {
  const clientid = await refreshClientid().catch(() => '');
  await (clientid ? copyText(clientid, '复制推送ID成功') : tell('暂时无法获取推送ID，请稍后再试'));
}

export async function openTongZhi(): Promise<void> {
  const { platform, system } = systemInfo();
  // Android knows a permission for notifications only from version 13 on.
  if (platform === 'android' && Number.parseInt(system, 10) < 13) return openAppSetting('通知权限');
  if (isGranted('notification')) return tell('您已开启消息通知');
  const content = `您还没有开启通知权限，无法${platform === 'ios' ? '接受' : '接收'}到消息通知，请前往设置！`;
  if (await modal({ title: '通知权限开启提醒', content, confirmText: '去开启' }))
    await openAppSetting('通知权限');
}
