// Wraps the request of a list, so that a failure shows the page's own text instead of the service's.
import { lacksLogin, LOGIN_EXPIRED, Refusal } from '@/api/refusal';
import { currentOwner } from '@/api/user';

export async function listRequest<Page>(
  ask: () => Promise<Page>,
  texts: { guest: string; failed: string },
): Promise<Page> {
  if (!currentOwner()) throw new Refusal(texts.guest, { code: LOGIN_EXPIRED });
  try {
    return await ask();
  } catch (failure) {
    if (lacksLogin(failure)) throw failure;
    throw new Error(texts.failed, { cause: failure });
  }
}
