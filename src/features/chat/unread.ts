// The red dot of the messages tab: it shows while the service counts anything unread.
import { number } from '@/api/read';
import { systemUrl } from '@/api/roots';
import { service } from '@/api/service';
import { readUser } from '@/api/user';
import { tabDot } from '@/shell';

const MESSAGES_TAB = 2;

let msgNum = 0;
let latest = 0;

function show(count: number): void {
  msgNum = count;
  tabDot(MESSAGES_TAB, count > 0);
}

/** Asks for the count; `justRead` are taken off at once. A failure changes nothing, and a guest has no dot. */
export async function NoReadMsg(justRead = 0): Promise<void> {
  const ticket = ++latest;
  const { userOpenid } = readUser();
  if (!userOpenid) return show(0);
  if (justRead) show(msgNum - justRead);
  try {
    const count = await service(systemUrl).get('/api/system/msgCenter/getUnReadChatNum', { userOpenid });
    if (ticket === latest && userOpenid === readUser().userOpenid) show(number(count));
  } catch (error) {
    console.info('未读消息数加载失败', error);
  }
}
