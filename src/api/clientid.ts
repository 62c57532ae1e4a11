import { getClientInfo } from '@/platform/push';
import { storage } from '@/platform/storage';

/** Fetches this phone's id from the push service, stores it even if it is empty, and returns it. */
export async function refreshClientid(): Promise<string> {
  const { clientid } = await getClientInfo();
  storage.set('clientid', clientid);
  return clientid;
}
