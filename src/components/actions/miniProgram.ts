// The hand-off to a WeChat mini program, with a picture to scan where WeChat does not open.
import { modal } from '@/platform/dialogs';
import { previewImage } from '@/platform/media';
import { getServices } from '@/platform/share';
import { settings } from '@/settings';

const showPicture = (): void => void previewImage({ urls: [settings.miniProgramPicture] });

/**
 * Asks for confirmation and opens the mini program, or its picture as a fallback. Resolves with whether the student
 * agreed. `withoutServices` runs if the phone cannot list its share services; by default the picture is shown then too.
 */
export async function openMiniProgram(
  program: { id: string; path: string },
  withoutServices: (failure: unknown) => void | Promise<void> = showPicture,
): Promise<boolean> {
  if (!(await modal({ title: '温馨提示', content: '即将离开Quorvi打开微信' }))) return false;
  const services = await getServices().catch(withoutServices);
  if (!services) return true;
  const [weixin] = services;
  if (!weixin) showPicture();
  else await weixin.launchMiniProgram({ ...program, type: 0 }).catch(showPicture);
  return true;
}
