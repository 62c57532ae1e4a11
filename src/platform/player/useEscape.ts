// Lets Escape leave a film's full screen or a dialog, wherever the focus is. Nothing else hears of that key press, so what
// lies below stays open.
import { onBeforeUnmount, onMounted, type Ref } from 'vue';

/** An element that is covered leaves the key to what covers it, and so does one that `mayLeave` keeps, such as a small film. */
export function useEscape(
  element: Readonly<Ref<HTMLElement | null>>,
  mayLeave: () => boolean,
  leave: () => void,
): void {
  function press(event: KeyboardEvent): void {
    const isInFront = element.value?.isConnected && !element.value.closest('[inert]');
    if (event.key !== 'Escape' || !isInFront || !mayLeave()) return;
    event.preventDefault();
    event.stopPropagation();
    leave();
  }
  onMounted(() => window.addEventListener('keydown', press, true));
  onBeforeUnmount(() => window.removeEventListener('keydown', press, true));
}
