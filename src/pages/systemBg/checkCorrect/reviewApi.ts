// A reviewer's decision on a finished correction.
import { flag } from '@/api/read';
import { readUser } from '@/api/user';
import { essayPath, exam, jobPath } from '@/features/essays/essayApi';
import { passed, waiting, type EssayJob, type JobType, type ReviewAnnotation } from '@/features/essays/job';

interface Decision {
  passes: boolean;
  checkRemark: string;
}

/** Sends a changed copy of the job, so that a retry after a failure starts from the same job. */
export async function sendDecision(type: JobType, job: EssayJob, { passes, checkRemark }: Decision) {
  const { userOpenid: checkOpenid, nickName: checkName } = readUser();
  const remark: ReviewAnnotation = { checkRemark, checkOpenid, checkTime: Date.now(), isHandle: 1 };
  const decided: EssayJob = {
    ...job,
    ...(passes ? { ...passed, isPush: 2 } : { ...waiting, isOvertime: 1 }),
    checkName,
    annotations: checkRemark ? [...(job.annotations ?? []), remark] : job.annotations,
  };
  const call = passes && type === 'fine' ? 'updateAndAddLink' : 'updateById';
  await exam.post(jobPath(type, call), decided, { accepts: flag });
}

/** Follows an accepted decision, which stands whether or not this succeeds. */
export async function updateTchCheckRate(tchOpenid: string, passes: boolean): Promise<void> {
  await exam
    .get(essayPath('teacher/updateTchCheckRate'), { tchOpenid, pass: passes ? 'success' : 'fail' })
    .catch((failure: unknown) => console.info("The teacher's pass rate was not updated.", String(failure)));
}
