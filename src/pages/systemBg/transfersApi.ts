// The requests that give a job to another teacher, and the notices that go with a request to transfer a simple job.
import { readPage, type PageResult } from '@/api/pages';
import { finite, flag, number } from '@/api/read';
import { currentOwner, readUser } from '@/api/user';
import { essayPath, exam, jobPath } from '@/features/essays/essayApi';
import type { EssayJob, JobType } from '@/features/essays/job';
import { notify } from '@/features/essays/notices';
import type { TeacherProfile } from '@/features/essays/teacher';
import { DECIDED, readTransfer, transferStates, type TransferRequest } from '@/features/essays/transfer';

const transferPath = (call: string, ...values: number[]) =>
  essayPath(`correctJobTransferRecord/${call}`, ...values);

const notifyOfTransfer = (recipient: string, msg: string) =>
  void notify({
    userOpenids: [recipient],
    msgTitle: '作业转让通知',
    msg,
    type: 8,
    toPage: '/pages/systemBg/jobTransferRecord/jobTransferRecord',
  });

/** Gives the job to the teacher at once. Only a fine job has a `roborder`. */
export async function moveJob(type: JobType, id: number, teacher: TeacherProfile, roborder?: number) {
  const move = { id, tchOpenid: teacher.tchOpenid, actualName: teacher.tchName, roborder };
  await exam.post(jobPath(type, 'updateById'), move, { accepts: flag });
}

export async function requestTransfer({ id: jobId, apprType, sysYear }: EssayJob, toOpenid: string) {
  const { userOpenid: fromOpenid, nickName } = readUser();
  const request = { jobId, fromOpenid, toOpenid, apprType, sysYear, isStatus: transferStates.pending };
  await exam.post(transferPath('add'), { ...request, jobType: 1 }, { accepts: flag });
  notifyOfTransfer(toOpenid, `${nickName}教师向您转让了一份作业ID${jobId}的简批作业，是否接受？`);
}

export async function fetchTransfers(
  page: number,
  { isOutgoing, isStatus }: { isOutgoing: boolean; isStatus: number },
): Promise<PageResult<TransferRequest>> {
  const filter = { isStatus, [isOutgoing ? 'fromOpenid' : 'toOpenid']: currentOwner() };
  return readPage(await exam.post(transferPath('pageByItems', page, 10), filter), readTransfer);
}

const isOutcome = (data: unknown) =>
  [DECIDED, transferStates.accepted, transferStates.returned].includes(finite(data) ?? NaN);

/** Resolves with `DECIDED`, or with the state that the request already had. */
const decide = async (call: string, query: object) =>
  number(await exam.get(transferPath(call), query, { accepts: isOutcome }));

export async function acceptTransfer({ id, jobId, fromOpenid }: TransferRequest): Promise<number> {
  const outcome = await decide('receiveJobTransferById', { id, tchName: readUser().nickName });
  if (outcome === DECIDED) notifyOfTransfer(fromOpenid, `您的作业ID${jobId}的简批作业已转让成功`);
  return outcome;
}

export const revokeTransfer = ({ id }: TransferRequest) => decide('revokeJobTransferById', { id });

export async function refuseTransfer(request: TransferRequest): Promise<number> {
  const outcome = await revokeTransfer(request);
  const words = `您转让的简批作业ID${request.jobId}的请求已被对方拒绝，作业已退回“我的批改”，请按时完成批改`;
  if (outcome === DECIDED) notifyOfTransfer(request.fromOpenid, words);
  return outcome;
}
