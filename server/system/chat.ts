// One-to-one conversations: each message is stored, and reaches the other party at once when they are connected.
import type { Json } from '@/api/read';
import { calls, refuse, type Call } from '../call';
import { described, latestFirst, type Message, type Session } from '../conversations';
import { kind } from '../records';
import { sampleChatMessages, sampleChatSessions } from '../samples/conversations';
import { hearing } from '../sockets';

export interface ChatMessage extends Message {
  fromCid: string;
  toCid: string;
  chatClass: number;
  remarks: Json;
}

/** Each of the two parties has a record of their own, with the same `sessionIds`. */
export interface ChatSession extends Session {
  /** The id of the last message when it was taken off the list: a later one brings it back. */
  removedAt?: number;
}

export const chatMessages = kind<ChatMessage>('chatMessage', sampleChatMessages, ['sessionIds', 'toOpenid']);
const chatSessions = kind<ChatSession>('chatSession', sampleChatSessions, ['fromOpenid']);

const lastMessage = (call: Call, { sessionIds }: Session) => call.records(chatMessages).find({ sessionIds });

export const chatsOf = (call: Call, fromOpenid: string) =>
  call
    .records(chatSessions)
    .where({ fromOpenid })
    .flatMap(({ removedAt = -1, ...session }) => {
      const last = lastMessage(call, session);
      return (last?.id ?? 0) > removedAt ? [described(call, session, last)] : [];
    })
    .sort(latestFirst);

export default calls({
  'GET /api/system/chatSession/pageByFrom/:page/:size': (call) =>
    call.page(chatsOf(call, call.owner('fromOpenid'))),

  'DELETE /api/system/chatSession/removeById/:id': (call) => {
    const session = call.records(chatSessions).get(call.number('id')) ?? refuse('会话不存在', 404);
    if (session.fromOpenid !== call.account.userOpenid) refuse('没有权限', 403);
    return !!call
      .records(chatSessions)
      .change(session.id, { removedAt: lastMessage(call, session)?.id ?? 0 });
  },
});

export const sockets = hearing({
  '/websocket/:openid': (call, _, line) => {
    const message = call.records(chatMessages).add({
      sessionIds: call.text('sessionIds'),
      fromOpenid: call.account.userOpenid,
      fromName: call.account.nickName,
      fromCid: call.text('fromCid'),
      toOpenid: call.text('toOpenid') || refuse('没有收信人'),
      toName: call.text('toName'),
      toCid: call.text('toCid'),
      type: call.number('type'),
      content: call.text('content') || refuse('消息为空'),
      isRead: 1,
      chatClass: 1,
      createTimer: call.number('createTimer'),
      remarks: call.record('remarks'),
    });
    line.tell(message.toOpenid, JSON.stringify(message));
  },
});
