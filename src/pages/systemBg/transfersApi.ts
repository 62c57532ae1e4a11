// The requests that give a job to another teacher, and the notices that go with a request to transfer a simple job.
import { readPage, type PageResult } from '@/api/pages';
import { finite, flag, number } from '@/api/read';
import { currentOwner, readUser } from '@/api/user';
import { essayPath, exam, jobPath } from '@/features/essays/essayApi';
import type { EssayJob, JobType } from '@/features/essays/job';
import { notify } from '@/features/essays/notices';
import type { TeacherProfile } from '@/features/essays/teacher';
import { DECIDED, readTransfer, transferStates, type TransferRequest } from '@/features/essays/transfer';
import { transferNotice, transferNoticeTexts } from '@/features/essays/transfer';

const transferPath = (call: string, ...values: number[]) =>
  essayPath(`correctJobTransferRecord/${call}`, ...values);

/**
 * The notice is not awaited, so callers finish without waiting for it. The recipient and the
 * message come after the spread and override any such fields in `transferNotice`.
 */
const notifyOfTransfer = (recipient: string, msg: string) =>
  void notify({ ...transferNotice, userOpenids: [recipient], msg });

/** Gives the job to the teacher at once, unless its holder has changed meanwhile. Only a fine job has a `roborder`. */
export async function moveJob(type: JobType, job: EssayJob, teacher: TeacherProfile, roborder?: number) {
  const { id, tchOpenid: fromOpenid } = job;
  // The job's present `tchOpenid` travels as `fromOpenid`, because in this body `tchOpenid` names
  // the new teacher. Mixing them up would hand the job back to its holder.
  const move = { id, fromOpenid, tchOpenid: teacher.tchOpenid, actualName: teacher.tchName, roborder };
  await exam.post(jobPath(type, 'updateById'), move, { accepts: flag });
}

export async function requestTransfer({ id: jobId, apprType, sysYear }: EssayJob, toOpenid: string) {
  const { userOpenid: fromOpenid, nickName } = readUser();
  const request = { jobId, fromOpenid, toOpenid, apprType, sysYear, isStatus: transferStates.pending };
  // Awaited before the notice goes out: if the request is rejected, the other teacher hears
  // nothing.
  await exam.post(transferPath('add'), { ...request, jobType: 1 }, { accepts: flag });
  notifyOfTransfer(toOpenid, transferNoticeTexts.requested(jobId, nickName));
}

export async function fetchTransfers(
  page: number,
  { isOutgoing, isStatus }: { isOutgoing: boolean; isStatus: number },
): Promise<PageResult<TransferRequest>> {
  // The computed key picks the side on which the current user stands. With `isOutgoing` false the
  // filter is `{ isStatus, toOpenid: <own id> }`, which finds the requests addressed to this user.
  const filter = { isStatus, [isOutgoing ? 'fromOpenid' : 'toOpenid']: currentOwner() };
  return readPage(await exam.post(transferPath('pageByItems', page, 10), filter), readTransfer);
}

/**
 * Accepts just these three numbers as a reply. A value that `finite` cannot read becomes `NaN`,
 * which matches none of them.
 */
const isOutcome = (data: unknown) =>
  [DECIDED, transferStates.accepted, transferStates.returned].includes(finite(data) ?? NaN);

/** Resolves with `DECIDED`, or with the state that the request already had. */
const decide = async (call: string, query: object) =>
  number(await exam.get(transferPath(call), query, { accepts: isOutcome }));

export async function acceptTransfer({ id, jobId, fromOpenid }: TransferRequest): Promise<number> {
  const outcome = await decide('receiveJobTransferById', { id, tchName: readUser().nickName });
  // Only the call that settles the request sends a notice. When the reply is a state that the
  // request already had, the sender is not told again, and the caller gets that state to show.
  if (outcome === DECIDED) notifyOfTransfer(fromOpenid, transferNoticeTexts.accepted(jobId));
  return outcome;
}

/**
 * Serves both sides: used directly it sends no notice, while `refuseTransfer` wraps it and tells
 * the sender.
 */
export const revokeTransfer = ({ id }: TransferRequest) => decide('revokeJobTransferById', { id });

export async function refuseTransfer(request: TransferRequest): Promise<number> {
  const outcome = await revokeTransfer(request);
  if (outcome === DECIDED) notifyOfTransfer(request.fromOpenid, transferNoticeTexts.refused(request.jobId));
  return outcome;
}
