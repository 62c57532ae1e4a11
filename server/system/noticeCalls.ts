// The message centre: its list and its unread count combine the notices with the conversations. The requests take the
// store's due steps first, so a refund that has just fallen due is among the notices.
import { readDate } from '@/utils/dateUtils';
import type { Call } from '../call';
import { markAllRead, unreadChats } from '../chat/conversations';
import { markRepliesRead, shownSessions, tutorChatsOf } from '../exam/answering/answerChats';
import { storeCalls } from '../store/orderSteps';
import { chatMessages, chatsOf, shownChat } from './chat';
import { notices } from './notices';

const noticesOf = (call: Call, userOpenid: string) =>
  call
    .records(notices)
    .where({ userOpenid, isShow: 1 })
    .sort((a, b) => b.createTime.localeCompare(a.createTime));

export default storeCalls({
  'GET /api/system/msgCenter/getUnReadChatNum': (call) => {
    const userOpenid = call.owner();
    return (
      call.records(notices).count({ userOpenid, isShow: 1, isRead: 1 }) +
      unreadChats(call.records(chatMessages), userOpenid).size +
      tutorChatsOf(call, userOpenid).filter(({ isUnread }) => isUnread).length
    );
  },

  'GET /api/system/msgCenter/pageItems/:page/:size': (call) => call.page(noticesOf(call, call.owner())),

  // Notices and conversations between users are paged as one list, those with tutors as another.
  'POST /api/system/msgCenter/pageByAppAllMsg': (call) => {
    const userOpenid = call.owner();
    const { records, current, pages } = call.page(
      [
        ...noticesOf(call, userOpenid).map((notice) => ({
          at: readDate(notice.createTime).getTime(),
          notice,
        })),
        ...chatsOf(call, userOpenid),
      ].sort((a, b) => b.at - a.at),
    );
    const answers = call.page(tutorChatsOf(call, userOpenid));
    return {
      current,
      msgPages: pages,
      ansPages: answers.pages,
      msgList: records.flatMap((one) => ('notice' in one ? [one.notice] : [])),
      sessionList: records.flatMap((one) => ('session' in one ? [shownChat(call, one.session)] : [])),
      ansList: shownSessions(call, answers.records),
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
    if (isAll || msgType === 'systemChat')
      call.records(notices).changeAll({ userOpenid, isRead: 1 }, { isRead: 2 });
    if (isAll || msgType === 'jobChat') markAllRead(call.records(chatMessages), { toOpenid: userOpenid });
    if (isAll) markRepliesRead(call, userOpenid);
    return ['all', 'systemChat', 'jobChat'].includes(msgType);
  },
});
