// Code shared by the two kinds of conversation: those between users (system/chat.ts) and those with tutors
// (exam/answering/answerChats.ts).
import { READ, REVOKED, UNREAD } from '@/features/chat/conversations';
import { readDate } from '@/utils/dateUtils';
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
  'get' | 'find' | 'where' | 'newest' | 'pick' | 'count' | 'most' | 'change' | 'changeAll'
>;

/** The content of a revoked message is never sent. */
export const asSent = (message: Message): Message => ({
  ...message,
  ...(message.isRead === REVOKED && { content: '' }),
});

/** Lists show the first two lines of a message. Their formulas may be long. */
const longestPreview = 500;

/** A message as a list of conversations gets it. */
export const asListed = (message: Message): Message => {
  const sent = asSent(message);
  return { ...sent, content: sent.content.slice(0, longestPreview) };
};

/** The message that a list shows: the newest one that its reader has not read or, if there is none, the newest one. */
const lastMessage = (records: MessageRecords, { sessionIds, fromOpenid }: Session): Message | undefined =>
  records.find({ sessionIds, toOpenid: fromOpenid, isRead: UNREAD }) ?? records.find({ sessionIds });

/** The conversations in which this account has not read everything. */
export const unreadChats = (records: MessageRecords, toOpenid: string): Set<string> =>
  new Set(records.pick({ toOpenid, isRead: UNREAD }, ['sessionIds']).map(({ sessionIds }) => sessionIds));

/** When the last message arrived, in ms. A conversation without any counts from its beginning. */
export const lastArrival = (
  records: MessageRecords,
  { sessionIds, createTime }: Pick<Session, 'sessionIds' | 'createTime'>,
): number => records.most({ sessionIds }, 'arrivedAt') ?? readDate(createTime).getTime();

/** A conversation as it is sent to the app, with both sides' current names and pictures and its last message. */
export function described<Own extends Session>(call: Call, records: MessageRecords, session: Own) {
  const last = lastMessage(records, session);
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
    detailDao: last ? asListed(last) : null,
    sendTime: timeText(new Date(lastArrival(records, session))),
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

export function markAllRead(records: MessageRecords, which: { toOpenid: string; sessionIds?: string }): void {
  records.changeAll({ ...which, isRead: UNREAD }, { isRead: READ });
}
