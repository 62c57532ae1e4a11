// The push service: this phone's id there, the app's notifications and badge, and what arrives or is tapped.
import { PlatformFailure } from './failure';
import { changeDevice, device, recordCall, type PushMessage } from './simulated/device';
import { listen, notify } from './simulated/notifications';

export type { PushMessage } from './simulated/device';

interface PushClientInfo {
  /** Empty until the service knows this phone. */
  clientid: string;
}

const simulatedClientid = '3d9fa2c47b1e48d0a6f5e8c2b7904d13';

export async function getClientInfo(): Promise<PushClientInfo> {
  const { push } = device();
  if (push === 'failing') return Promise.reject(new PlatformFailure('getClientInfo:fail'));
  return Promise.resolve({ clientid: push === 'registered' ? simulatedClientid : '' });
}

/** Whether the service itself shows the messages that arrive while the app is not in front. */
export function setAutoNotification(on: boolean): void {
  changeDevice(() => ({ autoNotification: on }));
}

/** Shows a notification beside the earlier ones; the student may have forbidden it. */
export async function createNotification(message: PushMessage): Promise<void> {
  if (device().push === 'failing') return Promise.reject(new PlatformFailure('createNotification:fail'));
  recordCall('createNotification', message.title);
  notify(message);
  return Promise.resolve();
}

export function clearNotifications(): void {
  changeDevice(() => ({ notifications: [] }));
}

/** The number on the app's icon; 0 takes it away. */
export function setBadge(badge: number): void {
  changeDevice(() => ({ badge }));
}

/** A message has arrived while the app runs. One listener: the latest. */
export const onPushReceive = (listener: (message: PushMessage) => void): void => listen('receive', listener);

/** The student has tapped one of the app's notifications. One listener: the latest. */
export const onPushClick = (listener: (message: PushMessage) => void): void => listen('click', listener);
