// Helpers for overlays, which must act only while their page is in front.
import { catchBackKey } from '@/platform/dialogs';
import {
  getCurrentInstance,
  nextTick,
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
  const isActive = ref(!isCovered(getCurrentInstance()));
  const isInFront = ref(isActive.value);
  onActivated(() => (isActive.value = true));
  onDeactivated(() => (isActive.value = false));
  // Vue calls these hooks for the newest overlay first. Its watchers run for the oldest first, so the newest ends on top.
  watch(isActive, (active) => (isInFront.value = active));
  watch(
    () => isInFront.value && subject(),
    (present, _, onCleanup) => {
      if (present) onCleanup(start(present));
    },
    { immediate: true, flush: 'sync' },
  );
}

/**
 * Makes the back key and Escape close the overlay that was opened last. The page does not receive them. If the focus is in
 * the overlay when it closes, it returns to what had it before. `opened` gives something else for each overlay that is
 * open, and nothing while none is.
 */
export function useBackKey(close: () => void, opened: () => unknown = () => true): void {
  whileInFront(opened, () => {
    const opener = document.activeElement;
    const stop = catchBackKey(close);
    return () => {
      stop();
      void nextTick(() => {
        const isLost = document.activeElement === document.body;
        if (isLost && opener instanceof HTMLElement) opener.focus({ preventScroll: true });
      });
    };
  });
}
