// The hooks that a page, or a component inside it, may register while it is set up.
import {
  getCurrentInstance,
  inject,
  onBeforeMount,
  onBeforeUnmount,
  onMounted,
  type InjectionKey,
} from 'vue';

export interface HookTypes {
  load: (query: Record<string, string>) => unknown;
  show: () => unknown;
  ready: () => unknown;
  hide: () => unknown;
  unload: () => unknown;
  resize: () => unknown;
  reachBottom: () => unknown;
  pullDownRefresh: () => unknown;
  /** True keeps the page; `from` is "user" for the back key and "code" for a call. */
  backPress: (from: 'user' | 'code') => boolean;
}

/** The hooks of one component of a page. */
type Registered = { [Name in keyof HookTypes]?: HookTypes[Name][] };

/** What the shell gives to the components of a page. */
export interface PageContext {
  readonly query: Record<string, string>;
  readonly visible: boolean;
  /** One entry for every mounted component with hooks, the page itself first. */
  readonly hooks: Set<Registered>;
}

export const pageContext: InjectionKey<PageContext> = Symbol('page');

const registeredOf = new WeakMap<object, Registered>();

function register<Name extends keyof HookTypes>(name: Name, hook: HookTypes[Name]): void {
  const instance = getCurrentInstance();
  const page = inject(pageContext, undefined);
  if (!instance || !page) throw new Error(`The hook ${name} belongs into the setup of a page.`);
  let own = registeredOf.get(instance);
  if (!own) {
    own = {};
    registeredOf.set(instance, own);
    attach(page, own);
  }
  const list: HookTypes[Name][] = own[name] ?? [];
  list.push(hook);
  Object.assign(own, { [name]: list });
}

function attach(page: PageContext, own: Registered): void {
  page.hooks.add(own);
  // After setup and before the first drawing: load, then show, whatever the order of the registrations.
  onBeforeMount(() => {
    own.load?.forEach((hook) => hook(page.query));
    if (page.visible) own.show?.forEach((hook) => hook());
  });
  onMounted(() => own.ready?.forEach((hook) => hook()));
  onBeforeUnmount(() => page.hooks.delete(own));
}

export const onLoad = (hook: HookTypes['load']) => register('load', hook);
export const onShow = (hook: HookTypes['show']) => register('show', hook);
export const onReady = (hook: HookTypes['ready']) => register('ready', hook);
export const onHide = (hook: HookTypes['hide']) => register('hide', hook);
export const onUnload = (hook: HookTypes['unload']) => register('unload', hook);
export const onResize = (hook: HookTypes['resize']) => register('resize', hook);
export const onReachBottom = (hook: HookTypes['reachBottom']) => register('reachBottom', hook);
export const onPullDownRefresh = (hook: HookTypes['pullDownRefresh']) => register('pullDownRefresh', hook);
export const onBackPress = (hook: HookTypes['backPress']) => register('backPress', hook);
