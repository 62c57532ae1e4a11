// The phone's system information, network, permissions, clipboard, keyboard and status bar.
import { h, watch } from 'vue';
import { modal, openScreen } from './dialogs';
import { PlatformFailure } from './failure';
import AppSettings from './simulated/AppSettings.vue';
import { device, recordCall, setDevice, type PermissionGroup, type PlatformName } from './simulated/device';

export { forgetCalls, type PermissionGroup } from './simulated/device';
export type NetworkType = 'none' | 'wifi' | '2g' | '3g' | '4g' | '5g' | 'unknown';

interface SystemInfo {
  platform: PlatformName;
  /** The system's version, "17.4". */
  system: string;
  statusBarHeight: number;
  windowWidth: number;
  windowHeight: number;
  safeAreaBottom: number;
  pixelRatio: number;
}

const inset = (name: string) =>
  Number.parseFloat(getComputedStyle(document.documentElement).getPropertyValue(name)) || 0;

/** The sizes are getters, because reading one forces the browser to lay out the page. */
export function systemInfo(): SystemInfo {
  const { platform, system } = device();
  return {
    platform,
    system: system[platform],
    get statusBarHeight() {
      return inset('--safe-top');
    },
    get windowWidth() {
      return window.innerWidth;
    },
    get windowHeight() {
      return window.innerHeight;
    },
    get safeAreaBottom() {
      return inset('--safe-bottom');
    },
    pixelRatio: window.devicePixelRatio,
  };
}

export async function networkType(): Promise<NetworkType> {
  const { network } = device();
  if (network === 'failing') return Promise.reject(new PlatformFailure('getNetworkType:fail'));
  if (network === 'none' || !navigator.onLine) return Promise.resolve('none');
  return Promise.resolve(network === 'slow' ? '2g' : network);
}

/** A phone that cannot tell its network type counts as online. */
export const isOffline = async (): Promise<boolean> =>
  (await networkType().catch(() => 'unknown')) === 'none';

/** Calls the listener whenever the phone has got a network again. Call the returned function to stop listening. */
export function onNetworkBack(listener: () => void): () => void {
  const stop = watch(
    () => device().network,
    (_, before) => {
      if (before === 'none') listener();
    },
  );
  window.addEventListener('online', listener);
  return () => {
    stop();
    window.removeEventListener('online', listener);
  };
}

const questions: Record<PermissionGroup, string> = {
  camera: '使用相机',
  record: '使用麦克风',
  album: '拍摄照片并读取相册',
  location: '获取位置信息',
  notification: '发送通知',
};

/**
 * Resolves with 1 for a granted permission, 0 for a refused one and -1 when the phone cannot tell. A permission that
 * was never requested is requested now.
 */
export async function checkPermission(group: PermissionGroup): Promise<number> {
  recordCall('checkPermission', group);
  const permission = device().permissions[group];
  if (permission !== 'unasked') return { granted: 1, refused: 0, failing: -1 }[permission];
  const granted = await modal({
    title: `允许“Quorvi考研”${questions[group]}？`,
    confirmText: '允许',
    cancelText: '不允许',
  });
  setDevice({ permissions: { [group]: granted ? 'granted' : 'refused' } });
  return granted ? 1 : 0;
}

/** Checks a permission without requesting it. The answer is reactive, so a change in the system's settings shows. */
export const isGranted = (group: PermissionGroup): boolean => device().permissions[group] === 'granted';

/** Opens the app's page in the system's settings; rejects when the phone has no way to do it. */
export async function openAppSettings(): Promise<void> {
  recordCall('openAppSettings');
  if (device().settings === 'failing') return Promise.reject(new PlatformFailure('openAppSettings:fail'));
  void openScreen('系统设置', (answer) => h(AppSettings, { onLeave: () => answer() }));
  return Promise.resolve();
}

/** Rejects when the browser offers no clipboard, or when the student's last tap was too long ago. */
export const writeClipboard = async (text: string): Promise<void> => navigator.clipboard.writeText(text);

export function hideKeyboard(): void {
  if (document.activeElement instanceof HTMLElement) document.activeElement.blur();
}

/** `scale` is needed because a zoomed page also makes the viewport smaller, without any keyboard. */
const keyboardHeight = ({ height, scale }: VisualViewport) => Math.round(window.innerHeight - height * scale);

/**
 * Calls the listener with the keyboard's height in px whenever it changes, and with 0 when the keyboard is closed.
 * Returns the function that stops this.
 */
export function onKeyboardHeight(listener: (height: number) => void): () => void {
  const viewport = window.visualViewport;
  const tell = () => viewport && listener(keyboardHeight(viewport));
  viewport?.addEventListener('resize', tell);
  return () => viewport?.removeEventListener('resize', tell);
}

/**
 * Calls the listener with the height in px that the keyboard covers at the bottom of the page. Returns the function
 * that stops this. The height is less than the keyboard's own if the browser has already moved the page up, as an
 * iPhone does. This was tested only with simulated values, not on a real iPhone.
 */
export function onCoveredFoot(listener: (height: number) => void): () => void {
  const viewport = window.visualViewport;
  const tell = () =>
    viewport && listener(Math.max(0, keyboardHeight(viewport) - Math.round(viewport.offsetTop)));
  viewport?.addEventListener('resize', tell);
  viewport?.addEventListener('scroll', tell);
  return () => {
    viewport?.removeEventListener('resize', tell);
    viewport?.removeEventListener('scroll', tell);
  };
}

/** The colour of the status bar's text: "light" is for dark pages. */
type StatusBarStyle = 'dark' | 'light';

let currentStatusBar: StatusBarStyle = 'dark';

export const statusBarStyle = (): StatusBarStyle => currentStatusBar;

export function setStatusBarStyle(style: StatusBarStyle): void {
  currentStatusBar = style;
  // A web page can set only the bar's background. The browser chooses the text's colour to match it.
  document
    .querySelector('meta[name="theme-color"]')
    ?.setAttribute('content', style === 'light' ? '#000000' : '#f8f8f8');
}
