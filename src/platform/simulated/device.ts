// The simulated phone. It provides what a browser lacks: how the phone answers the app, its notifications, and a log of
// the app's calls. The device panel and the tests control it. Its state is in the browser's localStorage, which the app
// itself does not use.
import { shallowRef } from 'vue';

export type PlatformName = 'android' | 'ios';
export type PermissionGroup = 'camera' | 'record' | 'album' | 'location' | 'notification';
export type Permission = 'granted' | 'refused' | 'unasked' | 'failing';

export interface DeviceProfile {
  platform: PlatformName;
  /** The version of each system. */
  system: Record<PlatformName, string>;
  /** The installed app's build number. With an empty text, the phone does not report it. */
  build: string;
  /** With "wifi", the app uses the computer's own network. */
  network: 'wifi' | '4g' | 'slow' | 'none' | 'failing';
  permissions: Record<PermissionGroup, Permission>;
  /** Whether the app's page in the system settings opens. */
  settings: 'opening' | 'failing';
  push: 'registered' | 'unregistered' | 'failing';
  /**
   * With "refusing", WeChat is installed but opens nothing. With "failing", the phone cannot tell if it is installed.
   */
  wechat: 'opening' | 'refusing' | 'absent' | 'failing';
  /** With "camera", the scanner opens the real camera. With the other values, it answers at once. */
  scanner: 'camera' | 'reading' | 'cancelled' | 'failing';
  /** The text that the scanner returns for "reading". */
  scannedText: string;
  /** The camera's picture: that of the real camera, or one of the sample sheets. */
  camera: 'real' | 'questions' | 'blank' | 'unreadable' | 'slow' | 'failing';
  /** With "sample", recordings are silent and need no real microphone. */
  microphone: 'real' | 'sample' | 'failing';
  /**
   * With "choosing", pictures come from the computer's files or camera. With the other values, the answer comes at
   * once.
   */
  pictures: 'choosing' | 'sample' | 'cancelled' | 'failing';
  /** The payment app neither pays nor answers with "silent", and pays but never answers with "paidSilent". */
  payment: 'paid' | 'refused' | 'silent' | 'paidSilent' | 'paidLate';
  /** In-app purchases on iOS. With "failing", the phone cannot list its payment channels. */
  appStore: 'selling' | 'noProduct' | 'noChannel' | 'failing';
  /** Whether the video vendor's screens open. */
  video: 'opening' | 'failing';
}

export interface PushMessage {
  title: string;
  content: string;
  /** An object or text, as the sender wrote it. */
  payload?: unknown;
  /** iOS sets it to "receive" for a message that arrives while the app runs. */
  type?: string;
}

/** One call of the app to the phone, for the log in the device panel. */
interface DeviceCall {
  at: number;
  name: string;
  detail: string;
}

interface DeviceState {
  profile: DeviceProfile;
  notifications: PushMessage[];
  /**
   * Whether the push service itself shows a notification for messages that arrive while the app is in the background.
   */
  autoNotification: boolean;
  badge: number;
  /** The newest call comes first. */
  calls: DeviceCall[];
}

// An iPad's browser claims to run on a Mac, but no Mac has a touch screen.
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

/** Returns undefined if the browser does not allow access to localStorage. */
function read(): DeviceState | undefined {
  try {
    const stored = JSON.parse(localStorage.getItem(place) ?? '{}') as Partial<DeviceState>;
    return { ...newDevice, ...stored, profile: { ...newDevice.profile, ...stored.profile } };
  } catch {
    return undefined;
  }
}

const state = shallowRef(read() ?? newDevice);

// The panel and the app run in two windows, which share the state through localStorage.
window.addEventListener('storage', ({ key }) => {
  if (key === place) state.value = read() ?? newDevice;
});

/** Sends a value to the other window through localStorage. If that is full or forbidden, only this window knows it. */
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

/** Resets the phone to its first state. Only `autoNotification` stays, because the app sets it and not the panel. */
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
