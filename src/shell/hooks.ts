// The hooks that a page, or a component inside it, may register while it is set up.
import {
  getCurrentInstance,
  inject,
  onBeforeMount,
  onBeforeUnmount,
  onMounted,
  type InjectionKey,
} from 'vue';

interface HookValues {
  load: [query: Record<string, string>];
  show: [];
  ready: [];
  hide: [];
  unload: [];
  resize: [];
  reachBottom: [];
  pullDownRefresh: [];
  backPress: [from: BackFrom];
}

export type HookName = keyof HookValues;
export type Hook<Name extends HookName> = (...values: HookValues[Name]) => unknown;
/** "user" stands for the back key and the title bar's button, "code" for a call of `back`. */
export type BackFrom = 'user' | 'code';

/** The hooks of one component of a page. */
export type Registered = { [Name in HookName]?: Hook<Name>[] };

/** What the shell provides to the components of a page. */
export interface PageContext {
  readonly query: Record<string, string>;
  readonly visible: boolean;
  /** One entry for every mounted component with hooks, the page itself first. */
  readonly hooks: Set<Registered>;
}

export const pageContext: InjectionKey<PageContext> = Symbol('page');

const registeredOf = new WeakMap<object, Registered>();

function register<Name extends HookName>(name: Name, hook: Hook<Name>): void {
  const instance = getCurrentInstance();
  const page = inject(pageContext, undefined);
  if (!instance || !page) throw new Error(`The hook ${name} belongs into the setup of a page.`);
  let own = registeredOf.get(instance);
  if (!own) {
    own = {};
    registeredOf.set(instance, own);
    attach(page, own);
  }
  const list: Registered[Name] = own[name] ?? [];
  own[name] = list;
  list.push(hook);
}

function attach(page: PageContext, own: Registered): void {
  page.hooks.add(own);
  // The load hooks run before the show hooks, whichever was registered first. Both run before the first render.
  onBeforeMount(() => {
    // An error thrown here is not caught: a page that cannot read its arguments must show the error screen.
    own.load?.forEach((hook) => logRejection(hook(page.query)));
    if (page.visible) callHooks(own, 'show');
  });
  onMounted(() => void callHooks(own, 'ready'));
  onBeforeUnmount(() => page.hooks.delete(own));
}

/** A hook that fails is logged; it stops neither the next hook nor the page. */
export function callHooks<Name extends HookName>(
  own: Registered,
  name: Name,
  ...values: HookValues[Name]
): unknown[] {
  const hooks: Hook<Name>[] = own[name] ?? [];
  return hooks.map((hook) => {
    try {
      return logRejection(hook(...values));
    } catch (error) {
      return logFailure(error);
    }
  });
}

const logFailure = (error: unknown) => console.error('A hook of a page failed.', error);

const logRejection = (result: unknown) => (result instanceof Promise ? result.catch(logFailure) : result);

/** Runs after setup and before the first render, with the decoded arguments. */
export const onLoad = (hook: Hook<'load'>) => register('load', hook);
/** Runs after `onLoad`, and each time the page or the whole app comes to the front. */
export const onShow = (hook: Hook<'show'>) => register('show', hook);
/** Runs after the first render. */
export const onReady = (hook: Hook<'ready'>) => register('ready', hook);
export const onHide = (hook: Hook<'hide'>) => register('hide', hook);
export const onUnload = (hook: Hook<'unload'>) => register('unload', hook);
export const onResize = (hook: Hook<'resize'>) => register('resize', hook);
export const onReachBottom = (hook: Hook<'reachBottom'>) => register('reachBottom', hook);
/** Runs on a pull-down. The indicator shows until the hook's promise has settled. */
export const onPullDownRefresh = (hook: Hook<'pullDownRefresh'>) => register('pullDownRefresh', hook);
/** Runs before the page is left by going back. Return true to keep the page open. */
export const onBackPress = (hook: (from: BackFrom) => boolean) => register('backPress', hook);
