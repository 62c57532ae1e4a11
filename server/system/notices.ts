// The message centre: its notices, and the list and the unread count that combine them with the conversations.
import { accounts } from '../accounts';
import { calls, type Call } from '../call';
import { isUnread, markAllRead } from '../chat/conversations';
import { markRepliesRead, tutorChatsOf } from '../exam/answering/answerChats';
import { kind, type Stored } from '../records';
import { sampleNotices } from '../samples/notices';
import { timeText } from '../time';
import { chatMessages, chatsOf } from './chat';

export interface Notice extends Stored {
  userOpenid: string;
  /** The student whom the text names. The notice is deleted with her account. */
  stuOpenid?: string;
  /** 2 system, 3 course, 4 live class, 5 study report, 6 planner, 7 essay, 8 job transfer, 9 contract. */
  type: number;
  msgTitle: string;
  msg: string;
  /** 1 unread, 2 read. */
  isRead: number;
  /** 0: deleted by the reader. */
  isShow: number;
  toPage: string;
  pageParam: { courseId: number; stuCode: string; ifFree: number } | null;
  createTime: string;
}

export const notices = kind<Notice>('notice', sampleNotices, ['userOpenid']);

type Content = Pick<Notice, 'type' | 'msgTitle' | 'msg' | 'stuOpenid'> & { toPage?: string };

/** Puts an unread notice into an account's message centre. It does nothing if there is no such account. */
export function notify(call: Call, userOpenid: string, content: Content): void {
  if (!call.records(accounts).find({ userOpenid })) return;
  const unread = { isRead: 1, isShow: 1, toPage: '', pageParam: null, createTime: timeText(call.now) };
  call.records(notices).add({ ...unread, ...content, userOpenid });
}

const noticesOf = (call: Call, userOpenid: string) =>
  call
    .records(notices)
    .where({ userOpenid, isShow: 1 })
    .sort((a, b) => b.createTime.localeCompare(a.createTime));

export default calls({
  'GET /api/system/msgCenter/getUnReadChatNum': (call) => {
    const userOpenid = call.owner();
    const conversations = [...chatsOf(call, userOpenid), ...tutorChatsOf(call, userOpenid)];
    const unreadNotices = call.records(notices).where({ userOpenid, isRead: 1, isShow: 1 });
    return unreadNotices.length + conversations.filter(isUnread).length;
  },

  'GET /api/system/msgCenter/pageItems/:page/:size': (call) => call.page(noticesOf(call, call.owner())),

  // Notices and conversations between users are paged as one list, those with tutors as another.
  'POST /api/system/msgCenter/pageByAppAllMsg': (call) => {
    const userOpenid = call.owner();
    const { records, current, pages } = call.page(
      [
        ...noticesOf(call, userOpenid).map((notice) => ({ time: notice.createTime, notice })),
        ...chatsOf(call, userOpenid).map((chat) => ({ time: chat.sendTime, chat })),
      ].sort((a, b) => b.time.localeCompare(a.time)),
    );
    const answers = call.page(tutorChatsOf(call, userOpenid));
    return {
      current,
      msgPages: pages,
      ansPages: answers.pages,
      msgList: records.flatMap((one) => ('notice' in one ? [one.notice] : [])),
      sessionList: records.flatMap((one) => ('chat' in one ? [one.chat] : [])),
      ansList: answers.records,
    };
  },

  // The app sends this after an essay job has moved. The move has stored its notice in its own transaction.
  'POST /api/system/msgCenter/pushAndSaveMsgCenter': () => true,

  'PUT /api/system/msgCenter/updateById': (call) =>
    !!call.records(notices).change(call.owned(notices).id, {
      ...(call.number('isRead') === 2 && { isRead: 2 }),
      ...(call.has('isShow') && call.number('isShow') === 0 && { isShow: 0 }),
    }),

  'GET /api/system/msgCenter/updateIsReadStatus': (call) => {
    const userOpenid = call.owner();
    const msgType = call.text('msgType');
    const isAll = msgType === 'all';
    if (isAll || msgType === 'systemChat') {
      const records = call.records(notices);
      for (const { id } of records.where({ userOpenid, isRead: 1 })) records.change(id, { isRead: 2 });
    }
    if (isAll || msgType === 'jobChat') markAllRead(call.records(chatMessages), { toOpenid: userOpenid });
    if (isAll) markRepliesRead(call, userOpenid);
    return ['all', 'systemChat', 'jobChat'].includes(msgType);
  },
});
