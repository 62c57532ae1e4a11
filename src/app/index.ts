// The application object: what happens as the app starts, comes to the front and leaves the screen.
import { loginChanged } from '@/api/user';
import { clearNotifications, setBadge } from '@/platform/push';
import { storage } from '@/platform/storage';
import { globalData, type AppLifecycle } from '@/shell';
import { checkNetworkOnResume } from './network';
import { pushClient } from './pushClient';
import { checkForUpdate } from './updateCheck';

/** Starts the app, before its first page; hand the result to the shell. */
export function launchApp(): Required<AppLifecycle> {
  console.info('App Launch');
  let coldLaunch = true;
  void pushClient.getClient();
  pushClient.init();
  // Another window may sign in or out. It writes "user" after "token", so that key marks a complete change.
  storage.onChange((key) => key === 'user' && loginChanged());

  return {
    onShow() {
      console.info('App Show');
      // The home page checks the network itself until its first check has succeeded.
      if (!coldLaunch && globalData.netGatePassed) void checkNetworkOnResume();
      coldLaunch = false;
      clearNotifications();
      setBadge(0);
      void checkForUpdate();
    },
    onHide: () => console.info('App Hide'),
  };
}
