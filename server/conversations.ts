// Code shared by the two kinds of conversation: those between users (system/chat.ts) and those with tutors
// (exam/answering/answerChats.ts).
import { accounts } from './accounts';
import type { Call } from './call';
import type { Records, Stored } from './records';
import { timeText } from './time';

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
  createTimer: number;
}

/** A conversation as it is sent to the app, with both sides' current names and pictures and its last message. */
export function described<Own extends Session>(call: Call, session: Own, last: Message | undefined) {
  const [from, to] = [session.fromOpenid, session.toOpenid].map((userOpenid) =>
    call.records(accounts).find({ userOpenid }),
  );
  return {
    ...session,
    fromName: from?.nickName ?? '',
    fromAvatar: from?.avatar ?? '',
    fromCid: from?.cid ?? '',
    toName: to?.nickName ?? '',
    toAvatar: to?.avatar ?? '',
    toCid: to?.cid ?? '',
    // The content of a revoked message is never sent.
    detailDao: last?.isRead === 3 ? { ...last, content: '' } : (last ?? null),
    sendTime: last ? timeText(new Date(last.createTimer)) : session.createTime,
  };
}

export type Described = ReturnType<typeof described<Session>>;

export const latestFirst = (a: Described, b: Described) => b.sendTime.localeCompare(a.sendTime);

/** The app uses the same rule to show a conversation's unread dot. */
export const isUnread = ({ detailDao, fromOpenid }: Described) =>
  detailDao?.isRead === 1 && detailDao.toOpenid === fromOpenid;

export function markAllRead(records: Pick<Records<Message>, 'where' | 'change'>, toOpenid: string): void {
  for (const { id } of records.where({ toOpenid, isRead: 1 })) records.change(id, { isRead: 2 });
}
