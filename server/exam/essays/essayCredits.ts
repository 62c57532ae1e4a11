// The corrections that a student has left. An account has at most one credit record.
import { noCredits, type CreditCounts, type CreditName, type Credits } from '@/features/essays/credits';
import { calls, type Call } from '../../call';
import { kind } from '../../records';
import { sampleCredits } from '../../samples/essays/essays';
import { takeDueSteps } from '../../store/orderSteps';

interface StoredCredits extends Credits {
  /** How many times the record has changed. It travels with the record, and so shows that a staff page is out of date. */
  revision?: number;
}

export const credits = kind<StoredCredits>('essayCredits', sampleCredits, ['userOpenid']);

type Counts = Partial<CreditCounts>;

export const creditsOf = (call: Call, userOpenid: string): CreditCounts =>
  call.records(credits).find({ userOpenid }) ?? noCredits;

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
    revision: (record.revision ?? 0) + 1,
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
    return call.records(credits).where({
      userOpenid: call.owner('userOpenid', 'correctAuth'),
      correctType: call.number('correctType'),
    });
  },
});
