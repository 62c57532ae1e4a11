// One conversation's messages with their history and their read marks. A panel that turns to another conversation
// starts a new thread, so a late response can only land in the old one.
import { loadFailure, type LoadFailure } from '@/api/loaded';
import { computed, ref, shallowRef } from 'vue';
import { READ, REVOKED, UNREAD, type Message } from '../conversations';
import { MESSAGES_SIZE } from '../conversationsApi';
import type { Conversation, ShownMessage } from './conversation';
import { messageList } from './messageList';

const byTime = (records: Message[]) =>
  records.toSorted((a, b) => a.createTimer - b.createTimer || a.id - b.id);

export type Thread = ReturnType<typeof startThread>;

/** Nothing is marked as read unless `isOnScreen` says so. */
export function startThread(conversation: Conversation, isOnScreen: () => boolean) {
  const isOwn = ({ fromOpenid }: Message) => fromOpenid === conversation.session.fromOpenid;
  const list = messageList(
    // The other party loses its id when its account is deleted.
    (message) => conversation.specialKey?.(message) ?? `${message.createTimer}_${isOwn(message)}`,
  );
  const isLoaded = ref(false);
  const hasEarlier = ref(false);
  /** The failure of the last attempt to read the newest messages. */
  const failure = shallowRef<LoadFailure>();
  /** Why the conversation cannot go on, for example because the other party's account was deleted. */
  const closedBecause = computed(() => {
    if (failure.value?.recovery === 'none') return failure.value.because;
    const isAlone = list.stored.value.some(({ fromOpenid, toOpenid }) => !fromOpenid || !toOpenid);
    return isAlone ? '对方已注销账号，对话已关闭' : undefined;
  });
  let lastRead: Promise<unknown> = Promise.resolve();

  const isUnread = ({ isRead, toOpenid }: Message) =>
    isRead === UNREAD && toOpenid === conversation.session.fromOpenid;

  /** Reads of the history take turns, because each builds on the one before. */
  function inTurn(read: () => Promise<unknown>): Promise<unknown> {
    const done = lastRead.then(read);
    // The caller handles the failure.
    lastRead = done.catch(() => undefined);
    return done;
  }

  /** A message that is not in the list yet stays new until the reader has it on the screen. */
  const asNew = (message: Message): ShownMessage =>
    list.find(message) ? message : { ...message, isNew: isUnread(message) };

  async function markRead(some: ShownMessage[]): Promise<void> {
    const unread = some.filter((message) => isUnread(message) && !message.isNew);
    if (unread.length === 0 || !isOnScreen()) return;
    list.change(unread, () => ({ isRead: READ }));
    try {
      await conversation.markRead(unread);
    } catch (error) {
      console.info('消息未能标为已读', error);
      list.change(unread, ({ isRead }) => (isRead === READ ? { isRead: UNREAD } : {}));
    }
  }

  /** Gives the messages that it has put in front, as they came. */
  async function readEarlier(): Promise<Message[]> {
    const oldest = Math.min(...list.stored.value.map(({ id }) => id));
    // Pages are counted from the newest message, so they shift with every new one.
    let page = Math.floor(list.all.value.filter(({ id }) => id >= oldest).length / MESSAGES_SIZE);
    let earlier: Message[] = [];
    while (hasEarlier.value && earlier.length === 0) {
      const { records, pages } = await conversation.page(++page);
      earlier = byTime(records.filter(({ id }) => id < oldest));
      hasEarlier.value = page < pages;
    }
    list.merge(earlier, 'earlier');
    void markRead(list.stored.value);
    return earlier;
  }

  /** The first time this reads one page. Later it reads on until it meets a message that the history gave before. */
  async function readNewest(): Promise<void> {
    const known = new Set(list.stored.value.map(({ id }) => id));
    const doubtful = list.all.value.filter(({ delivery }) => delivery === 'unconfirmed');
    let batch: Message[] = [];
    for (let page = 1, goesOn = true; goesOn; page += 1) {
      const { records, pages } = await conversation.page(page);
      batch = [...byTime(records), ...batch];
      if (!isLoaded.value) hasEarlier.value = page < pages;
      goesOn = isLoaded.value && page < pages && !records.some(({ id }) => known.has(id));
    }
    list.merge(isLoaded.value ? batch.map(asNew) : batch, 'newest');
    list.change(doubtful, ({ delivery }) => (delivery ? { delivery: 'unsent' } : {}));
    const isFirst = !isLoaded.value;
    isLoaded.value = true;
    void markRead(list.stored.value);
    if (isFirst) await readAllUnread(batch);
  }

  /** Unread messages that stayed on an earlier page would keep the conversation unread after the reader has left. */
  async function readAllUnread(page: Message[]): Promise<void> {
    const oldest = page.find(({ isRead }) => isRead !== REVOKED);
    if (hasEarlier.value && (!oldest || isUnread(oldest))) await readAllUnread(await readEarlier());
  }

  const catchUp = () =>
    inTurn(readNewest).then(
      () => void (failure.value = undefined),
      (error: unknown) => void (failure.value = loadFailure(error, '消息加载失败，请重试')),
    );

  return {
    ...list,
    isLoaded,
    hasEarlier,
    failure,
    closedBecause,
    isUnread,
    asNew,
    markRead,
    catchUp,
    loadEarlier: () => inTurn(readEarlier),
  };
}
