// The early clock-in, its ranking and the reminder time. The day, the points and the streak follow from the service's
// own clock and records, whatever the phone has sent.
import {
  afterClockIn,
  clockInDayKey,
  clockInWindow,
  isInClockInWindow,
  outsideWindowText,
  readPunchRecord,
  type PunchReminder,
} from '@/features/clockIn/punchRecord';
import { calls, refuse, type Call } from '../call';
import { kind } from '../records';
import { sampleClockIns, sampleEarlyRisers, sampleReminders } from '../samples/planner/clockIns';
import { classmateClockIn, type ClockIn, type EarlyRiser } from './classmateClockIn';

export const clockIns = kind<ClockIn>('punchClockRank', sampleClockIns, ['stuOpenid']);
export const reminders = kind<PunchReminder>('punchClock', sampleReminders, ['stuOpenid']);
const earlyRisers = kind<EarlyRiser>('earlyRiser', sampleEarlyRisers);

/** The records of the students and the sample classmates, by points and then by the earlier clock-in. */
function ranking(call: Call): ClockIn[] {
  const classmates = call
    .records(earlyRisers)
    .where()
    .map((riser) => classmateClockIn(riser, call.now));
  return [...call.records(clockIns).where(), ...classmates].toSorted(
    (one, other) => other.points - one.points || one.at - other.at,
  );
}

const countOn = (call: Call, dayKey: number) =>
  ranking(call).filter(({ punchTimeStamp }) => punchTimeStamp === dayKey).length;

/** Returns the id of the caller's record. A second clock-in of a day changes nothing. */
function clockIn(call: Call): number {
  const stuOpenid = call.owner('stuOpenid');
  const records = call.records(clockIns);
  const held = records.find({ stuOpenid });
  const today = clockInDayKey(call.now);
  if (held?.punchTimeStamp === today) return held.id;
  if (!isInClockInWindow(call.now)) refuse(outsideWindowText, 400);
  const { nickName: stuName, avatar } = call.account;
  const figures = afterClockIn(held, today, countOn(call, today));
  return records.put({ stuOpenid }, { stuOpenid, stuName, avatar, ...figures, at: call.now.getTime() }).id;
}

/** The time is only stored: this service sends no reminders. */
function keepReminder(call: Call): number {
  const stuOpenid = call.owner('stuOpenid');
  const tipTime = call.text('tipTime');
  const { min, max } = clockInWindow;
  if (!/^\d\d:[0-5]\d$/.test(tipTime) || tipTime < min || tipTime > max)
    refuse(`提醒时间需在 ${min} 到 ${max} 之间`, 400);
  const reminder = { stuOpenid, stuName: call.account.nickName, tipTime, cid: call.text('cid') };
  return call.records(reminders).put({ stuOpenid }, reminder).id;
}

export default calls({
  'GET /api/plan/punchClockRank/getByStuOpenid/:openid': (call) => {
    const held = call.records(clockIns).find({ stuOpenid: call.owner('openid') });
    return held && readPunchRecord(held);
  },

  'GET /api/plan/punchClockRank/getCountOfTodayPunch/:dayKey': (call) => countOn(call, call.number('dayKey')),

  'POST /api/plan/punchClockRank/add': clockIn,
  'PUT /api/plan/punchClockRank/updateById': (call) => clockIn(call) > 0,

  // An account id can be used to sign in, so the ranking shows only the caller's own.
  'GET /api/plan/punchClockRank/page/:page/:size': (call) =>
    call.page(
      ranking(call).map(({ stuOpenid, ...rest }) =>
        readPunchRecord(stuOpenid === call.account.userOpenid ? { ...rest, stuOpenid } : rest),
      ),
    ),

  'GET /api/plan/punchClockRank/getAllWithTec': (call) => {
    call.staff('earlyClockIn');
    return ranking(call).map(readPunchRecord);
  },

  'GET /api/plan/punchClock/getOpenidClock/:openid': (call) =>
    call.records(reminders).find({ stuOpenid: call.owner('openid') }),

  'POST /api/plan/punchClock/add': keepReminder,
  'PUT /api/plan/punchClock/updateById': (call) => keepReminder(call) > 0,
});
