// Forwards a page's lifecycle hooks to its session. Call it in the component that creates the session.
import { onLoginBack } from '@/api/user';
import { systemInfo } from '@/platform/device';
import { onBackPress, onHide, onLoad, onReady, onResize, onShow, onUnload } from '@/shell';
import { onBeforeUnmount } from 'vue';
import type { AnySession } from './questionSession';

export function sessionPageMixin(session: AnySession): void {
  const { state } = session;
  const measure = () => (state.windowHeight = systemInfo().windowHeight);
  let query: Record<string, string> = {};

  measure();
  onLoad((given) => (query = given));
  onReady(() => session.initialize(query));
  onShow(() => session.activate());
  onHide(() => session.deactivate());
  onUnload(() => session.dispose());
  onBeforeUnmount(() => session.dispose());
  onResize(measure);
  onLoginBack(() => (state.loadError ? session.getQueData() : session.loadQuestion(session.queIndex)));
  onBackPress((from) => {
    if (from === 'user') session.handleBackKey();
    return from === 'user';
  });
}
