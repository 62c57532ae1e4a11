// The sample transfer requests, pay requests and ratings of the teachers qrv100002 and qrv100006. They agree with the
// sample jobs.
import { inReview, isIn, waiting, type JobState } from '@/features/essays/job';
import { claimFor, payStates, readSettleWorkNums, settlements } from '@/features/essays/pay';
import { transferStates, type TransferRequest } from '@/features/essays/transfer';
import { DateAddDay } from '@/utils/dateUtils';
import type { PayRequest } from '../../exam/essays/essayPay';
import type { Rating } from '../../exam/essays/essayRounds';
import { timeText } from '../../time';
import { sampleEarnings, sampleRounds, sampleSimpleJobs } from './essays';

/**
 * Derives transfer requests, pay requests and ratings for two teachers. Transfers and ratings look
 * their jobs up in the sample jobs, earnings and rounds built for the same `now`, so their ids
 * refer to existing rows. The pay requests state their counts by hand and must be kept in step
 * with the settled and claimed jobs.
 */
const zhou = 'qrv100002';
const gu = 'qrv100006';

export function sampleTransfers(now: Date): TransferRequest[] {
  const simpleJobs = sampleSimpleJobs(now);
  // Counts from the end of the list: 1 is the last matching job, and the result is undefined when
  // there are too few.
  const heldBy = (holder: string, state: JobState, fromEnd: number) =>
    simpleJobs.filter((job) => job.tchOpenid === holder && isIn(job, state)).at(-fromEnd);
  const { pending, accepted, returned } = transferStates;
  // An accepted job is looked up with the receiver, who holds it now; a returned or pending one is
  // still with the sender. Each request uses a different job.
  const requests = [
    { fromOpenid: zhou, toOpenid: gu, isStatus: accepted, job: heldBy(gu, inReview, 1) },
    { fromOpenid: gu, toOpenid: zhou, isStatus: accepted, job: heldBy(zhou, inReview, 3) },
    { fromOpenid: zhou, toOpenid: gu, isStatus: returned, job: heldBy(zhou, inReview, 2) },
    { fromOpenid: gu, toOpenid: zhou, isStatus: returned, job: heldBy(gu, inReview, 2) },
    { fromOpenid: zhou, toOpenid: gu, isStatus: pending, job: heldBy(zhou, inReview, 1) },
    { fromOpenid: gu, toOpenid: zhou, isStatus: pending, job: heldBy(gu, waiting, 1) },
  ];
  // A request whose job was not found is dropped, and its id is left out as well.
  return requests.flatMap(({ job, ...request }, index) =>
    job
      ? { id: index + 1, ...request, jobId: job.id, apprType: job.apprType, sysYear: job.sysYear, jobType: 1 }
      : [],
  );
}

/**
 * The paid request matches the two settled jobs of each kind, and the one under review matches two
 * simple jobs and one fine job under way. The refused request claims the same counts as the paid
 * one.
 */
export const samplePayRequests = (now: Date): PayRequest[] =>
  [
    { userOpenid: zhou, nickName: '周老师', daysAgo: 14, ifChecked: payStates.refused, fine: 2 },
    { userOpenid: zhou, nickName: '周老师', daysAgo: 12, ifChecked: payStates.paid, fine: 2 },
    { userOpenid: gu, nickName: '顾老师', daysAgo: 1, ifChecked: payStates.underReview, fine: 1 },
  ].map(({ daysAgo, fine, ...request }, index) => ({
    id: index + 1,
    ...request,
    ...claimFor(readSettleWorkNums({ simple_chinese: 2, other_chinese: fine })),
    alipayName: request.nickName,
    alipayAccount: `${request.userOpenid}@example.com`,
    remark: 'QuorviApp作业提现',
    createTime: timeText(DateAddDay(now, -daysAgo)),
  }));

export function sampleRatings(now: Date): Rating[] {
  // Fine and simple jobs are both numbered from 1, so rounds must be narrowed to one type before
  // `limitId` is compared.
  const rounds = sampleRounds(now).filter(({ type, tchOpenid }) => type === 'fine' && tchOpenid === gu);
  return sampleEarnings(now)
    .filter(
      (one) => one.type === 'fine' && one.userOpenid === gu && one.isSettlement === settlements.underWay,
    )
    .map(({ jobId, apprType }, index) => {
      // Without a matching round the rating would get link 0 and no student.
      const { id: essayLinkId = 0, userOpenid = '' } = rounds.find(({ limitId }) => limitId === jobId) ?? {};
      return {
        id: index + 1,
        jobId,
        evaType: 1,
        essayLinkId,
        userOpenid,
        tchOpenid: gu,
        apprType,
        profIndex: 2,
        resIndex: 1.5,
        evaluate: '等了三天才批完，总评也太简略。',
        ratedAt: now.getTime(),
      };
    });
}
