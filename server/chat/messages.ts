// The rules for messages between two people. One-to-one conversations and those with tutors share them.
import { list, number, record } from '@/api/read';
import {
  HELPFUL,
  LONGEST_MESSAGE,
  messageType,
  NOT_HELPFUL,
  READ,
  REVOKE_WITHIN,
  REVOKED,
  tooLongMessage,
  UNREAD,
  type Remarks,
} from '@/features/chat/conversations';
import { accounts } from '../accounts';
import { refuse, type Call } from '../call';
import { asSent, markAllRead, type Message, type MessageRecords } from './conversations';
import type { Records } from '../records';
import type { Line } from '../sockets';
import { ownUpload } from '../system/uploads';

const LONGEST_RECORDING = 60;

export interface Said {
  type: number;
  content: string;
  remarks: Remarks;
}

/** What somebody has written or, for a picture or a recording, its address. */
export function writtenIn(call: Call): string {
  const content = call.text('content') || refuse('消息为空', 400);
  return content.length > LONGEST_MESSAGE ? refuse(tooLongMessage, 413) : content;
}

/** The text, picture or recording of a frame. Others will fetch a file, so it must be the sender's own upload. */
export function saidIn(call: Call): Said {
  const type = call.number('type');
  const content = writtenIn(call);
  const isUpload = (of: string) => ownUpload(call, content)?.type.startsWith(of);
  if (type === messageType.text || (type === messageType.picture && isUpload('image/')))
    return { type, content, remarks: {} };
  if (type !== messageType.voice || !isUpload('audio/')) refuse('消息无效', 400);
  const seconds = Math.round(number(call.record('remarks').speechLen));
  return { type, content, remarks: { speechLen: Math.min(LONGEST_RECORDING, Math.max(1, seconds)) } };
}

/** A number of ms that a clock can show, however wrong the sender's clock is. */
function sentTime(call: Call): number {
  const time = call.number('createTimer');
  return time && !Number.isNaN(new Date(time).getTime()) ? time : refuse('消息缺少时间', 400);
}

/** Everything about a new message except what it says. The sender comes from the login, never from the frame. */
export function envelope(call: Call, sessionIds: string, toOpenid: string) {
  const receiver = call.records(accounts).find({ userOpenid: toOpenid }) ?? refuse('该用户不存在', 404);
  return {
    sessionIds,
    fromOpenid: call.account.userOpenid,
    fromName: call.account.nickName,
    toOpenid,
    toName: receiver.nickName,
    isRead: UNREAD,
    createTimer: sentTime(call),
    arrivedAt: call.now.getTime(),
  };
}

/**
 * Stores a message once and passes it on with its id. The sender's phones get it too: that confirms it on the phone
 * that sent it, and shows it on the others.
 */
export function relay<Own extends Message>(
  records: MessageRecords & Pick<Records<Own>, 'add'>,
  line: Line,
  message: Omit<Own, 'id'> & Omit<Message, 'id'>,
): void {
  const { sessionIds, fromOpenid, toOpenid, createTimer } = message;
  const known = records.find({ sessionIds, fromOpenid, createTimer });
  if (known) return line.send(JSON.stringify(asSent(known)));
  // A user who writes a message has read the earlier ones.
  markAllRead(records, { sessionIds, toOpenid: fromOpenid });
  const frame = JSON.stringify(records.add(message));
  line.tell(toOpenid, frame);
  line.tell(fromOpenid, frame);
}

/** Page 1 holds the messages that arrived last. A revoked message keeps its place, so that the pages do not shift. */
export function historyPage(call: Call, messages: MessageRecords, sessionIds: string) {
  const { records, ...paging } = call.pageOf(messages, { sessionIds });
  return { ...paging, records: records.map(asSent) };
}

/** Marks the listed messages as read. Only their ids are used, whatever else the request says about them. */
export function markRead(call: Call, records: MessageRecords): boolean {
  for (const mark of list(call.body).map(record)) {
    const message = records.get(number(mark.id));
    if (message?.toOpenid !== call.account.userOpenid) return refuse('没有权限', 403);
    if (message.isRead === UNREAD) records.change(message.id, { isRead: READ });
  }
  return true;
}

/** Whether the caller found an AI's answer helpful. Any other kind of message is refused. */
export function sentHelpfulness(call: Call, isAiAnswer: boolean): number {
  const ifRight = call.number('ifRight');
  return isAiAnswer && [HELPFUL, NOT_HELPFUL].includes(ifRight) ? ifRight : refuse('无法评价这条消息', 400);
}

/** The time limit counts from the arrival, because the sender controls `createTimer`. A retry succeeds again. */
export function revoke(call: Call, records: MessageRecords, sessionIds: string): boolean {
  const createTimer = call.number('createTimer');
  const message = records.find({ sessionIds, fromOpenid: call.account.userOpenid, createTimer });
  if (!message) return false;
  if (message.isRead === REVOKED) return true;
  if (call.now.getTime() - message.arrivedAt > REVOKE_WITHIN) return false;
  return !!records.change(message.id, { isRead: REVOKED, content: '' });
}
