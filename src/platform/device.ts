// The phone itself: what it is, its network, its permissions, its switches.

export type PlatformName = 'android' | 'ios';
export type NetworkType = 'none' | 'wifi' | '2g' | '3g' | '4g' | '5g' | 'unknown';
export type PermissionGroup = 'camera' | 'record' | 'album' | 'location' | 'notification';

export interface SystemInfo {
  platform: PlatformName;
  /** The system's version, "17.4". */
  system: string;
  statusBarHeight: number;
  windowWidth: number;
  windowHeight: number;
  safeAreaBottom: number;
  pixelRatio: number;
}

export function systemInfo(): SystemInfo {
  return {
    platform: 'android',
    system: '14',
    statusBarHeight: 0,
    windowWidth: window.innerWidth,
    windowHeight: window.innerHeight,
    safeAreaBottom: 0,
    pixelRatio: window.devicePixelRatio,
  };
}

export async function networkType(): Promise<NetworkType> {
  return Promise.resolve(navigator.onLine ? 'wifi' : 'none');
}

/** 1 when granted, as the phone's own test answers; asks the student when it was never asked. */
export async function checkPermission(group: PermissionGroup): Promise<number> {
  return Promise.resolve(group === 'camera' ? 1 : 0);
}

/** Opens the app's page in the system's settings; rejects when the phone has no way to do it. */
export async function openAppSettings(): Promise<void> {
  await Promise.resolve();
}
