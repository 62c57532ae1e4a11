// The entry: storage first, then the application object, then the shell with the route table.
import { createApp } from 'vue';
import { launchApp } from './app';
import './components/tokens.css';
import { dropStraySecondTaps } from './platform/doubleTap';
import { beforeRestart } from './platform/runtime';
import { installStore, openStore, withExpiry } from './platform/storage';
import { routes } from './routes';
import { browserAddress, createShell } from './shell';

/** A wide window is no phone: it shows one, with the app inside. */
const isDesk = window.parent === window && matchMedia('(min-width: 700px) and (min-height: 600px)').matches;

async function startApp(): Promise<void> {
  installStore(withExpiry(await openStore()));
  const shell = createShell({ routes, address: browserAddress(), app: launchApp(), animated: true });
  beforeRestart(shell.rewind);
  createApp(shell.root).mount('#app');
  dropStraySecondTaps();
  // Safari draws a button as pressed only where somebody listens to touches.
  document.body.addEventListener('touchstart', () => undefined, { passive: true });
  // The first page has the network to itself.
  setTimeout(fetchPictures, 2000);
}

function fetchPictures(): void {
  import('./app/picturesAtHand').then(
    ({ keepPicturesAtHand }) => keepPicturesAtHand(),
    () => console.info('Icons are fetched as pages need them.'),
  );
}

async function startDesk(): Promise<void> {
  const { default: PhoneFrame } = await import('./shell/PhoneFrame.vue');
  createApp(PhoneFrame).mount('#app');
}

void (isDesk ? startDesk() : startApp());
