// The list of the message centre under its filter, and the actions that mark its rows as read or delete them. Each action
// also updates the red dot of the tab.
import { usePagedList } from '@/api/pages';
import { isSignedIn } from '@/api/user';
import { checkLogin } from '@/components/actions/checkLogin';
import { useAction } from '@/components/actions/useAction';
import { deleteChat } from '@/features/chat/oneToOneApi';
import { NoReadMsg } from '@/features/chat/unread';
import { modal } from '@/platform/dialogs';
import { computed, ref } from 'vue';
import { asRead, isUnread, keyOf, type MessageCenterItem } from './messageItems';
import {
  fetchAnswerChats,
  fetchChats,
  fetchMerged,
  fetchNotices,
  hideNotice,
  markFilterRead,
  markNoticeRead,
  MERGED_SIZE,
  PAGE_SIZE,
  type MsgType,
  type SourcePages,
} from './messagesApi';

export function useMessages() {
  const msgType = ref<MsgType>('all');
  let known: SourcePages = { msgPages: 1, ansPages: 1 };

  async function mergedPage(page: number) {
    const { records, sourcePages } = await fetchMerged(page, known);
    known = sourcePages;
    return { records, pages: Math.max(known.msgPages, known.ansPages) };
  }

  const lists = {
    all: usePagedList(mergedPage, { keyOf, size: MERGED_SIZE }),
    systemChat: usePagedList(fetchNotices, { keyOf, size: PAGE_SIZE }),
    jobChat: usePagedList(fetchChats, { keyOf, size: PAGE_SIZE }),
    answerChat: usePagedList(fetchAnswerChats, { keyOf, size: PAGE_SIZE }),
  };
  const list = computed(() => lists[msgType.value]);

  async function open(filter: MsgType): Promise<void> {
    msgType.value = filter;
    if (isSignedIn()) await list.value.open();
  }

  function showAsRead(isMeant: (item: MessageCenterItem) => boolean): void {
    const { items, state, refresh } = list.value;
    items.value = items.value.map((item) => (isMeant(item) ? asRead(item) : item));
    // A response that is in flight may still show these rows as unread.
    if (state.value.phase === 'loading' && state.value.anew) void refresh();
  }

  /** For a conversation only the row changes, because the chat page tells the service what was read. */
  async function markRead(item: MessageCenterItem): Promise<void> {
    if (!isUnread(item)) return;
    try {
      if (item.kind === 'notice') await markNoticeRead(item.notice.id);
    } catch (failure) {
      return console.info('消息未能标为已读', failure);
    }
    showAsRead((other) => keyOf(other) === keyOf(item));
    if (item.kind === 'notice') void NoReadMsg(1);
  }

  const recheck = () => Promise.all([list.value.refresh(), NoReadMsg()]);

  const { run: sendAllRead } = useAction(
    async (filter: MsgType) => {
      await markFilterRead(filter);
      void NoReadMsg();
      // Another filter may show some of these rows by now, and others that are still unread.
      if (filter === msgType.value) showAsRead(() => true);
      else void list.value.refresh();
    },
    { failed: '操作失败，请稍后再试！', recheck },
  );

  async function markAllRead(): Promise<void> {
    if (checkLogin()) await sendAllRead(msgType.value);
  }

  const { run: sendRemoval } = useAction(
    async (item: MessageCenterItem) => {
      await (item.kind === 'notice' ? hideNotice(item.notice.id) : deleteChat(item.session.id));
      list.value.remove(item);
      await NoReadMsg(Number(isUnread(item)));
    },
    { failed: '删除失败，请稍后再试！', key: keyOf, recheck },
  );

  async function remove(item: MessageCenterItem): Promise<void> {
    if (await modal({ title: '提示', content: '确认删除该消息吗？' })) await sendRemoval(item);
  }

  return { msgType, list, open, markRead, markAllRead, remove };
}
