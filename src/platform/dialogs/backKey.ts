// The back key of the phone, and Escape, while a dialog is open.
import { watch } from 'vue';
import { isComposingKey } from '../inputMethod';

interface CloseWatcher {
  onclose: () => void;
  destroy: () => void;
}

/**
 * Android's browsers tell of the key before they act on it: else it would leave the app where no page lies below. Others
 * only go back in the history, which the page stack hears.
 */
export function followBackKey(isOpen: () => boolean, closeTop: () => void): void {
  const { CloseWatcher } = window as { CloseWatcher?: new () => CloseWatcher };
  if (!CloseWatcher) {
    document.addEventListener('keydown', (event) => {
      if (event.key === 'Escape' && !isComposingKey(event)) closeTop();
    });
    return;
  }

  let watcher: CloseWatcher | undefined;
  // Each hears the key once.
  const listen = () => {
    watcher = new CloseWatcher();
    watcher.onclose = () => {
      closeTop();
      if (isOpen()) listen();
    };
  };
  watch(isOpen, (open) => {
    if (open) listen();
    else watcher?.destroy();
  });
}
