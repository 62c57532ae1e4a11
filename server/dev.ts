// The service for the dev server, which loads this module and passes it the service's requests and sockets.
import { getRequestListener } from '@hono/node-server';
import { fileURLToPath } from 'node:url';
import { serviceOfEnvironment } from './environment';
import { upgradeTo } from './upgrade';

const service = serviceOfEnvironment(fileURLToPath(new URL('../data/dev', import.meta.url)));

export { isServiceAddress } from './service';
export const answer = getRequestListener(service.fetch);
export const upgrade = upgradeTo(service);
