// The requests on conversations about a question and on their messages.
import { readPage } from '@/api/pages';
import { flag, isRecord, listOf, maybe, number } from '@/api/read';
import { examUrl } from '@/api/roots';
import { isNewId, service } from '@/api/service';
import { asOwner, currentOwner, readUser } from '@/api/user';
import {
  answerBot,
  READ,
  readAnswerMessage,
  readAnswerSession,
  UNREAD,
  WITH_AI,
  WITH_TUTOR,
  type AnswerMessage,
  type AnswerSession,
  type Message,
  type Rating,
  type Subject,
} from './conversations';
import type { Tutor } from './tutors';

const exam = service(examUrl);
const sessions = '/api/exam/aiAnswerAueChatSession';
const messages = '/api/exam/aiAnswerQueChatDetail';

const fromSelf = () => ({ fromOpenid: currentOwner() });

/** The student's side of a conversation. */
export function ownSide() {
  const { nickName, userOpenid, avatar } = readUser();
  return { fromName: nickName, fromOpenid: userOpenid, fromAvatar: avatar };
}

/** The service keeps one conversation for each picture, so a retry or a reload gets the same one again. */
export async function addAiSession(subject: Subject, queImg: string): Promise<AnswerSession> {
  const bot = { toOpenid: answerBot.openid, toName: answerBot.name, toAvatar: '' };
  const session = { ...ownSide(), ...bot, chatType: WITH_AI, subject, queImg };
  return readAnswerSession(await exam.post(`${sessions}/add`, session, { ...asOwner(), accepts: isRecord }));
}

/** With a topic this gives that topic's open conversation with a tutor, if there is one. */
export async function addTutorSession(tutor: Tutor, subject: Subject, isTopic?: string) {
  const other = { toOpenid: tutor.tchOpenid, toName: tutor.tchName, toAvatar: tutor.avatar };
  const session = { ...ownSide(), ...other, chatType: WITH_TUTOR, subject, isTopic };
  const path = `${sessions}/${isTopic ? 'addSession' : 'add'}`;
  return readAnswerSession(
    await exam.post(path, session, { ...asOwner(), indicator: true, accepts: isRecord }),
  );
}

export const fetchTutorSessions = async () =>
  listOf(readAnswerSession)(await exam.get(`${sessions}/getUserTchChatNew`, fromSelf(), asOwner()));

/** The student's conversation with a tutor of this subject; one with unread replies comes first. */
export async function fetchTutorSession(subject: Subject) {
  const asked = { ...fromSelf(), chatType: WITH_TUTOR, subject };
  return maybe(readAnswerSession)(await exam.get(`${sessions}/getByFromOpenIdAndChatType`, asked, asOwner()));
}

export const HISTORY_SIZE = 20;

export async function fetchHistory(page: number) {
  const path = `${sessions}/pageByFrom/${page}/${HISTORY_SIZE}`;
  return readPage(await exam.get(path, { ...fromSelf(), chatType: WITH_AI }, asOwner()), readAnswerSession);
}

export const fetchTopic = async ({ fromOpenid, isTopic }: AnswerSession) =>
  listOf(readAnswerSession)(
    await exam.get(`${sessions}/getByFromAndIsTopic`, { fromOpenid, isTopic }, asOwner()),
  );

export const hideTopic = ({ fromOpenid, isTopic }: AnswerSession) =>
  exam.get(`${sessions}/hideSessionByOpenid`, { fromOpenid, isTopic }, asOwner());

/** Whether the student should be asked for a rating on leaving a conversation of this kind. */
export async function fetchWantsRating(chatType: number): Promise<boolean> {
  const wanted = await exam.get(`${sessions}/getTchSessionNum`, { ...fromSelf(), chatType }, asOwner());
  return flag(wanted) || number(wanted) !== 0;
}

export function rateConversation(session: AnswerSession, rating: Rating) {
  const { toOpenid, sessionIds, chatType, subject } = session;
  const about = { serviceOpenid: toOpenid, sessionIds, type: chatType === WITH_AI ? 1 : 2, subject };
  const body = { userOpenid: currentOwner(), ...about, ...rating };
  return exam.post('/api/exam/aiAnswerAueFeedback/add', body, { ...asOwner(), accepts: flag });
}

export const endConversation = (id: number) =>
  exam.post(`${sessions}/updateById`, { id, endChat: 1 }, { ...asOwner(), accepts: flag });

export const MESSAGES_SIZE = 10;

/** The options of a request that can simply be repeated. The line may be dead, so it does not wait for long. */
export const repeatable = () => ({ ...asOwner(), timeout: 10_000 });

/** Page 1 holds the newest messages. */
export const fetchMessages = async (page: number, sessionIds: string, size = MESSAGES_SIZE) =>
  readPage(
    await exam.get(`${messages}/pageByIds/${page}/${size}`, { sessionIds }, repeatable()),
    readAnswerMessage,
  );

/** Gives the message's id. Sending the same message again is safe: the service stores and counts it once. */
export const addMessage = async (message: AnswerMessage): Promise<number> =>
  number(
    await exam.post(`${messages}/add`, { ...message, id: undefined }, { ...repeatable(), accepts: isNewId }),
  );

export const sendVerdict = (id: number, ifRight: number) =>
  exam.post(`${messages}/updateById`, { id, ifRight }, { ...asOwner(), accepts: flag });

export const revokeMessage = async ({ sessionIds, createTimer }: Message): Promise<boolean> =>
  flag(await exam.get(`${messages}/revokes`, { sessionIds, createTimer }, asOwner()));

/** Marks those of the messages as read that are addressed to the reader. Gives their number. */
export async function markMessagesRead(shown: Message[]): Promise<number> {
  const marks = shown
    .filter(({ isRead, toOpenid }) => isRead === UNREAD && toOpenid === currentOwner())
    .map(({ id }) => ({ id, isRead: READ }));
  if (marks.length > 0) await exam.post(`${messages}/updateBatchById`, marks, asOwner());
  return marks.length;
}
