import { checkPermission, isGranted, systemInfo } from '@/platform/device';
import { toast } from '@/platform/dialogs';
import { usePermissionNotice } from './usePermissionNotice';

/**
 * Checks the camera permission before a picture is chosen. Android's stores require the app to say what the permission
 * is used for, so draw a `PermissionNotice` while `showsCameraNotice` is true. An iPhone asks and explains by itself.
 * With `asks` set to false, a permission that was never requested counts as refused.
 */
export function useCameraNotice({ asks = true } = {}) {
  const { showsNotice: showsCameraNotice, showNotice } = usePermissionNotice();

  async function mayChoosePicture(): Promise<boolean> {
    if (systemInfo().platform !== 'android') return true;
    const isAllowed = asks ? (await checkPermission('camera')) === 1 : isGranted('camera');
    if (!isAllowed) {
      void toast('请先给app开启相机和存储的权限哦');
      return false;
    }
    showNotice();
    return true;
  }

  return { showsCameraNotice, mayChoosePicture };
}
