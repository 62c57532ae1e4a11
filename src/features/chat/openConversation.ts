// Opens a conversation: one to one, live with a tutor, or as a transcript that can only be read.
import { currentOwner } from '@/api/user';
import { beginNavigation } from '@/components/actions/beginNavigation';
import { useAction } from '@/components/actions/useAction';
import { toast } from '@/platform/dialogs';
import { push } from '@/shell';
import { pageUrl } from '@/utils/pageUrl';
import { WITH_TUTOR, type AnswerSession, type Session } from './conversations';
import { ownSide } from './conversationsApi';
import { addChat, findChat, findPartner } from './oneToOneApi';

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

export const openChat = (session: Session) =>
  push(
    pageUrl('/pages/allSessions/userChats/userChats', { sessionInfo: { ...session, detailDao: undefined } }),
  );

/** The toasts for the user's own account, and for an account that does not exist. */
interface Refusals {
  own: string;
  unknown: string;
}

async function findOrAddChat(openid: string): Promise<Session | undefined> {
  const known = await findChat(openid);
  if (known) return known;
  const partner = await findPartner(openid);
  return partner && addChat(partner);
}

const { run: findAndOpen } = useAction(
  async (openid: string, words: Refusals) => {
    const isWanted = beginNavigation();
    const session = openid ? await findOrAddChat(openid) : undefined;
    if (!session) void toast(words.unknown);
    else if (isWanted()) await openChat(session);
  },
  { failed: '发起聊天失败，请稍后再试！', unconfirmed: '网络有点问题，请稍后再试！', loading: 'Loading...' },
);

/** Finds or creates the one-to-one conversation with an account, and opens it. A second call meanwhile does nothing. */
export async function openConversation(openid: string, words: Refusals): Promise<void> {
  if (openid === currentOwner()) void toast(words.own);
  else await findAndOpen(openid, words);
}
