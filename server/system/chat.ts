// One-to-one conversations: each message is stored, and reaches the other party at once when they are connected.
import type { Json } from '@/api/read';
import { refuse } from '../call';
import { kind, type Stored } from '../records';
import { hearing } from '../sockets';

interface ChatMessage extends Stored {
  sessionIds: string;
  fromOpenid: string;
  fromName: string;
  fromCid: string;
  toOpenid: string;
  toName: string;
  toCid: string;
  /** 1 text, 2 picture, 3 essay, 4 recording. */
  type: number;
  content: string;
  /** 1 unread, 2 read, 3 revoked. */
  isRead: number;
  chatClass: number;
  createTimer: number;
  remarks: Json;
}

export const chatMessages = kind<ChatMessage>('chatMessage');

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
