// How much an account may ask: counted uses of the AI, or a membership, which also opens the tutors.
import { DateAddDay } from '@/utils/dateUtils';
import { calls, type Call } from '../../call';
import { kind, type Stored } from '../../records';

interface Allowance extends Stored {
  userOpenid: string;
  /** 0 counted uses, 1 membership. */
  type: number;
  /** Uses left. */
  num: number;
  startTimer: number;
  endTimer: number;
  handleOpenid: string;
}

const FREE_USES = 3;

/** The sample student is a member; the month of another one has just run out. */
export const allowances = kind<Allowance>(
  'allowance',
  (now) =>
    Object.entries({ qrv100001: 18, qrv100005: -2 }).map(([userOpenid, daysLeft], index) => ({
      id: index + 1,
      userOpenid,
      type: 1,
      num: FREE_USES,
      startTimer: DateAddDay(now, daysLeft - 30).getTime(),
      endTimer: DateAddDay(now, daysLeft).getTime(),
      handleOpenid: 'system',
    })),
  ['userOpenid'],
);

const allowanceOf = (call: Call, userOpenid: string) =>
  call.records(allowances).find({ userOpenid }) ??
  call
    .records(allowances)
    .add({ userOpenid, type: 0, num: FREE_USES, startTimer: 0, endTimer: 0, handleOpenid: '' });

export function isMember(call: Call, userOpenid: string): boolean {
  const { type, endTimer } = allowanceOf(call, userOpenid);
  return type === 1 && endTimer > call.now.getTime();
}

export default calls({
  'GET /api/exam/aiAnswerQueAuth/getByOpenid/:userOpenid': (call) => allowanceOf(call, call.owner()),

  // Only back to counted uses, and only once the period is over here: a phone's clock may be ahead.
  'POST /api/exam/aiAnswerQueAuth/updateById': (call) => {
    const { id, userOpenid } = call.owned(allowances);
    if (!call.has('type') || call.number('type') !== 0 || isMember(call, userOpenid)) return false;
    return !!call.records(allowances).change(id, { type: 0 });
  },
});
