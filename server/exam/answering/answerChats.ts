// Conversations about a question, and the tutors who answer in them.
import { randomInt, randomUUID } from 'node:crypto';
import type { Json } from '@/api/read';
import { accounts } from '../../accounts';
import { calls, refuse, type Call } from '../../call';
import { described, latestFirst, markAllRead, type Message, type Session } from '../../conversations';
import { kind, type Stored } from '../../records';
import { sampleAnswerMessages, sampleAnswerSessions, sampleTutors } from '../../samples/conversations';
import { timeText } from '../../time';
import { isMember } from './allowance';

export interface Tutor extends Stored {
  tchOpenid: string;
  subject: '数学' | '逻辑';
  /** 0 online, 1 away. */
  ifShow: number;
}

export interface AnswerSession extends Session {
  /** 0 with the AI, 1 with a tutor. */
  chatType: number;
  subject: 'math' | 'logic';
  /** Shared by the conversations about one question. */
  isTopic: string;
  /** 1: the tutor has ended it. */
  endChat: number;
}

export interface AnswerMessage extends Message {
  chatType: number;
  role: '学生' | '老师';
  remarks: Json;
}

const WITH_TUTOR = 1;

export const tutors = kind<Tutor>('tutor', sampleTutors);
const answerSessions = kind<AnswerSession>('answerSession', sampleAnswerSessions, ['fromOpenid']);
export const answerMessages = kind<AnswerMessage>('answerMessage', sampleAnswerMessages, [
  'sessionIds',
  'toOpenid',
]);

const withLastMessage = (call: Call, session: AnswerSession) =>
  described(call, session, call.records(answerMessages).find({ sessionIds: session.sessionIds }));

export const tutorChatsOf = (call: Call, fromOpenid: string) =>
  call
    .records(answerSessions)
    .where({ fromOpenid, chatType: WITH_TUTOR })
    .map((session) => withLastMessage(call, session))
    .sort(latestFirst);

/** Undefined as well for a tutor whose account is gone. */
function withProfile(call: Call, tutor: Tutor | undefined) {
  const account = tutor && call.records(accounts).find({ userOpenid: tutor.tchOpenid });
  return account && { ...tutor, tchName: account.nickName, avatar: account.avatar };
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

  'POST /api/exam/aiAnswerAueChatSession/add': (call) => {
    const fromOpenid = call.owner('fromOpenid');
    const toOpenid = call.text('toOpenid');
    if (!call.records(tutors).find({ tchOpenid: toOpenid })) refuse('没有这位答疑老师', 404);
    if (!isMember(call, fromOpenid)) refuse('暂无人工答疑的权限', 403);
    const session = call.records(answerSessions).add({
      sessionIds: randomUUID(),
      fromOpenid,
      toOpenid,
      chatType: WITH_TUTOR,
      subject: call.text('subject') === 'logic' ? 'logic' : 'math',
      isTopic: randomUUID(),
      endChat: 0,
      createTime: timeText(call.now),
    });
    return withLastMessage(call, session);
  },

  'GET /api/exam/aiAnswerQueChatDetail/updateIsReadStatus': (call) => {
    markAllRead(call.records(answerMessages), call.owner());
    return true;
  },
});
