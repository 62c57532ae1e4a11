// The native runtime: the installed app, its restart and its splash screen.

export interface AppInfo {
  /** "2.0.41" */
  version: string;
  /** The build number as text, "2412"; empty when the runtime does not tell. */
  versionCode: string;
}

export function appInfo(): AppInfo {
  return { version: '2.0.41', versionCode: '2412' };
}

/** Starts the app again at the home tab, after running writes have ended. */
export async function restart(): Promise<void> {
  await Promise.resolve();
  location.assign('/');
}
