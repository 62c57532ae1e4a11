// The simulated phone's side of the push service: it receives messages, shows notifications and passes taps to the app.
import { randomId } from '@/utils/randomId';
import { changeDevice, device, deviceState, share, type PushMessage } from './device';

type PushEvent = 'receive' | 'click';
type Listener = (message: PushMessage) => void;

const place = 'device:push';
const listeners = new Map<PushEvent, Listener>();

/** There is one listener for each event. A new one replaces the one before. */
export function listen(event: PushEvent, listener: Listener): void {
  listeners.set(event, listener);
}

/** Calls the app's listener in this window, and through localStorage in the other one. */
function tellApp(event: PushEvent, message: PushMessage): void {
  listeners.get(event)?.(message);
  share(place, { event, message, id: randomId() });
}

window.addEventListener('storage', ({ key, newValue }) => {
  if (key !== place || newValue === null) return;
  const { event, message } = JSON.parse(newValue) as { event: PushEvent; message: PushMessage };
  listeners.get(event)?.(message);
});

/** Delivers a message while the app is in front. */
export function pushToApp(message: PushMessage): void {
  tellApp('receive', device().platform === 'ios' ? { type: 'receive', ...message } : message);
}

/** Delivers a message while the app is in the background. */
export function pushToPhone(message: PushMessage): void {
  if (deviceState().autoNotification) notify(message);
}

/** Adds a message to the notification area, unless the student has forbidden the app's notifications. */
export function notify(message: PushMessage): void {
  if (device().permissions.notification === 'refused') return;
  changeDevice(({ notifications }) => ({ notifications: [message, ...notifications] }));
}

/** Acts as a tap on a notification. The newest one has the index 0. */
export function tapNotification(index = 0): void {
  const message = deviceState().notifications[index];
  if (!message) return;
  changeDevice(({ notifications }) => ({ notifications: notifications.filter((_, at) => at !== index) }));
  tellApp('click', message);
}
