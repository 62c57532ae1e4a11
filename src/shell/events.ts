// The app-wide events and the global data, which live as long as the app runs.
import { getCurrentScope, onScopeDispose } from 'vue';
import type { AppEvents, GlobalData } from './types';

const listeners = new Map<keyof AppEvents, Set<(value: never) => void>>();

export const globalData: GlobalData = { netGatePassed: false };

/** Sends an event to every listener, including those of covered pages. */
export function emit<Name extends keyof AppEvents>(name: Name, value: AppEvents[Name]): void {
  for (const listener of [...(listeners.get(name) ?? [])]) {
    try {
      // The cast is safe, because `on` accepts only listeners that take this event's value.
      listener(value as never);
    } catch (error) {
      console.error(`A listener to ${name} failed.`, error);
    }
  }
}

/** Listens until the returned function is called, or until the calling component is unmounted. */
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

/** Resets the shared state to that of an app that has just started. */
export function forgetShared(): void {
  listeners.clear();
  globalData.netGatePassed = false;
}
