// The requests on one-to-one conversations and on their messages.
import { readPage } from '@/api/pages';
import { flag, maybe, shape, text } from '@/api/read';
import { systemUrl } from '@/api/roots';
import { service } from '@/api/service';
import { asOwner, currentOwner } from '@/api/user';
import { storage } from '@/platform/storage';
import { READ, readMessage, readSession, type Message, type Session } from './conversations';
import { MESSAGES_SIZE, repeatable, ownSide } from './conversationsApi';

const system = service(systemUrl);
const sessions = '/api/system/chatSession';
const messages = '/api/system/chatDetail';

/** `cid` is the account's push client id. */
const readPartner = shape({ userOpenid: text, nickName: text, avatar: text, cid: text });
export type Partner = ReturnType<typeof readPartner>;

/**
 * The id becomes part of the path, so it is encoded. The result is undefined when there is no such
 * account, and `findOrAddChat` then adds no conversation.
 */
export const findPartner = async (openid: string): Promise<Partner | undefined> =>
  maybe(readPartner)(
    await system.get(`/api/sys/user/getCidByOpenid/${encodeURIComponent(openid)}`, {}, asOwner()),
  );

/** Any code but 200 means that the two accounts have no conversation yet. */
export async function findChat(toOpenid: string): Promise<Session | undefined> {
  const pair = { fromOpenid: currentOwner(), toOpenid };
  // `reply` hands over the code together with the data, so a missing conversation can be told from
  // a found one without an error.
  const { code, data } = await system.reply('get', `${sessions}/getFromToSession`, pair, asOwner());
  return code === 200 ? maybe(readSession)(data) : undefined;
}

/** The service keeps one conversation for each pair, so a retry gets the same one. */
export async function addChat({ userOpenid, nickName, avatar, cid }: Partner): Promise<Session> {
  const other = { toOpenid: userOpenid, toName: nickName, toAvatar: avatar, toCid: cid };
  // The signed-in account is the "from" side and the partner the "to" side. Without a stored push
  // client id, `fromCid` is an empty string.
  const session = { ...ownSide(), fromCid: storage.get('clientid') ?? '', ...other };
  const sessionIds = await system.post(`${sessions}/add`, session, {
    ...asOwner(),
    // An empty key is not accepted, since the messages of the conversation are requested by it.
    accepts: (key) => !!text(key),
  });
  // The service answers with the key alone, so the session is put together from the fields that
  // were sent and that key.
  return readSession({ ...session, sessionIds });
}

export const fetchChatPage = async (page: number, size: number) =>
  readPage(
    await system.get(`${sessions}/pageByFrom/${page}/${size}`, { fromOpenid: currentOwner() }, asOwner()),
    readSession,
  );

/**
 * Takes the numeric `id` of the conversation's record, not the `sessionIds` by which its messages
 * are found.
 */
export const deleteChat = (id: number) => system.delete(`${sessions}/removeById/${id}`, {}, asOwner());

export const fetchChatMessages = async (page: number, sessionIds: string) =>
  readPage(
    await system.get(`${messages}/pageByIds/${page}/${MESSAGES_SIZE}`, { sessionIds }, repeatable()),
    readMessage,
  );

/**
 * Sends whole messages, not just their ids. They are copies with `isRead` replaced, so the
 * caller's objects stay as they were.
 */
export const markChatRead = (unread: Message[]) =>
  system.post(
    `${messages}/updateDetailById`,
    unread.map((message) => ({ ...message, isRead: READ })),
    asOwner(),
  );

/**
 * A message is named by its conversation and its `createTimer`, not by its `id`. The result is the
 * service's own yes or no.
 */
export const revokeChatMessage = async ({ sessionIds, createTimer }: Message): Promise<boolean> =>
  flag(await system.get(`${messages}/revokes`, { sessionIds, createTimer }, asOwner()));
