// The requests of the pay page. All of them concern the signed-in teacher.
import { readPage } from '@/api/pages';
import { isRecord, number, record } from '@/api/read';
import { isNewId } from '@/api/service';
import { currentOwner, readUser } from '@/api/user';
import { essayPath, exam, fetchEssayConfig } from '@/features/essays/essayApi';
import { claimFor, readDue, readPayRecord, readRankInfo } from '@/features/essays/pay';
import type { Payee, SettleWorkNums } from '@/features/essays/pay';

/**
 * The query names the signed-in teacher, and the response has to be a record because the callers
 * read named fields from it.
 */
const fetchOwn = (call: string) =>
  exam.get(essayPath(call), { tchOpenid: currentOwner() }, { accepts: isRecord });

export const fetchDue = async () => readDue(await fetchOwn('correctLimit/getCheckedSettleWorkNums'));

export const fetchRankInfo = async () => readRankInfo(await fetchOwn('teacher/getCorTchRank'));

/**
 * Either count above zero is enough: other_chinese 0 with english_two 1 gives true.
 */
export async function fetchHasBadRatings(): Promise<boolean> {
  const counts = record(await fetchOwn('correctEvaluate/getJobWarningNum'));
  return number(counts.other_chinese) > 0 || number(counts.english_two) > 0;
}

/**
 * Only the records of this one page are returned, and the other data of the page is dropped.
 */
export async function fetchPayRecords() {
  const data = await exam.get(essayPath('correctPay/pageByUserOpenid', 1, 30), {
    userOpenid: currentOwner(),
  });
  return readPage(data, readPayRecord).records;
}

/**
 * Only an explicit false lifts the limit. A missing setting counts as limited, the same default
 * that `useWithdrawal` uses while nothing is loaded.
 */
export const fetchIsLimited = async () => record((await fetchEssayConfig(8))[0]).limitWithdrawal !== false;

export function sendPayRequest(counts: SettleWorkNums, payee: Payee, isLimited: boolean): Promise<unknown> {
  // Read once, so that the body and the `owner` option name the same teacher.
  const userOpenid = currentOwner();
  // `payee` is spread last, so its fields would win over any earlier field of the same name.
  return exam.post(
    essayPath(isLimited ? 'correctPay/addAndPayLimit' : 'correctPay/add'),
    { nickName: readUser().nickName, userOpenid, ...claimFor(counts), remark: 'QuorviApp作业提现', ...payee },
    { owner: userOpenid, accepts: isNewId },
  );
}
