// A student's live conversation with a tutor: its socket, its end, and the tutor's workbench with its figures.
import {
  AWAY,
  READ,
  readSubject,
  REVOKED,
  subjectNames,
  UNREAD,
  WITH_TUTOR,
} from '@/features/chat/conversations';
import { sum } from '@/utils/lists';
import { accounts } from '../../accounts';
import { calls, refuse, type Call } from '../../call';
import { asSent, latestFirst, refuseClosed } from '../../chat/conversations';
import { envelope, relay, revoke, saidIn } from '../../chat/messages';
import { hearing } from '../../sockets';
import { takeDueSteps } from '../../store/orderSteps';
import { timeText } from '../../time';
import {
  answerMessages,
  answerSessions,
  lastArrivals,
  partySession,
  tutors,
  withLastMessage,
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

/** The fields that tell a tutor's conversations apart. They are read from the index, because a tutor has thousands. */
const sessionsOf = (call: Call, { tchOpenid }: Tutor) =>
  call
    .records(answerSessions)
    .pick({ toOpenid: tchOpenid, chatType: WITH_TUTOR }, [
      'sessionIds',
      'fromOpenid',
      'endChat',
      'createTime',
    ]);

type ListedSession = ReturnType<typeof sessionsOf>[number];

/**
 * The student's messages since the tutor last wrote. They wait for an answer, also when the tutor has read them. Neither a
 * revoked message nor the away note, which has no role, counts.
 */
function unanswered(call: Call, { sessionIds }: AnswerSession): AnswerMessage[] {
  const said = call
    .records(answerMessages)
    .where({ sessionIds })
    .filter(({ role, isRead }) => role !== '' && isRead !== REVOKED);
  const answer = said.findIndex(({ role }) => role === '老师');
  return answer < 0 ? said : said.slice(0, answer);
}

/** The sides are swapped, so that the tutor is the "from" side. */
function workbenchRows(call: Call, listed: ListedSession[]) {
  const messages = call.records(answerMessages);
  const sessions = call.records(answerSessions).whole(listed);
  const swapped = sessions.map((session) => ({
    ...session,
    fromOpenid: session.toOpenid,
    toOpenid: session.fromOpenid,
  }));
  return swapped.map(withLastMessage(call)).map((described) => {
    const row = { ...described, unreadNum: unanswered(call, described).length };
    const { sessionIds, toOpenid: student } = row;
    // The row shows what the student asked, not the away note that followed it.
    const asked =
      messages.find({ sessionIds })?.role === '' && messages.find({ sessionIds, fromOpenid: student });
    return asked ? { ...row, detailDao: asSent(asked) } : row;
  });
}

/** The id of the newest message in each conversation that fits, revoked ones left out. */
function newestSaid(call: Call, match: { toOpenid: string } | { fromOpenid: string }, role: '学生' | '老师') {
  const messages = call.records(answerMessages);
  const ids = new Map<string, number>();
  for (const isRead of [UNREAD, READ])
    for (const { name, id } of messages.newestOfEach(
      { ...match, role, isRead },
      { by: 'sessionIds', read: 'arrivedAt' },
    ))
      ids.set(name, Math.max(id, ids.get(name) ?? 0));
  return ids;
}

function figuresOf(call: Call, tutor: Tutor) {
  const { tchOpenid } = tutor;
  const asked = newestSaid(call, { toOpenid: tchOpenid }, '学生');
  const answered = newestSaid(call, { fromOpenid: tchOpenid }, '老师');
  const isWaiting = ({ sessionIds, endChat }: ListedSession) =>
    endChat === 0 && (asked.get(sessionIds) ?? 0) > (answered.get(sessionIds) ?? 0);
  const scores = call
    .records(answerRatings)
    .where({ serviceOpenid: tchOpenid })
    .map(({ score }) => score);
  const { minutes = 0, count = 0 } = tutor.responses ?? {};
  return {
    solveNum: answered.size,
    unSolveNum: sessionsOf(call, tutor).filter(isWaiting).length,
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
  'GET /api/exam/aiAnswerQueChatDetail/revokes': (call) =>
    revoke(call, call.records(answerMessages), tutorSession(call).sessionIds),

  // The student ends a conversation. Nothing else about it can be changed, and it cannot be opened again.
  'POST /api/exam/aiAnswerAueChatSession/updateById': (call) => {
    const session = call.records(answerSessions).get(call.number('id')) ?? refuseClosed();
    call.mustOwn(session.fromOpenid);
    return call.number('endChat') === 1 && !!call.records(answerSessions).change(session.id, { endChat: 1 });
  },

  'POST /api/exam/aiAnswerAueChatSession/pageByTchFrom/:page/:size': (call) => {
    const name = call.text('toName').trim();
    const state = call.has('endChat') ? call.number('endChat') : -1;
    const students = call.records(accounts);
    const isNamed = (userOpenid: string) => !name || !!students.find({ userOpenid })?.nickName.includes(name);
    const tutor = ownTutor(call, 'fromOpenid');
    const arrivedAt = lastArrivals(call, tutor.tchOpenid);
    const found = sessionsOf(call, tutor)
      .filter(({ endChat, fromOpenid }) => (state < 0 || endChat === state) && isNamed(fromOpenid))
      .map((session) => ({ ...session, arrivedAt: arrivedAt(session) }))
      .sort((a, b) => b.arrivedAt - a.arrivedAt);
    const { records, ...paging } = call.page(found);
    return { ...paging, records: workbenchRows(call, records) };
  },

  'GET /api/exam/aiAnswerAueChatSession/getListByFromAndToOpenId': (call) => {
    const student = call.text('toOpenid');
    const listed = sessionsOf(call, ownTutor(call, 'fromOpenid'));
    return workbenchRows(
      call,
      listed.filter(({ fromOpenid }) => fromOpenid === student),
    ).sort(latestFirst);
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
    const { sessionIds, fromOpenid, toOpenid, endChat } = tutorSession(call);
    // A refusal would close the socket, too, but it would also undo the due steps that may have ended the conversation.
    if (endChat === 1) return line.close();
    const isStudent = call.account.userOpenid === fromOpenid;
    relay<AnswerMessage>(call, call.records(answerMessages), line, {
      ...envelope(call, sessionIds, isStudent ? toOpenid : fromOpenid),
      ...saidIn(call),
      chatType: WITH_TUTOR,
      role: isStudent ? '学生' : '老师',
    });
  },
});
