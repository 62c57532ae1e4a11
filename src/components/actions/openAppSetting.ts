import { openAppSettings } from '@/platform/device';
import { toast } from '@/platform/dialogs';

/** Opens the app's page in the system settings, where the student can grant a permission. */
export async function openAppSetting(wanted = '网络权限'): Promise<void> {
  try {
    await openAppSettings();
  } catch (error) {
    console.info('打开系统设置失败', error);
    await toast(`请手动前往「设置」开启${wanted}`, { duration: 3000 });
  }
}
