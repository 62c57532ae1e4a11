// What becomes of a tutor's work when her account is deleted: the conversations stay with the students who asked.
import { messageType, UNREAD, WITH_TUTOR } from '@/features/chat/conversations';
import { formerUser } from '../../accounts';
import type { Call } from '../../call';
import { partFrom } from '../../chat/conversations';
import { answerMessages, answerSessions, summarize, tutors, type AnswerSession } from './answerChats';
import { answerRatings } from './answerRatings';

const farewell = '这位老师已离开，本次对话已结束。如果还有疑问，可以在“通知”的“在线答疑”中重新提问。';

/** A student who still waits for an answer finds this as an unread message. */
function tellStudent(call: Call, { sessionIds, fromOpenid: student }: AnswerSession): void {
  call.records(answerMessages).add({
    sessionIds,
    fromOpenid: '',
    fromName: formerUser,
    toOpenid: student,
    toName: '',
    type: messageType.text,
    content: farewell,
    remarks: {},
    chatType: WITH_TUTOR,
    role: '',
    isRead: UNREAD,
    createTimer: call.now.getTime(),
    arrivedAt: call.now.getTime(),
  });
}

/** Call this before a tutor's account is deleted. Her name stays neither in the conversations nor in her away notes. */
export function leaveStudents(call: Call, tchOpenid: string): void {
  const messages = call.records(answerMessages);
  for (const { id } of messages.where({ fromOpenid: tchOpenid, chatType: WITH_TUTOR, role: '' }))
    messages.remove(id);
  for (const session of call.records(answerSessions).where({ toOpenid: tchOpenid, chatType: WITH_TUTOR })) {
    if (!partFrom(call, messages, session, true)) continue;
    call.records(answerSessions).change(session.id, { toOpenid: '', endChat: 1 });
    if (session.endChat === 0) tellStudent(call, session);
    // The away note, which was removed above, may have been the last message.
    summarize(call.store, session);
  }
  call.records(tutors).removeNaming(['tchOpenid'], tchOpenid);
  // A rating is the student's own, and keeps her from being asked for another one on the same day.
  for (const { id } of call.records(answerRatings).where({ serviceOpenid: tchOpenid }))
    call.records(answerRatings).change(id, { serviceOpenid: '' });
}
