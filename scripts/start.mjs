// `npm start`: the app and the local service on one port. Installs and builds first what is missing or has changed.
import { build } from './build.mjs';
import { install } from './install.mjs';

await install();
await build();
await import('../dist/server/main.js');
