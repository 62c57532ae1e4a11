import { systemUrl } from './roots';
import { service } from './service';

/** Whether the service answers a small request that changes nothing. It gives up after 8 seconds. */
export const isReachable = (): Promise<boolean> =>
  service(systemUrl, { login: false })
    .get('/api/noToken/config/getById/13', {}, { timeout: 8000 })
    .then(
      () => true,
      () => false,
    );
