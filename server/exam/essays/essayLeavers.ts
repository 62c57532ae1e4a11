// What becomes of the essay jobs of a teacher or a student who deletes their account.
import { inReview, isIn, passed, roborders, SYSTEM_ASSIGNED, waiting } from '@/features/essays/job';
import { jobTypes, type JobType } from '@/features/essays/job';
import { formerUser } from '../../accounts';
import type { Call } from '../../call';
import { blankJob } from './blankJob';
import { jobs } from './essayJobs';
import { earn } from './essayPay';
import { ratings, rounds, roundsOf } from './essayRounds';
import { teacherOf, teachers } from './essayTeachers';
import { endPendingTransfer } from './transferRequests';

const noHolder = {
  fine: { tchOpenid: SYSTEM_ASSIGNED, tchName: SYSTEM_ASSIGNED, roborder: roborders.free, tchCid: '' },
  simple: { tchOpenid: '' },
};

const notice = '学生已注销账号，作业内容已删除';
const withoutStudent = { nickName: formerUser, handedIn: notice, apprContext: notice };

/** Corrected jobs lose their holder too, because a rejection or a resubmission can make them wait again. */
function returnToOrderLists(call: Call, type: JobType, tchOpenid: string): void {
  const records = call.records(jobs[type]);
  for (const job of records.where({ tchOpenid }))
    records.change(job.id, { ...noHolder[type], ...(isIn(job, waiting) && { actualName: '' }) });
  for (const { id } of records.where({ corrector: tchOpenid })) records.change(id, { corrector: '' });
  for (const { id } of records.where({ movedBy: tchOpenid })) records.change(id, { movedBy: '' });
}

/**
 * A corrected job stays in its teacher's list, with its score and without anything of the student's. A finished correction
 * that was not reviewed counts as passed, because nobody can review it any more. The other jobs go with the account.
 */
function keepCorrectedJobs(call: Call, type: JobType, userOpenid: string): void {
  for (const job of call.records(jobs[type]).where({ userOpenid })) {
    const finished = [{ ...job, tchOpenid: job.corrector }, ...roundsOf(call, type, job)].filter(
      ({ isApproved }) => isApproved === inReview.isApproved,
    );
    for (const { tchOpenid } of finished) earn(call, type, job, tchOpenid);
    const last = finished.find(({ tchOpenid }) => teacherOf(call, tchOpenid));
    if (last) {
      const { apprType, sysType, sysYear, upTimestamp } = job;
      const { tchOpenid, apprScore } = last;
      const actualName = teacherOf(call, tchOpenid)?.tchName ?? '';
      const teacher = { tchOpenid, corrector: tchOpenid, actualName };
      const kept = { ...teacher, apprType, sysType, sysYear, upTimestamp, apprScore };
      call.records(jobs[type]).change(job.id, { ...blankJob, ...passed, ...kept, ...withoutStudent });
    }
    if (type === 'simple') endPendingTransfer(call, job.id);
  }
}

/** Must run before the account's records are deleted. */
export function leaveEssayJobs(call: Call, openid: string): void {
  for (const type of jobTypes) {
    returnToOrderLists(call, type, openid);
    keepCorrectedJobs(call, type, openid);
  }
  // Both are the student's records. A rating also keeps her from rating the same correction again.
  for (const { id } of call.records(rounds).where({ tchOpenid: openid }))
    call.records(rounds).change(id, { tchOpenid: '' });
  for (const { id } of call.records(ratings).where({ tchOpenid: openid }))
    call.records(ratings).change(id, { tchOpenid: '' });
  const teacher = teacherOf(call, openid);
  if (teacher) call.records(teachers).remove(teacher.id);
}
