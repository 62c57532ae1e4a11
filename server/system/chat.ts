// One-to-one conversations between any two accounts. Their messages arrive over the socket in chatSocket.ts.
import { randomUUID } from 'node:crypto';
import { messageType, REVOKED, UNREAD, type Remarks } from '@/features/chat/conversations';
import { accounts, isStaff, type Account } from '../accounts';
import { calls, refuse, type Call } from '../call';
import {
  described,
  lastArrival,
  markAllRead,
  partFrom,
  refuseClosed,
  type Message,
  type Session,
} from '../chat/conversations';
import { historyPage, markRead, revoke } from '../chat/messages';
import { counted, kind } from '../records';
import { sampleChatMessages, sampleChatSessions } from '../samples/chat/conversations';
import { timeText } from '../time';

export interface ChatMessage extends Message {
  fromCid: string;
  toCid: string;
  chatClass: number;
  remarks: Remarks;
}

/** Each of the two parties has a record of their own, with the same `sessionIds`. */
export interface ChatSession extends Session {
  /** The id of the last message at the time when the user deleted the conversation. A later message brings it back. */
  removedAt?: number;
}

export const chatMessages = counted(
  kind<ChatMessage>('chatMessage', sampleChatMessages, [
    'sessionIds',
    ['sessionIds', 'fromOpenid', 'createTimer'],
    ['sessionIds', 'arrivedAt'],
    ['toOpenid', 'isRead', 'sessionIds'],
    ['toOpenid', 'type'],
  ]),
);
const chatSessions = kind<ChatSession>('chatSession', sampleChatSessions, ['fromOpenid']);

/** An account's conversations in the order of their last messages, with the time of those in ms. */
export function chatsOf(call: Call, fromOpenid: string) {
  const messages = call.records(chatMessages);
  return call
    .records(chatSessions)
    .where({ fromOpenid })
    .filter(({ sessionIds, removedAt = -1 }) => {
      const [last] = messages.pick({ sessionIds }, [], 1);
      return (last?.id ?? 0) > removedAt;
    })
    .map((session) => ({ session, at: lastArrival(messages, session) }))
    .sort((one, other) => other.at - one.at);
}

/** A conversation as it is sent to the app. */
export const shownChat = (call: Call, { removedAt, ...session }: ChatSession) =>
  described(call, call.records(chatMessages), session);

/** The caller's record of the conversation that `sessionIds` names. Only its two parties have one. */
export function ownSession(call: Call): ChatSession {
  const sessions = call.records(chatSessions);
  const sessionIds = call.text('sessionIds');
  const own = sessions.find({ fromOpenid: call.account.userOpenid, sessionIds });
  return own ?? (sessions.find({ sessionIds }) ? refuse('没有权限', 403) : refuseClosed());
}

/** Whether the caller was sent the card of this fine job, and it was not revoked. */
export const holdsCard = (call: Call, jobId: number): boolean =>
  call.caller !== undefined &&
  call
    .records(chatMessages)
    .where({ toOpenid: call.caller.userOpenid, type: messageType.job, content: String(jobId) })
    .some(({ isRead }) => isRead !== REVOKED);

/**
 * Call this before an account is deleted. The others keep what they have written to it, and also what a member of staff has
 * written to them. A student's own words go with her account.
 */
export function leaveChats(call: Call, account: Account): void {
  for (const session of call.records(chatSessions).where({ toOpenid: account.userOpenid }))
    if (partFrom(call, call.records(chatMessages), session, isStaff(account)))
      call.records(chatSessions).change(session.id, { toOpenid: '' });
}

const pairOf = (call: Call) => ({ fromOpenid: call.owner('fromOpenid'), toOpenid: call.text('toOpenid') });

function begin(call: Call): ChatSession {
  const { fromOpenid, toOpenid } = pairOf(call);
  if (fromOpenid === toOpenid) refuse('不能对自己发起会话！', 400);
  if (!call.records(accounts).find({ userOpenid: toOpenid })) refuse('该用户不存在', 404);
  const shared = { sessionIds: randomUUID(), createTime: timeText(call.now) };
  // The other party's list shows the conversation from its first message on.
  call.records(chatSessions).add({ ...shared, fromOpenid: toOpenid, toOpenid: fromOpenid, removedAt: 0 });
  return call.records(chatSessions).add({ ...shared, fromOpenid, toOpenid });
}

export default calls({
  'GET /api/system/chatSession/pageByFrom/:page/:size': (call) => {
    const { records, ...paging } = call.page(chatsOf(call, call.owner('fromOpenid')));
    return { ...paging, records: records.map(({ session }) => shownChat(call, session)) };
  },

  'GET /api/system/chatSession/getFromToSession': (call) =>
    shownChat(call, call.records(chatSessions).find(pairOf(call)) ?? refuse('会话不存在', 404)),

  'POST /api/system/chatSession/add': (call) =>
    (call.records(chatSessions).find(pairOf(call)) ?? begin(call)).sessionIds,

  'DELETE /api/system/chatSession/removeById/:id': (call) => {
    const { id, sessionIds, fromOpenid } =
      call.records(chatSessions).get(call.number('id')) ?? refuse('会话不存在', 404);
    call.mustOwn(fromOpenid);
    const messages = call.records(chatMessages);
    // Otherwise the unread number would count messages that no list leads to.
    markAllRead(messages, { sessionIds, toOpenid: fromOpenid });
    return !!call.records(chatSessions).change(id, { removedAt: messages.find({ sessionIds })?.id ?? 0 });
  },

  'GET /api/system/chatDetail/pageByIds/:page/:size': (call) =>
    historyPage(call, call.records(chatMessages), ownSession(call).sessionIds),

  'POST /api/system/chatDetail/updateDetailById': (call) => markRead(call, call.records(chatMessages)),

  'GET /api/system/chatDetail/revokes': (call) =>
    revoke(call, call.records(chatMessages), ownSession(call).sessionIds),

  'GET /api/system/chatDetail/getAllNotRead': (call) =>
    call.records(chatMessages).count({ toOpenid: call.owner('toOpenid'), isRead: UNREAD }),
});
