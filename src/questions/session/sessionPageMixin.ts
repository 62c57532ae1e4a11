// Forwards a page's lifecycle hooks to its session, and keeps the page's address up to date for a reload. Call it in the
// component that creates the session.
import { onLoginBack } from '@/api/user';
import { systemInfo } from '@/platform/device';
import { onBackPress, onHide, onLoad, onReady, onResize, onShow, onUnload, replaceArguments } from '@/shell';
import { onBeforeUnmount, watch } from 'vue';
import type { AnySession } from './questionSession';

export function sessionPageMixin(session: AnySession): void {
  const { state } = session;
  const measure = () => (state.windowHeight = systemInfo().windowHeight);
  let query: Record<string, string> = {};
  let isInFront = false;

  // While another page is in front, the address is that page's.
  function updateAddress() {
    if (isInFront && !state.loading && session.isAwaited()) void replaceArguments(session.argumentsForReload);
  }

  function close() {
    if (session.disposed) return;
    session.dispose();
    session.countTime();
  }

  measure();
  onLoad((given) => (query = given));
  onReady(() => session.initialize(query));
  onShow(() => {
    isInFront = true;
    session.activate();
    updateAddress();
  });
  onHide(() => {
    isInFront = false;
    session.deactivate();
    // The phone may end the app now, and without an answer there is no draft that keeps the time.
    if (!session.hasWork) session.countTime();
  });
  watch(() => session.argumentsForReload, updateAddress);
  onUnload(close);
  onBeforeUnmount(close);
  onResize(measure);
  onLoginBack(() => (state.loadError ? session.getQueData() : session.loadQuestion(session.queIndex)));
  onBackPress((from) => {
    if (from === 'user') session.handleBackKey();
    return from === 'user';
  });
}
