// What the whole app shares for as long as it runs: its events and its global data.
import { getCurrentScope, onScopeDispose } from 'vue';
import type { AppEvents, GlobalData } from './types';

type Listeners = { [Name in keyof AppEvents]?: Set<(value: AppEvents[Name]) => void> };

let listeners: Listeners = {};

export const globalData: GlobalData = { netGatePassed: false };

/** Tells every open page that listens, covered ones too. */
export function emit<Name extends keyof AppEvents>(name: Name, value: AppEvents[Name]): void {
  for (const listener of [...(listeners[name] ?? [])]) {
    try {
      listener(value);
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
  const own: Listeners[Name] = listeners[name] ?? new Set();
  listeners[name] = own;
  own.add(listener);
  const stop = () => void own.delete(listener);
  if (getCurrentScope()) onScopeDispose(stop);
  return stop;
}

/** The state of an app that has just started. */
export function forgetShared(): void {
  listeners = {};
  globalData.netGatePassed = false;
}
