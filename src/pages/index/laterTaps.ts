// The taps that lead out of the home tab through the scanner, a banner or another app. Their code includes the picture
// viewer and the hand-off to WeChat, so it is loaded after the tab is shown and not with the first load.
import { tellNoServices } from '@/components/actions/customerService';
import { openMiniProgram } from '@/components/actions/miniProgram';

export { goPhotoType } from './scanner';
export { goPopInfo, goQcb } from './targets';

export const goMini = (id: string) => openMiniProgram({ id, path: '/pages/index/index' }, tellNoServices);
