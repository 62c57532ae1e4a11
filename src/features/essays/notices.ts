// Asks the service to push the notice of a job's move to the next person.
import { text } from '@/api/read';
import { systemUrl } from '@/api/roots';
import { service } from '@/api/service';
import { fetchEssayConfig } from './essayApi';
import { holderOf, type EssayJob, type JobType } from './job';
import { finishedNotice, handedInNotice, passedNotice, rejectedNotice } from './moveNotices';
import type { HandInWords, JobNotice } from './moveNotices';

export interface MessageCenterPush extends JobNotice {
  userOpenids: string[];
}

/**
 * Returns undefined, so a promise that is caught with it resolves to undefined instead of
 * rejecting.
 */
const logFailure = (failure: unknown) => console.info('A notice was not sent.', String(failure));

/** Never rejects, because the action that a notice reports stands without it. */
export async function notify(push: MessageCenterPush): Promise<void> {
  // `holderOf` gives an empty id for a job that nobody holds. Dropping it here means that such a
  // notice sends no request.
  const userOpenids = push.userOpenids.filter(Boolean);
  if (userOpenids.length === 0) return;
  // `userOpenids` has to follow the spread, or the unfiltered list in `push` would replace it.
  await service(systemUrl)
    .post('/api/system/msgCenter/pushAndSaveMsgCenter', { ...push, userOpenids, toPageType: 2 })
    .catch(logFailure);
}

export const notifyHandedIn = (
  job: Pick<EssayJob, 'tchOpenid' | 'nickName' | 'apprType'>,
  how: HandInWords,
) => notify({ ...handedInNotice(job, how), userOpenids: [holderOf(job)] });

/**
 * The recipients are the reviewers in configuration record 10. If that record cannot be fetched,
 * `reviewers` is undefined, the list becomes empty and `notify` returns without sending.
 */
export async function notifyFinished(type: JobType, job: EssayJob): Promise<void> {
  const reviewers = await fetchEssayConfig(10).catch(logFailure);
  await notify({ ...finishedNotice(type, job), userOpenids: reviewers?.map(text) ?? [] });
}

export const notifyRejected = (type: JobType, job: EssayJob) =>
  notify({ ...rejectedNotice(type, job), userOpenids: [holderOf(job)] });

/**
 * Goes to the student who owns the essay, whereas a rejection goes to the job's holder.
 */
export const notifyPassed = (type: JobType, job: EssayJob) =>
  notify({ ...passedNotice(type, job), userOpenids: [job.userOpenid] });
