// Lets Escape leave the full screen of a film. Nothing else hears of that key press, so no dialog or panel closes with it.
import { onBeforeUnmount, onMounted, type Ref } from 'vue';

/** `mayLeave` tells whether the film fills the screen. A film that is covered leaves the key to what covers it. */
export function useEscape(
  film: Readonly<Ref<HTMLElement | null>>,
  mayLeave: () => boolean,
  leave: () => void,
): void {
  function press(event: KeyboardEvent): void {
    const isInFront = film.value?.isConnected && !film.value.closest('[inert]');
    if (event.key !== 'Escape' || !isInFront || !mayLeave()) return;
    event.preventDefault();
    event.stopPropagation();
    leave();
  }
  onMounted(() => window.addEventListener('keydown', press, true));
  onBeforeUnmount(() => window.removeEventListener('keydown', press, true));
}
