// Conversations about a question, and the tutors who answer in them.
import { randomInt, randomUUID } from 'node:crypto';
import {
  answerBot,
  readSubject,
  UNREAD,
  WITH_AI,
  WITH_TUTOR,
  type Remarks,
  type Subject,
} from '@/features/chat/conversations';
import { readDate } from '@/utils/dateUtils';
import { accounts } from '../../accounts';
import { calls, refuse, type Call } from '../../call';
import {
  described,
  lastMessage,
  latestFirst,
  markAllRead,
  refuseClosed,
  type Message,
  type Session,
} from '../../chat/conversations';
import { kind, type Stored } from '../../records';
import { sampleAnswerMessages, sampleAnswerSessions, sampleTutors } from '../../samples/chat/conversations';
import { isOwnPicture } from '../../system/uploads';
import { timeText } from '../../time';
import { isMember } from './allowance';

export interface Tutor extends Stored {
  tchOpenid: string;
  subject: '数学' | '逻辑';
  /** 0 online, 1 away. */
  ifShow: number;
  /** The sum and the number of the response times that the tutor's app has reported. */
  responses?: { minutes: number; count: number };
}

export interface AnswerSession extends Session {
  /** 0 with the AI, 1 with a tutor. */
  chatType: number;
  subject: Subject;
  /** Shared by the conversations about one question. */
  isTopic: string;
  /** 1 when the conversation has been ended. */
  endChat: number;
  /** The picture that a conversation with the AI is about. */
  queImg?: string;
  /** The student has taken its topic off the history. */
  isHidden?: boolean;
}

export interface AnswerMessage extends Message {
  /** The student in a conversation with the AI. Her app stores both sides, and so they count as hers. */
  userOpenid?: string;
  chatType: number;
  /** Empty in a conversation with the AI, and in a tutor's away note. */
  role: '学生' | '老师' | '';
  remarks: Remarks;
  ifRight?: number;
}

export const tutors = kind<Tutor>('tutor', sampleTutors);
export const answerSessions = kind<AnswerSession>('answerSession', sampleAnswerSessions, [
  ['fromOpenid', 'isTopic', 'isHidden', 'sessionIds', 'createTime'],
  ['fromOpenid', 'chatType'],
  'sessionIds',
  ['toOpenid', 'chatType', 'sessionIds', 'fromOpenid', 'endChat', 'createTime'],
]);
export const answerMessages = kind<AnswerMessage>('answerMessage', sampleAnswerMessages, [
  'sessionIds',
  ['sessionIds', 'fromOpenid', 'createTimer'],
  ['toOpenid', 'isRead', 'sessionIds'],
  ['toOpenid', 'role', 'isRead', 'sessionIds', 'arrivedAt'],
  ['fromOpenid', 'role', 'isRead', 'sessionIds', 'arrivedAt'],
]);

/**
 * Returns the function that describes conversations as they are sent to the app. `unreadNum` counts the unread messages
 * to the caller. They are counted once for a whole list, because a tutor has thousands of conversations.
 */
export function withLastMessage(call: Call) {
  const messages = call.records(answerMessages);
  const unread = messages.tally(
    { toOpenid: call.account.userOpenid, isRead: UNREAD },
    { by: 'sessionIds', sum: 'isRead' },
  );
  const unreadNums = new Map(unread.map(({ name, count }) => [name, count]));
  return (session: AnswerSession) => ({
    ...described(call, session, lastMessage(messages, session)),
    ...(session.chatType === WITH_AI && { toName: answerBot.name }),
    unreadNum: unreadNums.get(session.sessionIds) ?? 0,
  });
}

/** The conversation that the call names by `sessionIds`. Only its two parties get it; staff are no exception. */
export function partySession(call: Call): AnswerSession {
  const sessionIds = call.text('sessionIds');
  const session = call.records(answerSessions).find({ sessionIds }) ?? refuseClosed();
  const isParty = [session.fromOpenid, session.toOpenid].includes(call.account.userOpenid);
  return isParty ? session : refuse('没有权限', 403);
}

/** A student's conversations with tutors. One that has ended and has been read is found only in the history. */
export const tutorChatsOf = (call: Call, fromOpenid: string) =>
  call
    .records(answerSessions)
    .where({ fromOpenid, chatType: WITH_TUTOR })
    .map(withLastMessage(call))
    .filter(({ endChat, unreadNum }) => endChat === 0 || unreadNum > 0)
    .sort(latestFirst);

/** Marks what tutors have written to this student. The questions that wait for the account as a tutor stay unread. */
export function markRepliesRead(call: Call, student: string): void {
  for (const { sessionIds } of call
    .records(answerSessions)
    .where({ fromOpenid: student, chatType: WITH_TUTOR }))
    markAllRead(call.records(answerMessages), { sessionIds, toOpenid: student });
}

/** Adds the tutor's name and picture. Returns undefined for a tutor whose account was deleted. */
export function withProfile(call: Call, tutor: Tutor | undefined) {
  const account = tutor && call.records(accounts).find({ userOpenid: tutor.tchOpenid });
  return account && { ...tutor, responses: undefined, tchName: account.nickName, avatar: account.avatar };
}

function begin(call: Call, own: Pick<AnswerSession, 'toOpenid' | 'chatType' | 'isTopic' | 'queImg'>) {
  return call.records(answerSessions).add({
    sessionIds: randomUUID(),
    fromOpenid: call.owner('fromOpenid'),
    subject: readSubject(call.text('subject')),
    endChat: 0,
    createTime: timeText(call.now),
    ...own,
  });
}

/** A picture has one conversation, so a retry or a reload of the chat page goes on where it was. */
function beginWithAi(call: Call): AnswerSession {
  const queImg = call.text('queImg');
  const fromOpenid = call.owner('fromOpenid');
  if (queImg && !isOwnPicture(call, queImg)) refuse('图片无效，请重新拍摄', 400);
  const known = call.records(answerSessions).find({ fromOpenid, queImg });
  return (
    known ?? begin(call, { toOpenid: answerBot.openid, chatType: WITH_AI, isTopic: randomUUID(), queImg })
  );
}

function beginWithTutor(call: Call, isTopic: string): AnswerSession {
  const toOpenid = call.text('toOpenid');
  const fromOpenid = call.owner('fromOpenid');
  if (!withProfile(call, call.records(tutors).find({ tchOpenid: toOpenid }))) refuse('没有这位答疑老师', 404);
  if (toOpenid === fromOpenid) refuse('不能对自己发起会话！', 400);
  if (!isMember(call, fromOpenid)) refuse('暂无人工答疑的权限', 403);
  return (
    call.records(answerSessions).find({ fromOpenid, isTopic, chatType: WITH_TUTOR, endChat: 0 }) ??
    begin(call, { toOpenid, chatType: WITH_TUTOR, isTopic })
  );
}

/** The caller's conversations about the topic that the call names, oldest first. */
const topicOf = (call: Call) =>
  call
    .records(answerSessions)
    .where({ fromOpenid: call.owner('fromOpenid'), isTopic: call.text('isTopic') })
    .reverse();

/** Returns the function that tells when the last message of one of this account's conversations has arrived, in ms. */
export function lastArrivals(call: Call, userOpenid: string) {
  const messages = call.records(answerMessages);
  const newestLast = [{ toOpenid: userOpenid }, { fromOpenid: userOpenid }]
    .flatMap((side) => messages.pick(side, ['sessionIds', 'arrivedAt']))
    .sort((one, other) => one.id - other.id);
  const arrivals = new Map(newestLast.map(({ sessionIds, arrivedAt }) => [sessionIds, arrivedAt]));
  return ({ sessionIds, createTime }: Pick<AnswerSession, 'sessionIds' | 'createTime'>) =>
    arrivals.get(sessionIds) ?? readDate(createTime).getTime();
}

/** One row for each topic: its newest conversation, which is the one with a tutor if there is any. */
function historyOf(call: Call, fromOpenid: string) {
  const sessions = call.records(answerSessions);
  const arrivedAt = lastArrivals(call, fromOpenid);
  const oldestFirst = sessions
    .pick({ fromOpenid }, ['isTopic', 'isHidden', 'sessionIds', 'createTime'])
    .reverse();
  const listed = [...new Map(oldestFirst.map((session) => [session.isTopic, session])).values()]
    .filter(({ isHidden }) => !isHidden)
    .map((session) => ({ id: session.id, at: arrivedAt(session) }))
    .sort((a, b) => b.at - a.at || b.id - a.id);
  const { records, ...paging } = call.page(listed);
  return { ...paging, records: sessions.whole(records).map(withLastMessage(call)) };
}

export default calls({
  'GET /api/exam/aiAnswerQueTeacher/getByOpenid/:userOpenid': (call) =>
    withProfile(call, call.records(tutors).find({ tchOpenid: call.owner() })),

  'GET /api/exam/aiAnswerQueTeacher/getRandomSubjectOne': (call) => {
    const able = call
      .records(tutors)
      .where()
      .filter(({ subject }) => subject === call.text('subject'))
      .flatMap((tutor) => withProfile(call, tutor) ?? []);
    return able.length > 0 ? able[randomInt(able.length)] : null;
  },

  'GET /api/exam/aiAnswerAueChatSession/getUserTchChatNew': (call) =>
    tutorChatsOf(call, call.owner('fromOpenid')),

  'GET /api/exam/aiAnswerAueChatSession/getByFromOpenIdAndChatType': (call) => {
    const subject = readSubject(call.text('subject'));
    const chats = tutorChatsOf(call, call.owner('fromOpenid')).filter((chat) => chat.subject === subject);
    return chats.find(({ unreadNum, endChat }) => unreadNum > 0 && endChat === 0) ?? chats[0];
  },

  'POST /api/exam/aiAnswerAueChatSession/add': (call) =>
    withLastMessage(call)(
      call.text('toOpenid') === answerBot.openid ? beginWithAi(call) : beginWithTutor(call, randomUUID()),
    ),

  'POST /api/exam/aiAnswerAueChatSession/addSession': (call) => {
    const { isTopic } = topicOf(call)[0] ?? refuse('会话不存在', 404);
    const session = withLastMessage(call)(beginWithTutor(call, isTopic));
    return { ...session, ifNew: !session.detailDao };
  },

  'GET /api/exam/aiAnswerAueChatSession/pageByFrom/:page/:size': (call) =>
    historyOf(call, call.owner('fromOpenid')),

  'GET /api/exam/aiAnswerAueChatSession/getByFromAndIsTopic': (call) =>
    topicOf(call).map(withLastMessage(call)),

  'GET /api/exam/aiAnswerAueChatSession/hideSessionByOpenid': (call) => {
    for (const { id } of topicOf(call)) call.records(answerSessions).change(id, { isHidden: true });
    return true;
  },
});
