// The phone's notification area and its push service, from the phone's side: what arrives and what is tapped.
import { randomId } from '@/utils/randomId';
import { changeDevice, device, deviceState, share, type PushMessage } from './device';

type PushEvent = 'receive' | 'click';
type Listener = (message: PushMessage) => void;

const place = 'device:push';
const listeners = new Map<PushEvent, Listener>();

/** One app listens: a new listener takes the place of the one before. */
export function listen(event: PushEvent, listener: Listener): void {
  listeners.set(event, listener);
}

/** Tells the app, in whichever window it runs. */
function tellApp(event: PushEvent, message: PushMessage): void {
  listeners.get(event)?.(message);
  share(place, { event, message, id: randomId() });
}

window.addEventListener('storage', ({ key, newValue }) => {
  if (key !== place || newValue === null) return;
  const { event, message } = JSON.parse(newValue) as { event: PushEvent; message: PushMessage };
  listeners.get(event)?.(message);
});

/** A message arrives while the app is in front. */
export function pushToApp(message: PushMessage): void {
  tellApp('receive', device().platform === 'ios' ? { type: 'receive', ...message } : message);
}

/** A message arrives while the app is not in front. */
export function pushToPhone(message: PushMessage): void {
  if (deviceState().autoNotification) notify(message);
}

/** A message lands in the notification area, unless the student has forbidden the app's notifications. */
export function notify(message: PushMessage): void {
  if (device().permissions.notification === 'refused') return;
  changeDevice(({ notifications }) => ({ notifications: [message, ...notifications] }));
}

/** The student taps a notification, counted from the newest. */
export function tapNotification(index = 0): void {
  const message = deviceState().notifications[index];
  if (!message) return;
  changeDevice(({ notifications }) => ({ notifications: notifications.filter((_, at) => at !== index) }));
  tellApp('click', message);
}
