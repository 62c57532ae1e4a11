// How much an account may ask: counted uses of the AI, or a membership, which also opens the tutors.
import { COUNTED, isVip, MEMBERSHIP, NO_USES_LEFT, type Allowance } from '@/features/chat/allowance';
import { DateAddDay, formatTime2 } from '@/utils/dateUtils';
import { calls, refuse, type Call } from '../../call';
import { kind } from '../../records';

/** `day` is the day in China for which `num` holds. */
type StoredAllowance = Allowance & { day?: string };

const FREE_USES = 3;

/** The sample student is a member; the month of another one has just run out. */
export const allowances = kind<StoredAllowance>(
  'allowance',
  (now) =>
    Object.entries({ qrv100001: 18, qrv100005: -2 }).map(([userOpenid, daysLeft], index) => ({
      id: index + 1,
      userOpenid,
      type: MEMBERSHIP,
      num: FREE_USES,
      startTimer: DateAddDay(now, daysLeft - 30).getTime(),
      endTimer: DateAddDay(now, daysLeft).getTime(),
      handleOpenid: 'system',
    })),
  ['userOpenid'],
);

/** The account's record for today. Each day brings three uses; those that were left over are not carried on. */
export function allowanceOf(call: Call, userOpenid: string): StoredAllowance {
  const records = call.records(allowances);
  const refilled = { num: FREE_USES, day: formatTime2(call.now) };
  const known = records.find({ userOpenid });
  if (!known)
    return records.add({
      userOpenid,
      type: COUNTED,
      startTimer: 0,
      endTimer: 0,
      handleOpenid: '',
      ...refilled,
    });
  return known.day === refilled.day ? known : (records.change(known.id, refilled) ?? known);
}

export const isMember = (call: Call, userOpenid: string): boolean =>
  isVip(allowanceOf(call, userOpenid), call.now.getTime());

/** Takes one use for a question that is about to be stored, unless the caller is a member. */
export function countQuestion(call: Call): void {
  const allowance = allowanceOf(call, call.account.userOpenid);
  if (isVip(allowance, call.now.getTime())) return;
  if (allowance.num <= 0) refuse('今天的AI对话次数已用完', NO_USES_LEFT);
  call.records(allowances).change(allowance.id, { num: allowance.num - 1 });
}

export default calls({
  'GET /api/exam/aiAnswerQueAuth/getByOpenid/:userOpenid': (call) => allowanceOf(call, call.owner()),

  // The use was counted when the question was stored, so this request changes nothing.
  'GET /api/exam/aiAnswerQueAuth/minusOneByOpenid/:userOpenid': (call) => !!call.owner(),

  // Only back to counted uses, and only once the period is over here: a phone's clock may be ahead.
  'POST /api/exam/aiAnswerQueAuth/updateById': (call) => {
    const { id, userOpenid } = call.owned(allowances);
    if (!call.has('type') || call.number('type') !== 0 || isMember(call, userOpenid)) return false;
    return !!call.records(allowances).change(id, { type: 0 });
  },
});
