// Code shared by the two kinds of conversation: those between users (system/chat.ts) and those with tutors
// (exam/answering/answerChats.ts).
import { READ, REVOKED, UNREAD } from '@/features/chat/conversations';
import { accounts, cidFor } from '../accounts';
import { refuse, type Call } from '../call';
import type { Records, Stored } from '../records';
import { timeText } from '../time';

export interface Session extends Stored {
  sessionIds: string;
  /** The account in whose list the conversation appears. */
  fromOpenid: string;
  toOpenid: string;
  createTime: string;
}

export interface Message extends Stored {
  sessionIds: string;
  fromOpenid: string;
  fromName: string;
  toOpenid: string;
  toName: string;
  /** 1 text, 2 picture, 3 essay, 4 recording. */
  type: number;
  content: string;
  /** 1 unread, 2 read, 3 revoked. */
  isRead: number;
  /** The sender's clock, in ms. */
  createTimer: number;
  /** The service's clock, in ms. Sample messages lack it. */
  arrivedAt?: number;
}

/** A conversation is deleted with the account of either party, so this is what the other one is told. */
export const refuseClosed = (): never => refuse('对话已关闭，对方可能已注销账号', 404);

export type MessageRecords = Pick<Records<Message>, 'get' | 'find' | 'where' | 'change'>;

export const arrivalOf = ({ arrivedAt, createTimer }: Message): number => arrivedAt ?? createTimer;

/** The content of a revoked message is never sent. */
export const asSent = (message: Message): Message => ({
  ...message,
  ...(message.isRead === REVOKED && { content: '' }),
});

/** The message that a list shows. A revoked one must not hide that an earlier one is still unread. */
export function lastMessage(
  records: MessageRecords,
  { sessionIds, fromOpenid }: Session,
): Message | undefined {
  const last = records.find({ sessionIds });
  if (last?.isRead !== REVOKED) return last;
  return records.find({ sessionIds, toOpenid: fromOpenid, isRead: UNREAD }) ?? last;
}

/** The time at which a list shows the conversation. */
export const sendTimeOf = ({ createTime }: Session, last: Message | undefined): string =>
  last ? timeText(new Date(arrivalOf(last))) : createTime;

/** A conversation as it is sent to the app, with both sides' current names and pictures and its last message. */
export function described<Own extends Session>(call: Call, session: Own, last: Message | undefined) {
  const [from, to] = [session.fromOpenid, session.toOpenid].map((userOpenid) =>
    call.records(accounts).find({ userOpenid }),
  );
  return {
    ...session,
    fromName: from?.nickName ?? '',
    fromAvatar: from?.avatar ?? '',
    fromCid: cidFor(call, from),
    toName: to?.nickName ?? '',
    toAvatar: to?.avatar ?? '',
    toCid: cidFor(call, to),
    detailDao: last ? asSent(last) : null,
    sendTime: sendTimeOf(session, last),
  };
}

type Described = ReturnType<typeof described<Session>>;

export const latestFirst = (a: { sendTime: string }, b: { sendTime: string }) =>
  b.sendTime.localeCompare(a.sendTime);

/** The app uses the same rule to show a conversation's unread dot. */
export const isUnread = ({ detailDao, fromOpenid }: Described) =>
  detailDao?.isRead === UNREAD && detailDao.toOpenid === fromOpenid;

export function markAllRead(records: MessageRecords, which: { toOpenid: string; sessionIds?: string }): void {
  for (const { id } of records.where({ ...which, isRead: UNREAD })) records.change(id, { isRead: READ });
}
