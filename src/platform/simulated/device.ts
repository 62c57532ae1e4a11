// The phone that a browser is not: what it would answer, what it shows outside the app, what the app asked of it.
// It lies in a storage of its own, so that the app never meets it there. Tests set it in code, a student in the panel.
import { shallowRef } from 'vue';

export type PlatformName = 'android' | 'ios';
export type PermissionGroup = 'camera' | 'record' | 'album' | 'location' | 'notification';
export type Permission = 'granted' | 'refused' | 'unasked' | 'failing';

export interface DeviceProfile {
  platform: PlatformName;
  /** The version of each system. */
  system: Record<PlatformName, string>;
  /** The installed app's build number; empty: the phone does not tell it. */
  build: string;
  /** "wifi" is the computer's own network, whatever its state. */
  network: 'wifi' | '4g' | 'slow' | 'none' | 'failing';
  permissions: Record<PermissionGroup, Permission>;
  /** The app's page in the system settings. */
  settings: 'opening' | 'failing';
  push: 'registered' | 'unregistered' | 'failing';
  /** WeChat on this phone. "refusing": it is there, but opens nothing; "failing": the phone cannot even tell. */
  wechat: 'opening' | 'refusing' | 'absent' | 'failing';
  /** What the scanner does: look through the real camera, or answer at once. */
  scanner: 'camera' | 'reading' | 'cancelled' | 'failing';
  /** What it reads when it answers at once. */
  scannedText: string;
  /** What the camera sees: the room, or one of the sample sheets. */
  camera: 'real' | 'questions' | 'blank' | 'unreadable' | 'slow' | 'failing';
  /** "sample" hears silence, and needs no real one. */
  microphone: 'real' | 'sample' | 'failing';
  /** Choosing pictures: from the computer's files and camera, or answered at once. */
  pictures: 'choosing' | 'sample' | 'cancelled' | 'failing';
  /** What a payment app does. "silent" neither pays nor answers; "paidSilent" pays, but never answers. */
  payment: 'paid' | 'refused' | 'silent' | 'paidSilent' | 'paidLate';
  /** In-app purchase on iOS. With "failing" the phone cannot list its payment channels. */
  appStore: 'selling' | 'noProduct' | 'noChannel' | 'failing';
  /** Live rooms and recordings. */
  video: 'opening' | 'failing';
}

export interface PushMessage {
  title: string;
  content: string;
  /** An object or text, as the sender wrote it. */
  payload?: unknown;
  /** On iOS the kind of event: "receive" for a message that arrives while the app runs. */
  type?: string;
}

/** One thing that the app asked of the phone. */
interface DeviceCall {
  at: number;
  name: string;
  detail: string;
}

interface DeviceState {
  profile: DeviceProfile;
  notifications: PushMessage[];
  /** Whether the push service itself shows what arrives while the app is not in front. */
  autoNotification: boolean;
  badge: number;
  /** Newest first. */
  calls: DeviceCall[];
}

// An iPad calls itself a Mac, but no Mac has a touch screen.
const isApple = /iPhone|iPad|Macintosh/.test(navigator.userAgent) && navigator.maxTouchPoints > 0;

const newDevice: DeviceState = {
  profile: {
    platform: isApple ? 'ios' : 'android',
    system: { android: '14', ios: '17.4' },
    build: '2412',
    network: 'wifi',
    permissions: {
      camera: 'granted',
      record: 'granted',
      album: 'granted',
      location: 'granted',
      notification: 'granted',
    },
    settings: 'opening',
    push: 'registered',
    wechat: 'opening',
    scanner: 'camera',
    scannedText: '',
    camera: 'real',
    microphone: 'real',
    pictures: 'choosing',
    payment: 'paid',
    appStore: 'selling',
    video: 'opening',
  },
  notifications: [],
  autoNotification: false,
  badge: 0,
  calls: [],
};

const place = 'device';

/** Undefined where the browser forbids its storage. */
function read(): DeviceState | undefined {
  try {
    const stored = JSON.parse(localStorage.getItem(place) ?? '{}') as Partial<DeviceState>;
    return { ...newDevice, ...stored, profile: { ...newDevice.profile, ...stored.profile } };
  } catch {
    return undefined;
  }
}

const state = shallowRef(read() ?? newDevice);

// The panel and the app lie in two windows.
window.addEventListener('storage', ({ key }) => {
  if (key === place) state.value = read() ?? newDevice;
});

/** Hands something to the other window. Without room for it, or where that is forbidden, this one goes on alone. */
export function share(name: string, value: object): void {
  try {
    localStorage.setItem(name, JSON.stringify(value));
  } catch (error) {
    console.info('The device panel does not hear of this.', error);
  }
}

export const deviceState = (): Readonly<DeviceState> => state.value;
export const device = (): Readonly<DeviceProfile> => state.value.profile;

export function changeDevice(change: (before: DeviceState) => Partial<DeviceState>): void {
  const before = read() ?? state.value;
  state.value = { ...before, ...change(before) };
  share(place, state.value);
}

type ProfileChange = Partial<Omit<DeviceProfile, 'permissions'>> & {
  permissions?: Partial<DeviceProfile['permissions']>;
};

export function setDevice(change: ProfileChange): void {
  changeDevice(({ profile }) => ({
    profile: { ...profile, ...change, permissions: { ...profile.permissions, ...change.permissions } },
  }));
}

/** As a new phone: all granted, present and paid, no notification, nothing asked; what the app switched on stays on. */
export function resetDevice(): void {
  changeDevice(({ autoNotification }) => ({ ...newDevice, autoNotification }));
}

/** Empties the device panel's log, in which the calls to the video player name the signed-in student. */
export function forgetCalls(): void {
  changeDevice(() => ({ calls: [] }));
}

export function recordCall(name: string, detail: unknown = ''): void {
  const call = { at: Date.now(), name, detail: typeof detail === 'string' ? detail : JSON.stringify(detail) };
  changeDevice(({ calls }) => ({ calls: [call, ...calls].slice(0, 50) }));
}
