// The records of the older math assistant. An account has one conversation with it and one count of uses.
// The assistant itself (outside/assistants.ts) stores the messages and counts the uses.
import { messageType } from '@/features/chat/conversations';
import {
  MATH_ASSISTANT,
  MATH_USES_A_DAY,
  mathBot,
  type MathCount,
  type MathMessage as SentMessage,
} from '@/features/chat/mathAssistant';
import { formatTime2 } from '@/utils/dateUtils';
import { calls, type Call } from '../call';
import { sentHelpfulness } from '../chat/messages';
import { counted, kind, type Stored } from '../records';
import { sampleMathMessages, sampleMathSessions } from '../samples/chat/aiConversations';
import { timeText } from '../time';

export interface MathSession extends Stored {
  /** The time of its creation in ms, which two accounts can have in common. Messages are found by their owner. */
  sessionIds: string;
  fromOpenid: string;
  sendTime: string;
}

export type MathMessage = SentMessage & { userOpenid: string };

const sessions = kind<MathSession>('mathSession', sampleMathSessions, ['fromOpenid']);
const messages = counted(kind<MathMessage>('mathMessage', sampleMathMessages, ['userOpenid']));
/** `day` is the day in China for which `gptNum` holds. */
const counts = kind<MathCount & { day: string }>('mathCount', undefined, ['userOpenid']);

function sessionOf(call: Call, sessionIds = ''): MathSession {
  const fromOpenid = call.owner('fromOpenid');
  return (
    call.records(sessions).find({ fromOpenid }) ??
    call
      .records(sessions)
      .add({ fromOpenid, sessionIds: sessionIds || String(call.now.getTime()), sendTime: timeText(call.now) })
  );
}

/** The caller's count for today. The first use of it on a day refills it. */
function countOf(call: Call) {
  const userOpenid = call.owner();
  const refilled = { gptNum: MATH_USES_A_DAY, day: formatTime2(call.now) };
  const known = call.records(counts).find({ userOpenid });
  if (!known) return call.records(counts).add({ userOpenid, gptType: MATH_ASSISTANT, ...refilled });
  return known.day === refilled.day ? known : (call.records(counts).change(known.id, refilled) ?? known);
}

/** Counts one use and stores the question with its answer. Gives false, and stores nothing, when no use is left. */
export function keepMathExchange(call: Call, question: string, answer: string): boolean {
  const { id, gptNum } = countOf(call);
  if (gptNum <= 0) return false;
  call.records(counts).change(id, { gptNum: gptNum - 1 });
  const { userOpenid, nickName } = call.account;
  const { sessionIds } = sessionOf(call);
  const both = { userOpenid, sessionIds, createTimer: call.now.getTime(), type: messageType.text };
  const keep = (fromOpenid: string, fromName: string, content: string) =>
    call.records(messages).add({ ...both, fromOpenid, fromName, content, ifRight: undefined });
  keep(userOpenid, nickName, question);
  keep(mathBot.openid, mathBot.name, answer);
  return true;
}

export default calls({
  'POST /api/system/chatgptSession/pageByItems/:page/:size': (call) => {
    const { nickName: fromName, avatar: fromAvatar } = call.account;
    const sides = { fromName, fromAvatar, toOpenid: mathBot.openid, toName: mathBot.name };
    const own = call.records(sessions).where({ fromOpenid: call.owner('fromOpenid') });
    return call.page(own.map((session) => ({ ...session, ...sides, chatClass: MATH_ASSISTANT })));
  },

  'POST /api/system/chatgptSession/add': (call) => sessionOf(call, call.text('sessionIds')).id,

  'GET /api/system/chatgptDetail/sessionIdByPage/:page/:size': (call) =>
    call.pageOf(call.records(messages), { userOpenid: call.account.userOpenid }),

  'PUT /api/system/chatgptDetail/updateById': (call) => {
    const { id, fromOpenid } = call.owned(messages);
    const ifRight = sentHelpfulness(call, fromOpenid === mathBot.openid);
    return !!call.records(messages).change(id, { ifRight });
  },

  'GET /api/system/gptNum/getByOpenid/:userOpenid': (call) =>
    call.records(counts).find({ userOpenid: call.owner() }) && countOf(call),

  // The figures that the app sends with these two requests are ignored.
  'POST /api/system/gptNum/add': (call) => countOf(call).id,
  'PUT /api/system/gptNum/updateById': (call) => !!call.owned(counts),
});
