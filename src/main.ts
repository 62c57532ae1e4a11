// The entry: storage first, then the application object, then the shell with the route table.
import { createApp } from 'vue';
import { launchApp } from './app';
import './components/tokens.css';
import { dropStraySecondTaps } from './platform/doubleTap';
import { beforeRestart } from './platform/runtime';
import { installStore, openStore, withExpiry } from './platform/storage';
import { routes } from './routes';
import { browserAddress, closeSplash, createShell } from './shell';

/**
 * A computer shows a phone with the app inside. The screen decides and not the window, which may get any other size while
 * the app runs.
 */
const isDesk = window.parent === window && Math.min(screen.width, screen.height) >= 600;

async function startApp(): Promise<void> {
  installStore(withExpiry(await openStore()));
  const shell = createShell({ routes, address: browserAddress(), app: launchApp(), animated: true });
  beforeRestart(shell.rewind);
  createApp(shell.root).mount('#app');
  dropStraySecondTaps();
  // Safari draws a button as pressed only where somebody listens to touches.
  document.body.addEventListener('touchstart', () => undefined, { passive: true });
  // On a computer, the app runs in the phone frame.
  if (window.parent !== window) void import('./components/layout/dragByMouse');
  // The first page has the network to itself.
  setTimeout(fetchPictures, 2000);
  setTimeout(sendWaiting, 2000);
}

function fetchPictures(): void {
  import('./app/picturesAtHand').then(
    ({ keepPicturesAtHand }) => keepPicturesAtHand(),
    () => console.info('Icons are fetched as pages need them.'),
  );
}

function sendWaiting(): void {
  import('./app/sendWaiting').then(
    (waiting) => waiting.sendWaiting(),
    () => console.info('Receipts and study time are sent at the next start.'),
  );
}

async function startDesk(): Promise<void> {
  const { default: PhoneFrame } = await import('./shell/PhoneFrame.vue');
  createApp(PhoneFrame).mount('#app');
  // The framed app brings its own.
  closeSplash();
}

void (isDesk ? startDesk() : startApp());
