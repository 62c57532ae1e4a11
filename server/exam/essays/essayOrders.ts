// The three lists of jobs that teachers may take, and the taking. A take checks and changes its job in one transaction,
// so only the first of two teachers gets it.
import { holderOf, isIn, roborders, SYSTEM_ASSIGNED, waiting, type JobType } from '@/features/essays/job';
import { LOST_RACE, lostRaceText, noRights, quotaOf } from '@/features/essays/orders';
import { quotaRefusal, rightsRefusal } from '@/features/essays/orders';
import type { PermissionKey } from '@/features/staff/permissions';
import { calls, refuse, type Call } from '../../call';
import { jobs, specialtyOf, type Job } from './essayJobs';
import { teacherOf } from './essayTeachers';
import { changeHolder } from './essayTransfers';

const limitGrab = 5;

/** A fine job may be grabbed once its teacher has left it unopened for this long, in ms. */
const GRAB_AFTER = 24 * 3_600_000;

interface OrderList {
  type: JobType;
  key: PermissionKey;
  /** Whether the caller may take this waiting job. */
  offers: (job: Job, call: Call) => boolean;
}

const simple: OrderList = { type: 'simple', key: 'jobSimpleOrder', offers: (job) => !holderOf(job) };

const assigned: OrderList = {
  type: 'fine',
  key: 'jobOrder',
  offers: (job) => job.tchOpenid === SYSTEM_ASSIGNED,
};

const overdue: OrderList = {
  type: 'fine',
  key: 'jobOrder',
  offers: (job, { account, now }) =>
    job.roborder === roborders.free &&
    !job.actualName &&
    !['', account.userOpenid].includes(holderOf(job)) &&
    now.getTime() - job.upTimestamp >= GRAB_AFTER,
};

/** Oldest first. The essay and its photos are left out, because only the teacher who takes a job may read them. */
function ordersIn(call: Call, { type, key, offers }: OrderList) {
  call.staff(key);
  return call
    .records(jobs[type])
    .where({ ...waiting, sysYear: call.text('sysYear') || undefined })
    .filter((job) => offers(job, call))
    .sort((a, b) => a.upTimestamp - b.upTimestamp || a.id - b.id)
    .map((job) => {
      const { id, nickName, sysYear, sysType, apprType, followTch, userRemark } = job;
      const enterInfo = specialtyOf(call, job);
      return { id, nickName, sysYear, sysType, apprType, followTch, userRemark, enterInfo };
    });
}

const quota = (call: Call, tchOpenid: string) =>
  quotaOf({
    JobNum: call.records(jobs.fine).where({ ...waiting, tchOpenid, apprUpNum: 1 }).length,
    simpleJobNum: call.records(jobs.simple).where({ ...waiting, tchOpenid }).length,
    limitGrab,
  });

/** Returns false when another teacher was faster. The winner's repeated request returns true again. */
function take(call: Call, { type, key, offers }: OrderList): boolean {
  const { userOpenid: tchOpenid, nickName: tchName } = call.staff(key);
  const job = call.records(jobs[type]).get(call.number('id')) ?? refuse('该作业已被学生撤销', 404);
  if (job.tchOpenid === tchOpenid) return true;

  const unfit = rightsRefusal(teacherOf(call, tchOpenid) ?? noRights, type);
  if (unfit) refuse(unfit, 403);
  if (!isIn(job, waiting) || !offers(job, call))
    return job.actualName ? false : refuse('该作业暂不能接单', 409);
  const full = quotaRefusal(quota(call, tchOpenid));
  if (full) refuse(full, 409);

  changeHolder(call, type, job, { tchOpenid, tchName }, { tchCid: call.text('tchCid') });
  return true;
}

const grabWrok = (call: Call, list: OrderList) =>
  take(call, list) ? '接单成功' : refuse(lostRaceText, LOST_RACE);

export default calls({
  'GET /api/essay/correctLimit/getTchOneCorrectJob': (call) => {
    call.staff('jobOrder', 'jobSimpleOrder');
    return quota(call, call.owner('tchOpenid'));
  },

  'GET /api/essay/simpleCorrect/pageSimpleJobList/:page/:size': (call) => call.page(ordersIn(call, simple)),
  'GET /api/essay/correctLimit/listSysAssign': (call) => ordersIn(call, assigned),
  'POST /api/essay/correctLimit/listWroksByGrab': (call) => ordersIn(call, overdue),

  'POST /api/essay/simpleCorrect/grabWrok': (call) => grabWrok(call, simple),
  'POST /api/essay/correctLimit/grabWrok': (call) => grabWrok(call, assigned),
  'POST /api/essay/correctLimit/grabOverTimeWork': (call) => take(call, overdue),
});
