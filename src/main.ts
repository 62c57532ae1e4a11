// The entry: storage first, then the application object, then the shell with the route table.
import { createApp } from 'vue';
import { launchApp } from './app';
import './components/tokens.css';
import { installStore, openStore, withExpiry } from './platform/storage';
import { routes } from './routes';
import { browserAddress, createShell } from './shell';

async function start(): Promise<void> {
  installStore(withExpiry(await openStore()));
  const shell = createShell({ routes, address: browserAddress(), app: launchApp(), animated: true });
  createApp(shell.root).mount('#app');
}

void start();
