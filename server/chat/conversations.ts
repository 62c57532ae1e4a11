// Code shared by the two kinds of conversation: those between users (system/chat.ts) and those with tutors
// (exam/answering/answerChats.ts).
import { READ, REVOKED, UNREAD } from '@/features/chat/conversations';
import { accounts, cidFor, formerUser } from '../accounts';
import { refuse, type Call } from '../call';
import type { Records, Stored } from '../records';
import { handOverUpload } from '../system/uploads';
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
  /** The service's clock, in ms. */
  arrivedAt: number;
}

/** The conversation was deleted together with the other party's account. */
export const refuseClosed = (): never => refuse('对话已关闭，对方可能已注销账号', 404);

export type MessageRecords = Pick<
  Records<Message>,
  'get' | 'find' | 'where' | 'newest' | 'count' | 'change' | 'changeAll'
>;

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
const sendTimeOf = ({ createTime }: Session, last: Message | undefined): string =>
  last ? timeText(new Date(last.arrivedAt)) : createTime;

/** A conversation as it is sent to the app, with both sides' current names and pictures and its last message. */
export function described<Own extends Session>(call: Call, session: Own, last: Message | undefined) {
  const [from, to] = [session.fromOpenid, session.toOpenid].map((userOpenid) =>
    call.records(accounts).find({ userOpenid }),
  );
  return {
    ...session,
    fromName: from?.nickName ?? formerUser,
    fromAvatar: from?.avatar ?? '',
    fromCid: cidFor(call, from),
    toName: to?.nickName ?? formerUser,
    toAvatar: to?.avatar ?? '',
    toCid: cidFor(call, to),
    detailDao: last ? asSent(last) : null,
    sendTime: sendTimeOf(session, last),
  };
}

/**
 * Call this for a conversation of somebody else's, before the account on its other side is deleted. Then it stays, and no
 * longer names that account. What the account has said stays too if `keepsAll` is set, and its files get a new owner.
 * Returns false if no message stays.
 */
export function partFrom(
  call: Call,
  records: MessageRecords,
  { sessionIds, fromOpenid: owner }: Session,
  keepsAll: boolean,
): boolean {
  const kept = records.where({ sessionIds, fromOpenid: keepsAll ? undefined : owner });
  for (const { id, fromOpenid, content } of kept) {
    if (fromOpenid === owner) records.change(id, { toOpenid: '', toName: formerUser });
    else {
      records.change(id, { fromOpenid: '', fromName: formerUser });
      handOverUpload(call, content, { from: fromOpenid, to: owner });
    }
  }
  return kept.length > 0;
}

type Described = ReturnType<typeof described<Session>>;

export const latestFirst = (a: { sendTime: string }, b: { sendTime: string }) =>
  b.sendTime.localeCompare(a.sendTime);

/** The app uses the same rule to show a conversation's unread dot. */
export const isUnread = ({ detailDao, fromOpenid }: Described) =>
  detailDao?.isRead === UNREAD && detailDao.toOpenid === fromOpenid;

export function markAllRead(records: MessageRecords, which: { toOpenid: string; sessionIds?: string }): void {
  records.changeAll({ ...which, isRead: UNREAD }, { isRead: READ });
}
