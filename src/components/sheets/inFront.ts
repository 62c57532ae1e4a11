// For what lies over a page: it acts only while that page is the one on screen.
import { catchBackKey } from '@/platform/dialogs';
import {
  getCurrentInstance,
  onActivated,
  onDeactivated,
  ref,
  watch,
  type ComponentInternalInstance,
} from 'vue';

/** A late reply may open a sheet on a page that has been covered meanwhile. */
const isCovered = (part: ComponentInternalInstance | null): boolean =>
  !!part && (part.isDeactivated || isCovered(part.parent));

/** Runs `start` whenever `subject` is there and its page in front; what it returns ends it. */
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

/** The back key and Escape call `close` of what was opened last, and the page hears nothing of them. */
export function useBackKey(close: () => void, isOpen = () => true): void {
  whileInFront(isOpen, () => catchBackKey(close));
}
