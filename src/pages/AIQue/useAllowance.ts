// The allowance as the camera and the AI chat hold it, and their entry to the membership offer.
import { getIosIapMode } from '@/api/getIosIapMode';
import { useFigures } from '@/components/states/useFigures';
import type { Allowance } from '@/features/chat/allowance';
import { onShow, push } from '@/shell';
import { ref } from 'vue';

/**
 * The allowance is read again each time the page shows, so a membership that was just bought counts. `useFigures` also
 * reads it as midnight passes, because each day brings new uses.
 */
export function useAllowance(fetch: () => Promise<Allowance>) {
  const allowance = useFigures(fetch);

  /** The offer may only be opened once it is known that the app does not sell through Apple's store. */
  const showBtn = ref(false);
  onShow(async () => {
    try {
      showBtn.value = !(await getIosIapMode());
    } catch (failure) {
      console.warn('读取会员入口配置失败', failure);
    }
  });

  const openOffer = async () => showBtn.value && push('/pages/AIQue/aiIntro/aiIntro');

  return { allowance, aiQueAuth: allowance.value, showBtn, openOffer };
}
