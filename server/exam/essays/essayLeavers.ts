// What becomes of the essay jobs of a teacher or a student who deletes their account.
import { isIn, passed, roborders, SYSTEM_ASSIGNED, waiting, type JobType } from '@/features/essays/job';
import type { Call } from '../../call';
import { blankJob } from './blankJob';
import { jobs, roundsOf } from './essayJobs';
import { ratings, teacherOf, teachers } from './essayTeachers';
import { endPendingTransfer } from './transferRequests';

const noHolder = {
  fine: { tchOpenid: SYSTEM_ASSIGNED, tchName: SYSTEM_ASSIGNED, roborder: roborders.free, tchCid: '' },
  simple: { tchOpenid: '' },
};

const withoutStudent = { nickName: '已注销用户', apprContext: '学生已注销账号，作业内容已删除' };

/** Corrected jobs lose their holder too, because a rejection or a resubmission can make them wait again. */
function returnToOrderLists(call: Call, type: JobType, tchOpenid: string): void {
  for (const job of call.records(jobs[type]).where({ tchOpenid }))
    call
      .records(jobs[type])
      .change(job.id, { ...noHolder[type], ...(isIn(job, waiting) && { actualName: '' }) });
}

/** A job that has passed once keeps only its score and what its teacher's pay and rank need. The others go with the account. */
function keepPassedJobs(call: Call, type: JobType, userOpenid: string): void {
  for (const job of call.records(jobs[type]).where({ userOpenid })) {
    const { id, apprType, sysType, sysYear, tchOpenid, actualName, isSettlement, upTimestamp, passedAt } =
      job;
    if (isIn(job, passed) || (type === 'fine' && roundsOf(call, job).length > 0)) {
      const kept = { apprType, sysType, sysYear, tchOpenid, actualName, isSettlement, upTimestamp, passedAt };
      call
        .records(jobs[type])
        .change(id, { ...blankJob, ...passed, ...kept, ...withoutStudent, apprScore: job.apprScore });
    } else if (type === 'simple') endPendingTransfer(call, id);
  }
}

/** Must run before the account's records are deleted. */
export function leaveEssayJobs(call: Call, openid: string): void {
  for (const type of ['fine', 'simple'] as const) {
    returnToOrderLists(call, type, openid);
    keepPassedJobs(call, type, openid);
  }
  // A rating is the student's record, and it keeps her from rating the same correction again.
  for (const { id } of call.records(ratings).where({ tchOpenid: openid }))
    call.records(ratings).change(id, { tchOpenid: '', tchName: '' });
  const teacher = teacherOf(call, openid);
  if (teacher) call.records(teachers).remove(teacher.id);
}
