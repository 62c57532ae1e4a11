// Helpers for overlays, which must act only while their page is in front.
import { catchBackKey } from '@/platform/dialogs';
import {
  getCurrentInstance,
  onActivated,
  onDeactivated,
  ref,
  watch,
  type ComponentInternalInstance,
} from 'vue';

/** A late response may open a sheet on a page that has been covered meanwhile. */
const isCovered = (part: ComponentInternalInstance | null): boolean =>
  !!part && (part.isDeactivated || isCovered(part.parent));

/** Runs `start` whenever `subject` exists and its page is in front. The function that `start` returns cleans up. */
export function whileInFront<Subject>(
  subject: () => Subject | false | null,
  start: (subject: Subject) => () => void,
): void {
  const isInFront = ref(!isCovered(getCurrentInstance()));
  onActivated(() => (isInFront.value = true));
  onDeactivated(() => (isInFront.value = false));
  watch(
    () => isInFront.value && subject(),
    (present, _, onCleanup) => {
      if (present) onCleanup(start(present));
    },
    { immediate: true, flush: 'sync' },
  );
}

/** Makes the back key and Escape close the overlay that was opened last. The page does not receive them. */
export function useBackKey(close: () => void, isOpen = () => true): void {
  whileInFront(isOpen, () => catchBackKey(close));
}
