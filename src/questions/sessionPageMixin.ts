// A page that shows nothing but a session passes its life on to that component, which it mounts with ref="session".
import { useTemplateRef } from 'vue';
import { onBackPress, onHide, onLoad, onReady, onResize, onShow, onUnload } from '@/shell';

export interface HostedSession {
  initialize: (query: Record<string, string>) => unknown;
  activate: () => unknown;
  deactivate: () => unknown;
  dispose: () => unknown;
  updateSwiperLayout: () => unknown;
  /** True: the press was used up. */
  handleBack: () => boolean;
}

export function sessionPageMixin(): void {
  const session = useTemplateRef<HostedSession>('session');
  let query: Record<string, string> = {};

  onLoad((given) => (query = given));
  onReady(() => session.value?.initialize(query));
  onShow(() => session.value?.activate());
  onHide(() => session.value?.deactivate());
  onUnload(() => session.value?.dispose());
  onResize(() => session.value?.updateSwiperLayout());
  onBackPress((from) => from === 'user' && (session.value?.handleBack() ?? false));
}
