// The push service: the phone's client id, the app's notifications and badge, and the events for messages and taps.
import { PlatformFailure } from './failure';
import { changeDevice, device, recordCall, type PushMessage } from './simulated/device';
import { listen, notify } from './simulated/notifications';

export type { PushMessage } from './simulated/device';

interface PushClientInfo {
  /** Empty until the push service has registered this phone. */
  clientid: string;
}

const simulatedClientid = '3d9fa2c47b1e48d0a6f5e8c2b7904d13';

export async function getClientInfo(): Promise<PushClientInfo> {
  const { push } = device();
  if (push === 'failing') return Promise.reject(new PlatformFailure('getClientInfo:fail'));
  return Promise.resolve({ clientid: push === 'registered' ? simulatedClientid : '' });
}

/**
 * Sets whether the push service itself shows a notification for a message that arrives while the app is in the
 * background.
 */
export function setAutoNotification(on: boolean): void {
  changeDevice(() => ({ autoNotification: on }));
}

/** Adds a notification. Nothing appears if the student has forbidden the app's notifications. */
export async function createNotification(message: PushMessage): Promise<void> {
  if (device().push === 'failing') return Promise.reject(new PlatformFailure('createNotification:fail'));
  recordCall('createNotification', message.title);
  notify(message);
  return Promise.resolve();
}

export function clearNotifications(): void {
  changeDevice(() => ({ notifications: [] }));
}

/** Sets the number on the app's icon. With 0, the icon has no number. */
export function setBadge(badge: number): void {
  changeDevice(() => ({ badge }));
}

/** Calls the listener when a message arrives while the app runs. A new listener replaces the one before. */
export const onPushReceive = (listener: (message: PushMessage) => void): void => listen('receive', listener);

/** Calls the listener when the student taps one of the app's notifications. A new listener replaces the one before. */
export const onPushClick = (listener: (message: PushMessage) => void): void => listen('click', listener);
