// Lets the phone's back key and Escape close what is open over the page.
import { watch } from 'vue';
import { isComposingKey } from '../inputMethod';

interface CloseWatcher {
  onclose: () => void;
  destroy: () => void;
}

/**
 * On Android, a `CloseWatcher` receives the back key before the browser goes back, which on the only page would leave
 * the app. Other browsers have none: there the back key only goes back in the history, which the page stack notices.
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
  // A watcher works for one key press only.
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
