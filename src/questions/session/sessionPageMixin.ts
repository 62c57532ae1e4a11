// A page that shows nothing but a session passes its life on to that component, which it mounts with ref="session".
import { onBeforeUnmount, ref, useTemplateRef } from 'vue';
import { systemInfo } from '@/platform/device';
import { onBackPress, onHide, onLoad, onReady, onResize, onShow, onUnload } from '@/shell';

interface HostedSession {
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

/** For that component: `calls` is what it exposes to its page. */
export function useHostedSession(session: Omit<HostedSession, 'updateSwiperLayout'>) {
  const windowHeight = ref(systemInfo().windowHeight);
  onBeforeUnmount(() => session.dispose());
  const calls: HostedSession = {
    initialize: (query) => session.initialize(query),
    activate: () => session.activate(),
    deactivate: () => session.deactivate(),
    dispose: () => session.dispose(),
    updateSwiperLayout: () => (windowHeight.value = systemInfo().windowHeight),
    handleBack: () => session.handleBack(),
  };
  return { windowHeight, calls };
}
