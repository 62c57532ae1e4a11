import { checkPermission, systemInfo, type PermissionGroup } from '@/platform/device';
import { modal } from '@/platform/dialogs';
import { openAppSetting } from './openAppSetting';

/**
 * Checks a device permission. If the student has refused it, a dialog explains its purpose and leads to the settings.
 * An iPhone asks by itself, at the moment of use.
 */
export async function mayUse(
  group: PermissionGroup,
  reason: { title: string; content: string; wanted: string },
): Promise<boolean> {
  if (systemInfo().platform === 'ios' || (await checkPermission(group)) === 1) return true;
  const { title, content, wanted } = reason;
  if (await modal({ title, content, confirmText: '去设置' })) await openAppSetting(wanted);
  return false;
}
