// The corrections that a student has left. An account has at most one credit record.
import { noCredits, type CreditCounts, type CreditName, type Credits } from '@/features/essays/credits';
import { calls, versioned, type Call } from '../../call';
import { kind } from '../../records';
import { sampleCredits } from '../../samples/essays/essays';
import { takeDueSteps } from '../../store/orderSteps';

export const credits = kind<Credits>('essayCredits', sampleCredits, ['userOpenid']);

type Counts = Partial<CreditCounts>;

export const creditsOf = (call: Call, userOpenid: string): CreditCounts =>
  call.records(credits).find({ userOpenid }) ?? noCredits;

/** What staff can change of a record, with its version. */
export const editableCredits = ({ userOpenid, chineseNum, englishNum, favourableNum }: Credits) =>
  versioned({ userOpenid, chineseNum, englishNum, favourableNum });

export const sentCredits = (record: Credits) => ({ ...record, ...editableCredits(record) });

function changeCredits(call: Call, userOpenid: string, counts: Counts, sign: 1 | -1): void {
  const records = call.records(credits);
  const record =
    records.find({ userOpenid }) ??
    records.add({ userOpenid, ...noCredits, correctType: 1, handleOpenid: '', updateTime: '' });
  const changed = (name: CreditName) => Math.max(0, record[name] + sign * (counts[name] ?? 0));
  records.change(record.id, {
    chineseNum: changed('chineseNum'),
    englishNum: changed('englishNum'),
    favourableNum: changed('favourableNum'),
  });
}

export const addCredits = (call: Call, userOpenid: string, counts: Counts): void =>
  changeCredits(call, userOpenid, counts, 1);

/** No count falls below zero. A caller that must refuse in that case asks `creditsOf` first. */
export const removeCredits = (call: Call, userOpenid: string, counts: Counts): void =>
  changeCredits(call, userOpenid, counts, -1);

export default calls({
  'GET /api/essay/correctUser/getByOpenidAndType/:userOpenid/:correctType': (call) => {
    // The due steps deliver credits whose payment the app could not report, and take back refunded ones.
    takeDueSteps(call);
    const userOpenid = call.owner('userOpenid', 'correctAuth');
    return call
      .records(credits)
      .where({ userOpenid, correctType: call.number('correctType') })
      .map((record) => sentCredits(call.holds('correctAuth') ? record : { ...record, handleOpenid: '' }));
  },
});
