// Opens a conversation about a question: live with its tutor, or as a transcript that can only be read.
import { push } from '@/shell';
import { pageUrl } from '@/utils/pageUrl';
import { WITH_TUTOR, type AnswerSession } from './conversations';
import { ownSide } from './conversationsApi';

interface Opening {
  /** 1 when the tutor is away. */
  ifShow?: number;
  /** The picture of the question, which the chat page sends as the first message of a new conversation. */
  queImg?: string;
}

export function openTutorChat(session: AnswerSession, { ifShow = 0, queImg }: Opening = {}) {
  const { id, toOpenid, toName, toAvatar, subject, sessionIds, isTopic } = session;
  const conversation = { id, ...ownSide(), toOpenid, toName, toAvatar, subject, sessionIds, isTopic };
  const sessionInfo = { ...conversation, chatType: WITH_TUTOR, ifShow, role: 'stu', ifNew: !!queImg, queImg };
  return push(pageUrl('/pages/AIQue/stuChat/stuChat', { sessionInfo }));
}

export function openTranscript(session: AnswerSession) {
  const { sessionIds, fromOpenid, toOpenid, isTopic, toName, toAvatar, chatType, subject } = session;
  const session_info = { sessionIds, fromOpenid, toOpenid, isTopic, toName, toAvatar, chatType, subject };
  return push(pageUrl('/pages/AIQue/chatDetailHistory/chatDetailHistory', { session_info }));
}
