// The requests with which staff list, add, change and delete the students' credit records.
import { isEqual } from '@/api/laidOver';
import { creditCountText, isCreditCount, type CreditName, type Credits } from '@/features/essays/credits';
import { accounts } from '../../accounts';
import { attempt, type Attempt } from '../../attempts';
import { calls, refuse, refuseRepeat, type Call } from '../../call';
import { timeText } from '../../time';
import { credits, editableCredits, sentCredits } from './essayCredits';

function sentCount(call: Call, name: CreditName): number {
  const sent = call.sent[name] ?? '';
  const isValid = (typeof sent === 'string' || typeof sent === 'number') && isCreditCount(String(sent));
  return isValid ? Number(sent) : refuse(creditCountText, 400);
}

/** The account and the counts of the request. The account must exist. */
function formOf(call: Call) {
  const userOpenid = call.text('userOpenid');
  if (!call.records(accounts).find({ userOpenid })) refuse('未查询到该用户，请检查openid是否有误', 400);
  return {
    userOpenid,
    chineseNum: sentCount(call, 'chineseNum'),
    englishNum: sentCount(call, 'englishNum'),
    favourableNum: sentCount(call, 'favourableNum'),
  };
}

/** Refuses a write that has given an account a second record, which rolls it back. */
function mustBeOnly(call: Call, { userOpenid }: Pick<Credits, 'userOpenid'>): void {
  if (call.records(credits).where({ userOpenid }).length > 1)
    refuse('该用户已有批改次数记录，请查询后修改', 400);
}

const signature = (call: Call) => ({
  handleOpenid: call.staff('correctAuth').userOpenid,
  updateTime: timeText(call.now),
});

const recordOf = (call: Call) =>
  call.records(credits).get(call.number('id')) ?? refuse('该记录不存在或已被删除', 404);

function add(call: Call): number {
  const signed = signature(call);
  const form = formOf(call);
  return attempt(call, { kind: credits.name, sessionId: call.submission, sent: form }, (earlier) => {
    if (earlier) takeBack(call, earlier);
    const { id } = call.records(credits).add({ ...signed, ...form, correctType: 1 });
    mustBeOnly(call, form);
    return id;
  });
}

/** Credits that the student has bought or spent since must not go over to another account. */
function takeBack(call: Call, { madeId, sent }: Attempt): void {
  const record = call.records(credits).get(madeId);
  if (record && !isEqual(record, { ...record, ...sent })) refuseRepeat(madeId);
  call.records(credits).remove(madeId);
}

function change(call: Call): boolean {
  const signed = signature(call);
  const record = recordOf(call);
  const form = formOf(call);
  const isRepeated = JSON.stringify({ ...record, ...form }) === JSON.stringify(record);
  // Storing counts from an outdated copy would give a spent credit back, or take a bought one away.
  if (!isRepeated) call.refuseOutdated(editableCredits(record));
  call.records(credits).change(record.id, { ...form, ...signed });
  mustBeOnly(call, form);
  return true;
}

export default calls({
  'GET /api/essay/correctUser/page/:page/:size': (call) => {
    call.staff('correctAuth');
    return call.page(call.records(credits).where().map(sentCredits));
  },

  'POST /api/essay/correctUser/add': add,
  'POST /api/essay/correctUser/updateRecordById': change,

  'DELETE /api/essay/correctUser/removeById/:id': (call) => {
    call.staff('correctAuth');
    const record = recordOf(call);
    call.refuseOutdated(editableCredits(record));
    return call.records(credits).remove(record.id);
  },
});
