import { checkPermission, isGranted, systemInfo } from '@/platform/device';
import { toast } from '@/platform/dialogs';
import { onScopeDispose, ref } from 'vue';

/**
 * Checks the camera permission before a picture is chosen. Android's stores require the app to say what the permission
 * is used for, so draw a `PermissionNotice` while `showsCameraNotice` is true. An iPhone asks and explains by itself.
 * With `asks` set to false, a permission that was never requested counts as refused.
 */
export function useCameraNotice({ asks = true } = {}) {
  const showsCameraNotice = ref(false);
  let timer: ReturnType<typeof setTimeout> | undefined;
  onScopeDispose(() => clearTimeout(timer));

  async function mayChoosePicture(): Promise<boolean> {
    if (systemInfo().platform !== 'android') return true;
    const isAllowed = asks ? (await checkPermission('camera')) === 1 : isGranted('camera');
    if (!isAllowed) {
      void toast('请先给app开启相机和存储的权限哦');
      return false;
    }
    showsCameraNotice.value = true;
    clearTimeout(timer);
    timer = setTimeout(() => (showsCameraNotice.value = false), 3000);
    return true;
  }

  return { showsCameraNotice, mayChoosePicture };
}
