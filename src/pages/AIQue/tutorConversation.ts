// What the student's and the tutor's chat pages both hand to the chat panel.
import { examUrl } from '@/api/roots';
import { WITH_TUTOR, type AnswerSession } from '@/features/chat/conversations';
import { fetchMessages, revokeMessage } from '@/features/chat/conversationsApi';
import type { Conversation } from '@/features/chat/panel/conversation';

/** On this socket, a student and a tutor hear all messages of their conversations. */
export const tutorSocketRoot = `${examUrl}/api/noToken/queWebsocket`;

export function tutorConversation(session: AnswerSession, role: '学生' | '老师') {
  return {
    session,
    socketRoot: tutorSocketRoot,
    frameFields: () => ({ chatType: WITH_TUTOR, role }),
    page: (page) => fetchMessages(page, session.sessionIds),
    revoke: revokeMessage,
  } satisfies Partial<Conversation>;
}
