// The marks of the messages tab. The red dot shows while the service counts anything unread, and the number of unread
// one-to-one messages takes its place. Every tab asks for both when it shows.
import { number } from '@/api/read';
import { systemUrl } from '@/api/roots';
import { service } from '@/api/service';
import { readUser } from '@/api/user';
import { tabBadge, tabDot } from '@/shell';
import { ref } from 'vue';

const MESSAGES_TAB = 2;

let msgNum = 0;
let latest = 0;
let latestChats = 0;

export const unreadChats = ref(0);

function show(count: number): void {
  msgNum = count;
  tabDot(MESSAGES_TAB, count > 0);
}

/** Asks for the number of unread one-to-one messages. A failure changes nothing. */
export async function countUnreadChats(): Promise<void> {
  const ticket = ++latestChats;
  const toOpenid = readUser().userOpenid;
  try {
    const path = '/api/system/chatDetail/getAllNotRead';
    const count = toOpenid ? number(await service(systemUrl).get(path, { toOpenid, isRead: 1 })) : 0;
    if (ticket !== latestChats || toOpenid !== readUser().userOpenid) return;
    unreadChats.value = count;
    tabBadge(MESSAGES_TAB, count > 0 ? String(count) : '');
  } catch (error) {
    console.info('未读消息数加载失败', error);
  }
}

/** Asks for the count; `justRead` are taken off at once. A failure changes nothing, and a guest has no dot. */
export async function NoReadMsg(justRead = 0): Promise<void> {
  const ticket = ++latest;
  const { userOpenid } = readUser();
  void countUnreadChats();
  if (!userOpenid) return show(0);
  if (justRead) show(msgNum - justRead);
  try {
    const count = await service(systemUrl).get('/api/system/msgCenter/getUnReadChatNum', { userOpenid });
    if (ticket === latest && userOpenid === readUser().userOpenid) show(number(count));
  } catch (error) {
    console.info('未读消息数加载失败', error);
  }
}
