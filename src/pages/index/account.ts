// What the home tab does for a signed-in student beside showing courses. Failures change nothing, and nobody is told.
import { refreshClientid } from '@/api/clientid';
import { addCidById } from './homeApi';

/** Binds this phone to the account, so that messages are pushed to it. */
export async function updateCid(): Promise<void> {
  try {
    const clientid = await refreshClientid();
    if (clientid) await addCidById(clientid);
  } catch (error) {
    console.info('推送客户端未能绑定', error);
  }
}
