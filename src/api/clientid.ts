import { getClientInfo } from '@/platform/push';
import { storage } from '@/platform/storage';

/** Asks the push service for this phone's id, stores it, also an empty one, and gives it. */
export async function refreshClientid(): Promise<string> {
  const { clientid } = await getClientInfo();
  storage.set('clientid', clientid);
  return clientid;
}
