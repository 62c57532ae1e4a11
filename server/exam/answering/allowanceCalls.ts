// The requests on the AI allowance. They take the store's due steps first, so a membership shows even when the app was
// killed before it could report the payment, and a refund counts as soon as it is due.
import { number, record } from '@/api/read';
import { BY_PURCHASE, COUNTED, isVip, planDays, planNames, readAllowance } from '@/features/chat/allowance';
import { planOf } from '@/features/chat/membership';
import { isPaid } from '@/features/orders/order';
import { DateAddDay } from '@/utils/dateUtils';
import { attempt, type Attempt } from '../../attempts';
import { refuse, refuseRepeat, versioned, type Call } from '../../call';
import { knownOpenid } from '../../staff/namedAccount';
import { orders } from '../../store/orderRecords';
import { storeCalls } from '../../store/orderSteps';
import { timeText } from '../../time';
import {
  addMemberDays,
  allowanceOf,
  allowances,
  changeAllowance,
  forToday,
  isMember,
  type StoredAllowance,
} from './allowance';

/** The student learns whether she has bought the membership, but not which member of staff has granted it. */
const readOwn = (allowance: StoredAllowance) => ({
  ...readAllowance(allowance),
  handleOpenid: allowance.handleOpenid === BY_PURCHASE ? BY_PURCHASE : '',
});

/** The store has added the days with the payment, so this only confirms them. */
function confirmPurchase(call: Call): StoredAllowance {
  const userOpenid = call.owner();
  const hasBought = call
    .records(orders)
    .where({ userOpenid })
    .some((order) => isPaid(order) && planOf(order));
  return hasBought ? allowanceOf(call, userOpenid) : refuse('没有已支付的会员订单', 409);
}

function grant(call: Call): StoredAllowance {
  const handleOpenid = call.staff('AIAnswerAuth').userOpenid;
  const days = call.number('days');
  if (!planNames.map(planDays).includes(days)) refuse('会员天数有误', 400);
  const userOpenid = knownOpenid(call);
  const sent = { userOpenid, days };
  const id = attempt(call, { kind: 'grantedDays', sessionId: call.submission, sent }, (earlier) => {
    if (earlier) takeBack(call, earlier);
    refuseUnseen(call, allowanceOf(call, userOpenid));
    return addMemberDays(call, { ...sent, handleOpenid }).id;
  });
  return call.records(allowances).get(id) ?? refuse('该用户不存在', 404);
}

/** Takes the days of a grant back that staff correct. If the membership has changed since, they must do it in the list. */
function takeBack(call: Call, { madeId, at, sent }: Attempt): void {
  const allowance = call.records(allowances).get(madeId);
  if (!allowance || allowance.changedAt !== at) return refuseRepeat(madeId);
  const endTimer = DateAddDay(new Date(allowance.endTimer), -number(record(sent).days)).getTime();
  changeAllowance(call, allowance, { endTimer });
}

/**
 * Two members of staff may be asked for the same membership. A running one is therefore extended only from the list, by
 * somebody who has seen until when it runs.
 */
function refuseUnseen(call: Call, allowance: StoredAllowance): void {
  if (!isVip(allowance, call.now.getTime()) || call.text('version') === period(allowance).version) return;
  const end = timeText(new Date(allowance.endTimer)).slice(0, 16);
  refuse(`该用户已是会员，有效期至${end}。如需延长，请在列表中点“编辑”`, 409);
}

/** The period must be over by the service's clock, because a phone's clock may be ahead. */
function downgrade(call: Call, allowance: StoredAllowance): boolean {
  if (!call.has('type') || call.number('type') !== COUNTED || isMember(call, allowance.userOpenid))
    return false;
  return !!changeAllowance(call, allowance, { type: COUNTED });
}

/** What a grant or a purchase changes, for `refuseOutdated`. */
const period = ({ startTimer, endTimer }: StoredAllowance) => versioned({ startTimer, endTimer });

/** The rest of the sent record is ignored, because its `num` may be stale. */
function close(call: Call, allowance: StoredAllowance): boolean {
  const handleOpenid = call.staff('AIAnswerAuth').userOpenid;
  call.refuseOutdated(period(allowance));
  const now = call.now.getTime();
  return !!changeAllowance(call, allowance, { handleOpenid, startTimer: now, endTimer: now, paidDays: [] });
}

export default storeCalls({
  'GET /api/exam/aiAnswerQueAuth/getByOpenid/:userOpenid': (call) => readOwn(allowanceOf(call, call.owner())),

  // The use was counted when the question was stored, so this request changes nothing.
  'GET /api/exam/aiAnswerQueAuth/minusOneByOpenid/:userOpenid': (call) => !!call.owner(),

  'POST /api/exam/aiAnswerQueAuth/addAuth': (call) =>
    call.text('handleOpenid') === BY_PURCHASE ? readOwn(confirmPurchase(call)) : readAllowance(grant(call)),

  // An administrator's own camera sends the downgrade too. It has no times, and must not close her membership.
  'POST /api/exam/aiAnswerQueAuth/updateById': (call) => {
    const allowance = call.owned(allowances, 'id', 'AIAnswerAuth');
    const isDowngrade = allowance.userOpenid === call.account.userOpenid && !call.has('endTimer');
    return isDowngrade ? downgrade(call, allowance) : close(call, allowance);
  },

  'POST /api/exam/aiAnswerQueAuth/pageByItems/:page/:size': (call) => {
    call.staff('AIAnswerAuth');
    const found = call
      .records(allowances)
      .where()
      .filter(({ userOpenid }) => userOpenid.includes(call.text('userOpenid')))
      .toSorted((a, b) => b.changedAt - a.changedAt);
    return call.page(
      found.map((allowance) => ({ ...readAllowance(forToday(call, allowance)), ...period(allowance) })),
    );
  },
});
