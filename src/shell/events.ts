// What the whole app shares for as long as it runs: its events and its global data.
import { getCurrentScope, onScopeDispose } from 'vue';
import type { AppEvents, GlobalData } from './types';

const listeners = new Map<keyof AppEvents, Set<(value: never) => void>>();

export const globalData: GlobalData = { netGatePassed: false };

/** Tells every open page that listens, covered ones too. */
export function emit<Name extends keyof AppEvents>(name: Name, value: AppEvents[Name]): void {
  for (const listener of [...(listeners.get(name) ?? [])]) {
    try {
      // What listens under this name takes this value: `on` sees to it.
      listener(value as never);
    } catch (error) {
      console.error(`A listener to ${name} failed.`, error);
    }
  }
}

/** Listens until the returned function is called, or until the component that called this ends. */
export function on<Name extends keyof AppEvents>(
  name: Name,
  listener: (value: AppEvents[Name]) => void,
): () => void {
  const own = listeners.get(name) ?? new Set();
  listeners.set(name, own);
  own.add(listener);
  const stop = () => void own.delete(listener);
  if (getCurrentScope()) onScopeDispose(stop);
  return stop;
}

/** The state of an app that has just started. */
export function forgetShared(): void {
  listeners.clear();
  globalData.netGatePassed = false;
}
