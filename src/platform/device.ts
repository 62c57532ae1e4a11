// The phone itself: what it is, its network, its permissions, its keyboard and its status bar.
import { h } from 'vue';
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

/** Sizes are read when they are asked for: each reading makes the browser lay out the page at once. */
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

/** Only when the phone says so itself. */
export const isOffline = async (): Promise<boolean> =>
  (await networkType().catch(() => 'unknown')) === 'none';

const questions: Record<PermissionGroup, string> = {
  camera: '使用相机',
  record: '使用麦克风',
  album: '拍摄照片并读取相册',
  location: '获取位置信息',
  notification: '发送通知',
};

/** 1 when granted, as the phone's own test answers; asks the student when it was never asked. */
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

/** Never asks. Templates that read it follow what is changed in the system's settings. */
export const isGranted = (group: PermissionGroup): boolean => device().permissions[group] === 'granted';

/** Opens the app's page in the system's settings; rejects when the phone has no way to do it. */
export async function openAppSettings(): Promise<void> {
  recordCall('openAppSettings');
  if (device().settings === 'failing') return Promise.reject(new PlatformFailure('openAppSettings:fail'));
  void openScreen('系统设置', (answer) => h(AppSettings, { onLeave: () => answer() }));
  return Promise.resolve();
}

/** Rejects where the browser has no clipboard, or the tap lies too far back. */
export const writeClipboard = async (text: string): Promise<void> => navigator.clipboard.writeText(text);

export function hideKeyboard(): void {
  if (document.activeElement instanceof HTMLElement) document.activeElement.blur();
}

/** Zoomed in, the viewport shows less of the page without any keyboard. */
const keyboardHeight = ({ height, scale }: VisualViewport) => Math.round(window.innerHeight - height * scale);

/** Tells the keyboard's height in px each time it changes, 0 when it is gone; returns the function that ends this. */
export function onKeyboardHeight(listener: (height: number) => void): () => void {
  const viewport = window.visualViewport;
  const tell = () => viewport && listener(keyboardHeight(viewport));
  viewport?.addEventListener('resize', tell);
  return () => viewport?.removeEventListener('resize', tell);
}

/**
 * Tells how many px of the page's foot the keyboard covers; returns the function that ends this. That is less than the
 * keyboard's height where the browser has moved the page up by itself, as an iPhone does. (This was tried with simulated
 * values only, not on a real iPhone.)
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

/** "light" text suits a dark page. */
type StatusBarStyle = 'dark' | 'light';

let currentStatusBar: StatusBarStyle = 'dark';

export const statusBarStyle = (): StatusBarStyle => currentStatusBar;

export function setStatusBarStyle(style: StatusBarStyle): void {
  currentStatusBar = style;
  // Browsers choose the text by the colour behind it.
  document
    .querySelector('meta[name="theme-color"]')
    ?.setAttribute('content', style === 'light' ? '#000000' : '#f8f8f8');
}
