// Conversations about a question, and the tutors who answer in them.
import { randomInt, randomUUID } from 'node:crypto';
import {
  answerBot,
  READ,
  readSubject,
  UNREAD,
  WITH_AI,
  WITH_TUTOR,
  type Remarks,
  type Subject,
} from '@/features/chat/conversations';
import { accounts } from '../../accounts';
import { calls, refuse, type Call } from '../../call';
import {
  described,
  lastArrival,
  markAllRead,
  refuseClosed,
  unreadChats,
  type Message,
  type Session,
} from '../../chat/conversations';
import { counted, kind, type Records, type RecordStore, type Stored } from '../../records';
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

/**
 * What lists and figures need to know of a conversation's messages. Whatever adds or revokes a message calls `summarize`, so
 * that nobody has to read the messages for it.
 */
interface Summary {
  /** When the last message arrived or, without any, when the conversation began, in ms. */
  lastAt: number;
  /** Whether a tutor has written in it. */
  isAnswered: boolean;
  /** How many messages the student has written since the tutor last wrote; at most 99. */
  unanswered: number;
}

export interface AnswerSession extends Session, Partial<Summary> {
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
  'sessionIds',
  'lastAt',
  ['fromOpenid', 'isTopic', 'isHidden', 'lastAt'],
  ['fromOpenid', 'chatType', 'endChat', 'sessionIds', 'subject', 'lastAt'],
  ['toOpenid', 'chatType', 'lastAt', 'fromOpenid'],
  ['toOpenid', 'chatType', 'endChat', 'lastAt', 'fromOpenid'],
  ['toOpenid', 'chatType', 'endChat', 'unanswered', 'isAnswered'],
]);
export const answerMessages = counted(
  kind<AnswerMessage>('answerMessage', sampleAnswerMessages, [
    'sessionIds',
    ['sessionIds', 'fromOpenid', 'createTimer'],
    ['sessionIds', 'arrivedAt'],
    ['sessionIds', 'role', 'isRead'],
    ['toOpenid', 'isRead', 'sessionIds'],
    ['toOpenid', 'role', 'arrivedAt'],
    ['fromOpenid', 'role', 'toOpenid', 'arrivedAt'],
  ]),
);

const mostUnanswered = 99;

/** Call this for a new conversation, and after a message was added or revoked. */
export function summarize(store: RecordStore, session: AnswerSession): void {
  const messages = store.of(answerMessages);
  const { sessionIds } = session;
  // Neither a revoked message nor the away note, which has no role, counts.
  const saidBy = (role: '学生' | '老师', count: number) =>
    [UNREAD, READ].flatMap((isRead) => messages.pick({ sessionIds, role, isRead }, [], count));
  const answer = Math.max(0, ...saidBy('老师', 1).map(({ id }) => id));
  const unanswered = saidBy('学生', mostUnanswered).filter(({ id }) => id > answer).length;
  store.of(answerSessions).change(session.id, {
    lastAt: lastArrival(messages, session),
    isAnswered: answer > 0,
    unanswered: Math.min(mostUnanswered, unanswered),
  });
}

/** All conversations, each with its summary. The samples and the conversations of earlier builds get theirs here. */
export function summarizedSessions({ store }: Call): Records<AnswerSession> {
  const sessions = store.of(answerSessions);
  for (const session of sessions.where({ lastAt: null })) summarize(store, session);
  return sessions;
}

export const latestFirst = (one: Partial<Summary>, other: Partial<Summary>): number =>
  (other.lastAt ?? 0) - (one.lastAt ?? 0);

const unreadIn = (call: Call, { sessionIds }: AnswerSession): number =>
  call.records(answerMessages).count({ toOpenid: call.account.userOpenid, isRead: UNREAD, sessionIds });

/** A conversation as it is sent to the app. For a student, `unreadNum` counts the messages that she has not read. */
export function shownSession(call: Call, stored: AnswerSession, unreadNum = unreadIn(call, stored)) {
  const { lastAt, isAnswered, unanswered, ...session } = stored;
  return {
    ...described(call, call.records(answerMessages), session),
    ...(session.chatType === WITH_AI && { toName: answerBot.name }),
    unreadNum,
  };
}

/** The conversation that the call names by `sessionIds`. Only its two parties get it; staff are no exception. */
export function partySession(call: Call): AnswerSession {
  const sessionIds = call.text('sessionIds');
  const session = call.records(answerSessions).find({ sessionIds }) ?? refuseClosed();
  const isParty = [session.fromOpenid, session.toOpenid].includes(call.account.userOpenid);
  return isParty ? session : refuse('没有权限', 403);
}

/**
 * A student's conversations with tutors, in the order of their last messages. One that has ended and has been read is found
 * only in the history.
 */
export function tutorChatsOf(call: Call, fromOpenid: string) {
  const unread = unreadChats(call.records(answerMessages), fromOpenid);
  return summarizedSessions(call)
    .pick({ fromOpenid, chatType: WITH_TUTOR }, ['endChat', 'sessionIds', 'subject', 'lastAt'])
    .map((session) => ({ ...session, isUnread: unread.has(session.sessionIds) }))
    .filter(({ endChat, isUnread }) => endChat === 0 || isUnread)
    .sort(latestFirst);
}

/** These conversations of a list as they are sent to the app. */
export const shownSessions = (call: Call, listed: Stored[]) =>
  call
    .records(answerSessions)
    .whole(listed)
    .map((session) => shownSession(call, session));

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
  const session = call.records(answerSessions).add({
    sessionIds: randomUUID(),
    fromOpenid: call.owner('fromOpenid'),
    subject: readSubject(call.text('subject')),
    endChat: 0,
    createTime: timeText(call.now),
    ...own,
  });
  summarize(call.store, session);
  return session;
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

/** One row for each topic: its newest conversation, which is the one with a tutor if there is any. */
function historyOf(call: Call, fromOpenid: string) {
  const oldestFirst = summarizedSessions(call)
    .pick({ fromOpenid }, ['isTopic', 'isHidden', 'lastAt'])
    .reverse();
  const listed = [...new Map(oldestFirst.map((session) => [session.isTopic, session])).values()]
    .filter(({ isHidden }) => !isHidden)
    .sort((one, other) => latestFirst(one, other) || other.id - one.id);
  const { records, ...paging } = call.page(listed);
  return { ...paging, records: shownSessions(call, records) };
}

/** The longest list of conversations that is sent without pages. The history has the older ones, too. */
const mostListed = 100;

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
    shownSessions(call, tutorChatsOf(call, call.owner('fromOpenid')).slice(0, mostListed)),

  'GET /api/exam/aiAnswerAueChatSession/getByFromOpenIdAndChatType': (call) => {
    const subject = readSubject(call.text('subject'));
    const chats = tutorChatsOf(call, call.owner('fromOpenid')).filter((chat) => chat.subject === subject);
    const chat = chats.find(({ isUnread, endChat }) => isUnread && endChat === 0) ?? chats[0];
    return chat && shownSessions(call, [chat])[0];
  },

  'POST /api/exam/aiAnswerAueChatSession/add': (call) =>
    shownSession(
      call,
      call.text('toOpenid') === answerBot.openid ? beginWithAi(call) : beginWithTutor(call, randomUUID()),
    ),

  'POST /api/exam/aiAnswerAueChatSession/addSession': (call) => {
    const { isTopic } = topicOf(call)[0] ?? refuse('会话不存在', 404);
    const session = shownSession(call, beginWithTutor(call, isTopic));
    return { ...session, ifNew: !session.detailDao };
  },

  'GET /api/exam/aiAnswerAueChatSession/pageByFrom/:page/:size': (call) =>
    historyOf(call, call.owner('fromOpenid')),

  'GET /api/exam/aiAnswerAueChatSession/getByFromAndIsTopic': (call) =>
    shownSessions(call, topicOf(call).slice(-mostListed)),

  'GET /api/exam/aiAnswerAueChatSession/hideSessionByOpenid': (call) => {
    for (const { id } of topicOf(call)) call.records(answerSessions).change(id, { isHidden: true });
    return true;
  },
});
