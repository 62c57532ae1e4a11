// The home tab's pop-up: at most once a day, and on as many days as it wants.
import { number, shape, text } from '@/api/read';
import { isPopSign, storage } from '@/platform/storage';
import { TimertoDate1 } from '@/utils/dateUtils';
import { parseJson } from '@/utils/json';
import { ref, shallowRef } from 'vue';
import { getAppPop } from './homeApi';
import type { PopUp } from './homeRecords';
import type PopUpPicture from './parts/PopUp.vue';

const readShowings = shape({
  /** The day of the last one, "2026-03-09". */
  today: text,
  /** How many there were; stays 0 for a pop-up without an end. */
  showNum: number,
});
export type Showings = ReturnType<typeof readShowings>;

/** The record after one more showing; undefined when the pop-up has to rest. */
export function showOnceMore(
  before: Showings | undefined,
  showNum: number,
  today: string,
): Showings | undefined {
  if (before?.today === today) return undefined;
  if (showNum === 0) return { today, showNum: 0 };
  const shown = before?.showNum ?? 0;
  return shown < showNum ? { today, showNum: shown + 1 } : undefined;
}

export function usePopUp() {
  const popInfo = shallowRef<PopUp>();
  const showPopView = ref(false);
  /** Most starts show none, so its code comes with it. */
  const PopUpView = shallowRef<typeof PopUpPicture>();

  async function getPopImg(): Promise<void> {
    const popUp = await getAppPop().catch(() => undefined);
    if (!popUp) return;
    const { popSign, showNum } = popUp;
    if (!isPopSign(popSign)) return console.warn('A pop-up wants to be remembered under a key of the app.');
    const showings = showOnceMore(
      readShowings(parseJson(storage.get(popSign))),
      showNum,
      TimertoDate1(Date.now()),
    );
    if (!showings) return;
    storage.set(popSign, JSON.stringify(showings));
    PopUpView.value = (await import('./parts/PopUp.vue').catch(() => undefined))?.default;
    popInfo.value = popUp;
    showPopView.value = true;
  }

  return { PopUpView, popInfo, showPopView, getPopImg, closePopView: () => void (showPopView.value = false) };
}
