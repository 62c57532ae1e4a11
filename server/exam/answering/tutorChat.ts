// A student's live conversation with a tutor: its socket, its end, and the tutor's workbench with its figures.
import { AWAY, readSubject, subjectNames, WITH_TUTOR } from '@/features/chat/conversations';
import { sum } from '@/utils/lists';
import { accounts } from '../../accounts';
import { calls, refuse, type Call } from '../../call';
import { asListed, refuseClosed } from '../../chat/conversations';
import { envelope, relay, revoke, saidIn } from '../../chat/messages';
import type { Match } from '../../records';
import { hearing } from '../../sockets';
import { takeDueSteps } from '../../store/orderSteps';
import { timeText } from '../../time';
import {
  answerMessages,
  answerSessions,
  latestFirst,
  partySession,
  shownSession,
  summarize,
  summarizedSessions,
  tutors,
  withProfile,
  type AnswerMessage,
  type AnswerSession,
  type Tutor,
} from './answerChats';
import { answerRatings } from './answerRatings';

function tutorSession(call: Call): AnswerSession {
  const session = partySession(call);
  return session.chatType === WITH_TUTOR ? session : refuse('没有权限', 403);
}

const ownTutor = (call: Call, name: string): Tutor =>
  call.records(tutors).find({ tchOpenid: call.owner(name) }) ?? refuse('您还不是答疑老师', 403);

/** The sides are swapped, so that the tutor is the "from" side. */
function workbenchRow(call: Call, session: AnswerSession) {
  const messages = call.records(answerMessages);
  const { sessionIds, fromOpenid: student, toOpenid: tutor, unanswered } = session;
  const row = shownSession(call, { ...session, fromOpenid: tutor, toOpenid: student }, unanswered);
  // The row shows what the student asked, not the away note that followed it.
  const asked =
    messages.find({ sessionIds })?.role === '' && messages.find({ sessionIds, fromOpenid: student });
  return asked ? { ...row, detailDao: asListed(asked) } : row;
}

/** The conversations with students whose name contains this text, in the order of their last messages. */
function sessionsNamed(call: Call, match: Match<AnswerSession>, name: string) {
  const names = call.records(accounts).pick({}, ['userOpenid', 'nickName']);
  const named = new Set(
    names.filter(({ nickName }) => nickName.includes(name)).map(({ userOpenid }) => userOpenid),
  );
  return summarizedSessions(call)
    .pick(match, ['fromOpenid', 'lastAt'])
    .filter(({ fromOpenid }) => named.has(fromOpenid))
    .sort(latestFirst);
}

function figuresOf(
  call: Call,
  { tchOpenid, responses: { minutes, count } = { minutes: 0, count: 0 } }: Tutor,
) {
  const sessions = summarizedSessions(call);
  const own = { toOpenid: tchOpenid, chatType: WITH_TUTOR };
  const open = { ...own, endChat: 0 };
  const scores = call
    .records(answerRatings)
    .pick({ serviceOpenid: tchOpenid }, ['score'])
    .map(({ score }) => score);
  return {
    solveNum: sessions.count({ ...own, isAnswered: true }),
    unSolveNum: sessions.count(open) - sessions.count({ ...open, unanswered: 0 }),
    resIndex: count > 0 ? Math.round((100 * minutes) / count) / 100 : null,
    profIndex: scores.length > 0 ? Math.round((2 * sum(scores)) / scores.length) / 2 : null,
  };
}

/** Ends what a student has begun with tutors since then. A refund of her membership calls it; an expiry does not. */
export function endTutorChats(call: Call, fromOpenid: string, since: number): void {
  const records = call.records(answerSessions);
  for (const { id, createTime } of records.where({ fromOpenid, chatType: WITH_TUTOR, endChat: 0 }))
    if (createTime >= timeText(new Date(since))) records.change(id, { endChat: 1 });
}

export default calls({
  'GET /api/exam/aiAnswerQueChatDetail/revokes': (call) => {
    const session = tutorSession(call);
    const isRevoked = revoke(call, call.records(answerMessages), session.sessionIds);
    summarize(call.store, session);
    return isRevoked;
  },

  // The student ends a conversation. Nothing else about it can be changed, and it cannot be opened again.
  'POST /api/exam/aiAnswerAueChatSession/updateById': (call) => {
    const session = call.records(answerSessions).get(call.number('id')) ?? refuseClosed();
    call.mustOwn(session.fromOpenid);
    return call.number('endChat') === 1 && !!call.records(answerSessions).change(session.id, { endChat: 1 });
  },

  'POST /api/exam/aiAnswerAueChatSession/pageByTchFrom/:page/:size': (call) => {
    const { tchOpenid } = ownTutor(call, 'fromOpenid');
    const endChat = call.has('endChat') ? call.number('endChat') : -1;
    const match = { toOpenid: tchOpenid, chatType: WITH_TUTOR, endChat: endChat < 0 ? undefined : endChat };
    const name = call.text('toName').trim();
    const sessions = summarizedSessions(call);
    const { records, ...paging } = name
      ? call.page(sessionsNamed(call, match, name))
      : call.pageFrom(
          (count, skipped) => sessions.newest(match, count, skipped, 'lastAt'),
          sessions.count(match),
        );
    return { ...paging, records: sessions.whole(records).map((session) => workbenchRow(call, session)) };
  },

  'GET /api/exam/aiAnswerAueChatSession/getListByFromAndToOpenId': (call) => {
    const { tchOpenid: toOpenid } = ownTutor(call, 'fromOpenid');
    const match = { fromOpenid: call.text('toOpenid'), chatType: WITH_TUTOR, toOpenid };
    const sessions = summarizedSessions(call).where(match).sort(latestFirst);
    return sessions.map((session) => workbenchRow(call, session));
  },

  // Students ask this, and name the subject as their conversation does: "math" or "logic".
  'GET /api/exam/aiAnswerQueTeacher/getByOpenidAndSubject': (call) => {
    const subject = subjectNames[readSubject(call.text('subject'))];
    return (
      withProfile(call, call.records(tutors).find({ tchOpenid: call.text('userOpenid'), subject })) ?? null
    );
  },

  'GET /api/exam/aiAnswerQueTeacher/getTchByOpenid/:openid': (call) => {
    const tutor = ownTutor(call, 'openid');
    return { ...withProfile(call, tutor), ...figuresOf(call, tutor) };
  },

  'POST /api/exam/aiAnswerQueTeacher/updateById': (call) => {
    const tutor = call.records(tutors).get(call.number('id')) ?? refuse('没有这位答疑老师', 404);
    call.mustOwn(tutor.tchOpenid);
    return !!call.records(tutors).change(tutor.id, { ifShow: Number(call.number('ifShow') === AWAY) });
  },

  'GET /api/exam/aiAnswerQueTeacher/updateResByUserOpenid': (call) => {
    const { id, responses: { minutes, count } = { minutes: 0, count: 0 } } = ownTutor(call, 'tchOpenid');
    // The time is negative when the student's clock is ahead of the tutor's.
    const responses = { minutes: minutes + Math.max(0, call.number('timeRange')), count: count + 1 };
    return !!call.records(tutors).change(id, { responses });
  },
});

export const sockets = hearing({
  '/api/noToken/queWebsocket/:openid': (call, _, line) => {
    // The refund of a membership may have fallen due without any other request.
    takeDueSteps(call);
    const session = tutorSession(call);
    const { sessionIds, fromOpenid, toOpenid, endChat } = session;
    // A refusal would close the socket, too, but it would also undo the due steps that may have ended the conversation.
    if (endChat === 1) return line.close();
    const isStudent = call.account.userOpenid === fromOpenid;
    relay<AnswerMessage>(call.records(answerMessages), line, {
      ...envelope(call, sessionIds, isStudent ? toOpenid : fromOpenid),
      ...saidIn(call),
      chatType: WITH_TUTOR,
      role: isStudent ? '学生' : '老师',
    });
    summarize(call.store, session);
  },
});
