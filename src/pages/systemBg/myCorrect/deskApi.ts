// The calls of a teacher's desk and of the two correction pages.
import { isRecord, number, shape } from '@/api/read';
import { currentOwner, readUser } from '@/api/user';
import { exam, jobPath } from '@/features/essays/essayApi';
import {
  inReview,
  mergeJobs,
  roborderOnceTaken,
  type EssayJob,
  type JobState,
  type JobType,
} from '@/features/essays/job';
import { storage } from '@/platform/storage';

export const DESK_PAGE_SIZE = 10;

const readPageCounts = shape({ finePages: number, simplePages: number });
export type PageCounts = ReturnType<typeof readPageCounts>;

export interface DeskFilter {
  state: JobState | undefined;
  /** Undefined lists both types. */
  type: JobType | undefined;
}

/** `counts` are those of the previous response, which the service expects back. */
export async function fetchDeskPage(
  page: number,
  { state, type }: DeskFilter,
  counts: PageCounts | undefined,
) {
  const asked = {
    page,
    size: DESK_PAGE_SIZE,
    ...counts,
    tchOpenid: currentOwner(),
    isApproved: null,
    isChecked: null,
    ...state,
    corType: type && { fine: 1, simple: 2 }[type],
  };
  const data = await exam.post(jobPath('fine', 'pageTchFineAndSimpleJob'), asked, { accepts: isRecord });
  return { records: mergeJobs(data), counts: readPageCounts(data) };
}

/** What the teacher writes. The score is the text of its field, and an empty one stands for no score. */
export type Correction = Record<'apprContext' | 'updatedContext' | 'apprReview' | 'apprScore', string>;

const STORED = 1;
const TRANSFERRED = 2;

/** Sends a changed copy of the job. Resolves with false when the job now belongs to another teacher. */
async function updateJob(type: JobType, job: EssayJob, changes: object): Promise<boolean> {
  const { nickName, userOpenid } = readUser();
  const body = {
    ...job,
    ...changes,
    actualName: nickName,
    tchOpenid: userOpenid,
    ...(type === 'fine' && {
      tchCid: storage.get('clientid') || job.tchCid,
      roborder: roborderOnceTaken(job),
    }),
  };
  const accepts = (data: unknown) => [STORED, TRANSFERRED].includes(number(data));
  return number(await exam.post(jobPath(type, 'updateByIdNew'), body, { accepts })) === STORED;
}

export const claimJob = (job: EssayJob) => updateJob('fine', job, {});

export const saveJob = (type: JobType, job: EssayJob, correction: Correction) =>
  updateJob(type, job, { ...correction, apprScore: correction.apprScore.trim() || 0 });

export const finishJob = (type: JobType, job: EssayJob, correction: Correction) =>
  updateJob(type, job, {
    ...correction,
    isApproved: inReview.isApproved,
    isOvertime: 3,
    annotations: job.annotations?.map((annotation) => ({ ...annotation, isHandle: 2 })) ?? null,
  });
