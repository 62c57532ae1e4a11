// The requests with which staff list, add, change and delete the students' credit records.
import { creditCountText, isCreditCount, type CreditName } from '@/features/essays/credits';
import { accounts } from '../../accounts';
import { calls, refuse, type Call } from '../../call';
import { timeText } from '../../time';
import { credits } from './essayCredits';

function sentCount(call: Call, name: CreditName): number {
  const sent = call.sent[name] ?? '';
  const isValid = (typeof sent === 'string' || typeof sent === 'number') && isCreditCount(String(sent));
  return isValid ? Number(sent) : refuse(creditCountText, 400);
}

/** The account and the counts of the request. The account must exist, and have no record but the one being changed. */
function sentCredits(call: Call, changedId?: number) {
  const userOpenid = call.text('userOpenid');
  if (!call.records(accounts).find({ userOpenid })) refuse('未查询到该用户，请检查openid是否有误', 400);
  const existing = call.records(credits).find({ userOpenid });
  if (existing && existing.id !== changedId) refuse('该用户已有批改次数记录，请查询后修改', 400);
  return {
    userOpenid,
    chineseNum: sentCount(call, 'chineseNum'),
    englishNum: sentCount(call, 'englishNum'),
    favourableNum: sentCount(call, 'favourableNum'),
  };
}

const signature = (call: Call) => ({
  handleOpenid: call.staff('correctAuth').userOpenid,
  updateTime: timeText(call.now),
});

const recordOf = (call: Call) =>
  call.records(credits).get(call.number('id')) ?? refuse('该记录不存在或已被删除', 404);

function change(call: Call): boolean {
  const signed = signature(call);
  const record = recordOf(call);
  const sent = sentCredits(call, record.id);
  const { revision = 0 } = record;
  if (call.number('revision') !== revision) {
    const isRepeated = JSON.stringify({ ...record, ...sent }) === JSON.stringify(record);
    // Storing counts from an outdated copy would give a spent credit back, or take a bought one away.
    return isRepeated || refuse('该用户的次数刚有变动，请核对后重新修改', 409, { current: record });
  }
  return !!call.records(credits).change(record.id, { ...sent, ...signed, revision: revision + 1 });
}

export default calls({
  'GET /api/essay/correctUser/page/:page/:size': (call) => {
    call.staff('correctAuth');
    return call.page(call.records(credits).where());
  },

  'POST /api/essay/correctUser/add': (call) =>
    call.records(credits).add({ ...signature(call), ...sentCredits(call), correctType: 1 }).id,

  'POST /api/essay/correctUser/updateRecordById': change,

  'DELETE /api/essay/correctUser/removeById/:id': (call) => {
    call.staff('correctAuth');
    return call.records(credits).remove(recordOf(call).id);
  },
});
