// What the home tab does for a signed-in student beside showing courses. Failures change nothing, and nobody is told.
import { refreshClientid } from '@/api/clientid';
import { tabDot } from '@/shell';
import { addCidById, getUnReadChatNum } from './homeApi';

const MESSAGES_TAB = 2;

/** Binds this phone to the account, so that messages are pushed to it. */
export async function updateCid(): Promise<void> {
  try {
    const clientid = await refreshClientid();
    if (clientid) await addCidById(clientid);
  } catch (error) {
    console.info('推送客户端未能绑定', error);
  }
}

export async function NoReadMsg(): Promise<void> {
  try {
    tabDot(MESSAGES_TAB, (await getUnReadChatNum()) > 0);
  } catch (error) {
    console.info('未读消息数加载失败', error);
  }
}
