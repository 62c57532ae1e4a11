// Gives a job to another teacher: at once by an assignment or a transfer, or by a request that the receiver accepts.
import { holderOf, roborderOnceTaken, roborders, typeNames, type JobType } from '@/features/essays/job';
import { beingTransferredText, DECIDED, settlementRefusal } from '@/features/essays/transfer';
import { transferStates, unknownTeacherText, type TransferRequest } from '@/features/essays/transfer';
import { transferNotice, transferNoticeTexts } from '@/features/essays/transfer';
import { isAdministrator } from '@/features/staff/permissions';
import { calls, refuse, type Call } from '../../call';
import { notify } from '../../system/notices';
import { jobOf, jobs, type Job } from './essayJobs';
import { settlementOf } from './essayPay';
import { mayCorrect, teacherOf, type Teacher } from './essayTeachers';
import { pendingTransferOf, transfers } from './transferRequests';

/**
 * Hands the job to its new teacher in a single change. `movedBy` keeps who made the move, and
 * moveJob reads it later to tell a repeated request from a new one. For a simple job the spread of
 * `false` adds nothing, so `roborder` stays. `more` is spread last, so a `roborder` in it wins
 * over the derived one.
 */
export function changeHolder(
  call: Call,
  type: JobType,
  job: Job,
  { tchOpenid, tchName }: Pick<Teacher, 'tchOpenid' | 'tchName'>,
  more: Partial<Job> = {},
): void {
  call.records(jobs[type]).change(job.id, {
    tchOpenid,
    actualName: tchName,
    tchCid: '',
    movedBy: call.account.userOpenid,
    ...(type === 'fine' && { roborder: roborderOnceTaken(job) }),
    ...more,
  });
}

/**
 * Refuses a receiver who is unknown, who holds the job already or who may not correct this type.
 * accept asks again, because a teacher's rights can change between the request and the answer.
 */
function receiverOf(call: Call, type: JobType, job: Job, tchOpenid: string): Teacher {
  const teacher = teacherOf(call, tchOpenid) ?? refuse(unknownTeacherText, 400);
  if (tchOpenid === job.tchOpenid) refuse('该作业已在这位教师名下', 400);
  return mayCorrect(teacher, type) ? teacher : refuse(`该教师暂不能批改${typeNames[type]}作业`, 400);
}

function mustBeMovable(call: Call, type: JobType, job: Job, move: '指定' | '转让'): void {
  const settled = settlementRefusal(settlementOf(call, type, job), move);
  if (settled) refuse(settled, 409);
  if (type === 'simple' && pendingTransferOf(call, job.id)) refuse(beingTransferredText, 409);
}

const notYours = '该作业已不在您的名下';

/** An assignment binds a fine job to its new teacher. A transfer leaves the job as bound or unbound as it was. */
export function moveJob(call: Call, type: JobType): boolean {
  // All three conditions must hold. Without the permission `jobSpecifyTch` the same request counts
  // as a transfer: it needs `jobTransfer`, and unless the caller is an administrator, the job must
  // be the caller's own.
  const assigns =
    type === 'fine' && call.number('roborder') === roborders.bound && call.holds('jobSpecifyTch');
  const { userOpenid, userType } = call.staff(assigns ? 'jobSpecifyTch' : 'jobTransfer');
  const movesAnyJob = assigns || isAdministrator(userType);
  // `assigns` is false for a simple job, so administrators alone pass here. Other staff have to
  // ask the receiver through requestTransfer.
  if (type === 'simple' && !movesAnyJob) refuse('没有权限', 403);

  const job = jobOf(call, type);
  const tchOpenid = call.text('tchOpenid');
  const isThere =
    tchOpenid !== '' && job.tchOpenid === tchOpenid && (!assigns || job.roborder === roborders.bound);
  // This has to come before the check of the holder: after a first transfer the sender no longer
  // holds the job, so a retry would get 403. A move to oneself is not taken for a retry, since
  // accept also leaves the receiver in `movedBy`.
  const isRepeated = isThere && job.movedBy === userOpenid && tchOpenid !== userOpenid;
  if (isRepeated) return true;

  if (!movesAnyJob && holderOf(job) !== userOpenid) refuse(notYours, 403);
  // A colleague may have given the job to somebody since the sender's list was loaded.
  if (call.has('fromOpenid') && call.text('fromOpenid') !== job.tchOpenid)
    refuse('该作业刚换了教师，请核对后再操作', 409);
  mustBeMovable(call, type, job, assigns ? '指定' : '转让');
  const receiver = receiverOf(call, type, job, tchOpenid);
  changeHolder(call, type, job, receiver, assigns ? { roborder: roborders.bound } : {});
  return true;
}

/** The notice is stored in the transaction of its step, so the other teacher gets it even if the response is lost. */
function tell(call: Call, userOpenid: string, msg: string): void {
  notify(call, userOpenid, { ...transferNotice, msg });
}

/**
 * Leaves the job with its holder and stores a pending request. Sending it again for the same
 * receiver returns true without a second record or notice, while naming another receiver in the
 * meantime gets 409 from mustBeMovable.
 */
function requestTransfer(call: Call): boolean {
  const { nickName } = call.staff('jobTransfer');
  const fromOpenid = call.owner('fromOpenid');
  const toOpenid = call.text('toOpenid');
  const job = jobOf(call, 'simple', 'jobId');
  if (holderOf(job) !== fromOpenid) refuse(notYours, 403);
  if (pendingTransferOf(call, job.id)?.toOpenid === toOpenid) return true;

  mustBeMovable(call, 'simple', job, '转让');
  // Called for its refusals. The teacher it returns is not needed before the job changes hands.
  receiverOf(call, 'simple', job, toOpenid);
  const { id: jobId, apprType, sysYear } = job;
  const isStatus = transferStates.pending;
  call.records(transfers).add({ jobId, fromOpenid, toOpenid, apprType, sysYear, isStatus, jobType: 1 });
  tell(call, toOpenid, transferNoticeTexts.requested(jobId, nickName));
  return true;
}

const requestOf = (call: Call): TransferRequest =>
  call.records(transfers).get(call.number('id')) ?? refuse('转让记录不存在', 404);

/**
 * `DECIDED` tells the caller that this call settled the request. A repeat gets the stored state
 * instead, so the job moves once and the sender is told once.
 */
function accept(call: Call): number {
  const request = requestOf(call);
  call.mustOwn(request.toOpenid);
  if (request.isStatus !== transferStates.pending) return request.isStatus;
  const job = call.records(jobs.simple).get(request.jobId);
  // A job that is gone gives `undefined`, which differs from `fromOpenid` too, so one refusal
  // covers both cases.
  if (job?.tchOpenid !== request.fromOpenid) refuse('该作业已不在转让人名下', 409);
  changeHolder(call, 'simple', job, receiverOf(call, 'simple', job, request.toOpenid));
  call.records(transfers).change(request.id, { isStatus: transferStates.accepted });
  tell(call, request.fromOpenid, transferNoticeTexts.accepted(job.id));
  return DECIDED;
}

/**
 * Serves both sides: the sender withdraws the request, or the receiver refuses it. Whoever is not
 * the sender must be the receiver, and a notice goes out just for a refusal.
 */
function giveBack(call: Call): number {
  const request = requestOf(call);
  const isRefusal = request.fromOpenid !== call.account.userOpenid;
  if (isRefusal) call.mustOwn(request.toOpenid);
  if (request.isStatus !== transferStates.pending) return request.isStatus;
  call.records(transfers).change(request.id, { isStatus: transferStates.returned });
  if (isRefusal) tell(call, request.fromOpenid, transferNoticeTexts.refused(request.jobId));
  return DECIDED;
}

export default calls({
  'POST /api/essay/correctJobTransferRecord/add': requestTransfer,
  'GET /api/essay/correctJobTransferRecord/receiveJobTransferById': accept,
  'GET /api/essay/correctJobTransferRecord/revokeJobTransferById': giveBack,

  'POST /api/essay/correctJobTransferRecord/pageByItems/:page/:size': (call) => {
    call.staff();
    const party = call.text('toOpenid') ? 'toOpenid' : 'fromOpenid';
    const isStatus = call.has('isStatus') ? call.number('isStatus') : undefined;
    return call.page(call.records(transfers).where({ [party]: call.owner(party), isStatus }));
  },
});
