// The changes of an essay job: hand in, revoke, save, finish, pass, reject and resubmit. The app sends the whole job
// each time. Only the fields that the caller may write are taken from it. A repeated request changes nothing, unless its
// sender has corrected something after a lost response.
// A change stores its notice in the same transaction, so the next person is told even if the sender's phone dies.
import { record, text } from '@/api/read';
import { creditFor, NO_CREDIT, type CreditName } from '@/features/essays/credits';
import {
  holderOf,
  inReview,
  isIn,
  isScore,
  jobTypes,
  passed,
  roborderOnceTaken,
  roborders,
  SYSTEM_ASSIGNED,
  waiting,
  type JobType,
} from '@/features/essays/job';
import { openingOf } from '@/features/essays/markup';
import { finishedNotice, handedInNotice, passedNotice, rejectedNotice } from '@/features/essays/moveNotices';
import type { HandInWords } from '@/features/essays/moveNotices';
import { essayPictures, picturesIn } from '@/utils/pictureMarkup';
import { attempt, type Attempt } from '../../attempts';
import { calls, digest, refuse, refuseForGood, refuseRepeat, type Call } from '../../call';
import { blankJob, uncorrected } from './blankJob';
import { takeDueSteps } from '../../store/orderSteps';
import { notify } from '../../system/notices';
import { checkPictures, knownPicture } from '../../system/uploads';
import { timeText } from '../../time';
import { reviewersOf } from './essayConfig';
import { addCredits, creditsOf, removeCredits } from './essayCredits';
import { correctionOf, jobOf, jobs, type Job } from './essayJobs';
import { earn } from './essayPay';
import { isHistoryFull, keepRound } from './essayRounds';
import { countReview, mayCorrect, teacherOf } from './essayTeachers';
import { moveJob } from './essayTransfers';
import { pendingTransferOf } from './transferRequests';

/** The answers to a teacher's save or finish. */
const STORED = 1;
const TRANSFERRED = 2;

const required = (call: Call, name: string, refusal = '请将信息填写完整！') =>
  call.text(name).trim() ? call.text(name) : refuse(refusal, 400);

const requiredEssay = (call: Call) => checkPictures(call, required(call, 'apprContext', '请输入文本内容哦~'));

/** The markup is built anew from its addresses, because the teacher's phone will fetch whatever stands in it. */
function sentPictures(call: Call): string {
  const addresses = picturesIn(call.text('apprTitleImg')).map((address) => knownPicture(call, address));
  return essayPictures(addresses) || refuse('请先上传图片附件！', 400);
}

function chosenTeacher(call: Call) {
  const tchOpenid = required(call, 'tchOpenid', '请选择教师');
  if (tchOpenid === SYSTEM_ASSIGNED) return { tchOpenid, tchName: tchOpenid, roborder: roborders.free };
  const teacher = teacherOf(call, tchOpenid);
  if (!teacher || !mayCorrect(teacher, 'fine')) refuse('该老师暂不接收精批作业，请重新选择', 409);
  const isBound = call.number('roborder') === roborders.bound;
  return { tchOpenid, tchName: teacher.tchName, roborder: isBound ? roborders.bound : roborders.free };
}

function notifyHolder(call: Call, job: Job, how: HandInWords): void {
  notify(call, holderOf(job), { ...handedInNotice(job, how), stuOpenid: job.userOpenid });
}

type Form = Omit<Job, 'id'>;

/** The new job as the form describes it. */
function formOf(call: Call, type: JobType): Form {
  const apprContext = type === 'fine' ? requiredEssay(call) : checkPictures(call, call.text('apprContext'));
  return {
    ...blankJob,
    userOpenid: call.owner(),
    nickName: call.account.nickName,
    apprType: required(call, 'apprType'),
    sysYear: required(call, 'sysYear'),
    sysType: required(call, 'sysType'),
    apprTitleImg: sentPictures(call),
    apprContext,
    handedIn: apprContext,
    userRemark: call.text('userRemark'),
    createTime: timeText(call.now),
    upTimestamp: call.now.getTime(),
    ...(type === 'fine'
      ? { ...chosenTeacher(call), stuCid: call.text('stuCid') }
      : { followTch: required(call, 'followTch', '请选择所跟老师') }),
  };
}

/** Whether the job is as it was handed in, and no teacher has taken or opened it. */
const isUntouched = (job: Job) => isIn(job, waiting) && job.actualName === '' && job.apprUpNum === 1;

/** Takes the needed credit, in exchange for the one that was paid before. Returns false when the student has none. */
function pay(call: Call, userOpenid: string, needed: CreditName, paid?: CreditName): boolean {
  if (needed === paid) return true;
  // The store may owe her credits for a payment that the app could not report.
  takeDueSteps(call);
  if (creditsOf(call, userOpenid)[needed] < 1) return false;
  removeCredits(call, userOpenid, { [needed]: 1 });
  if (paid) addCredits(call, userOpenid, { [paid]: 1 });
  return true;
}

/** The job that an earlier try of this hand-in has added. */
function addedBy(call: Call, { madeId, sent }: Attempt) {
  const type = jobTypes.find((one) => one === record(sent).type);
  const job = type && call.records(jobs[type]).get(madeId);
  return job && { type, job };
}

/** What the student has written and chosen. */
const contentFields = [
  'apprType',
  'sysYear',
  'sysType',
  'followTch',
  'tchOpenid',
  'apprTitleImg',
  'apprContext',
  'userRemark',
];

/** A retry that brings nothing new never hands in again an essay that was revoked, which would take its credit back. */
function handIn(call: Call, type: JobType): number {
  // An essay that consists of photos alone is recognized by its prompt.
  const opening = openingOf(call.text('apprContext')) || `${call.text('sysYear')} ${call.text('sysType')}`;
  const sent = { opening, type, content: digest(contentFields.map(call.text)) };
  const id = attempt(call, { kind: 'essay', sessionId: call.submission, sent }, (earlier) =>
    storeJob(call, type, earlier && addedBy(call, earlier)),
  );
  // A phone clears its form after a success, and the text might then be nowhere any more.
  if (id && !call.records(jobs[type]).get(id))
    refuseForGood('该作业已撤销。如需重新上传，请再点一次“上传作业”');
  return id ?? NO_CREDIT;
}

/**
 * A corrected hand-in changes the job that the first try has added, as long as no teacher has begun with it. Returns
 * undefined when the student has no credit.
 */
function storeJob(call: Call, type: JobType, added: ReturnType<typeof addedBy>): number | undefined {
  const form = formOf(call, type);
  if (added && !isUntouched(added.job)) refuseRepeat(added.job.id);

  const paid = added && creditFor(added.type, added.job.apprType);
  if (!pay(call, form.userOpenid, creditFor(type, form.apprType), paid)) return undefined;
  const records = call.records(jobs[type]);
  const changed = added?.type === type ? records.change(added.job.id, form) : undefined;
  if (added && !changed) call.records(jobs[added.type]).remove(added.job.id);
  const job = changed ?? records.add(form);
  // The first try has told its teacher already.
  const isTold = added?.type === 'fine' && holderOf(added.job) === holderOf(job);
  if (type === 'fine' && !isTold) notifyHolder(call, job, '上传了新的');
  return job.id;
}

function revoke(call: Call): boolean {
  const job = call.records(jobs.simple).get(call.number('id'));
  // Only the student herself can make her job disappear, so this is a repeated request.
  if (!job) return true;
  call.mustOwn(job.userOpenid);
  if (holderOf(job) || !isIn(job, waiting)) return false;
  addCredits(call, job.userOpenid, { favourableNum: 1 });
  return call.records(jobs.simple).remove(job.id);
}

/** Refuses a request from a page that was opened before the student's latest resubmission. */
function mustBeSameRound(call: Call, job: Job): void {
  if (call.number('apprUpNum') !== job.apprUpNum) refuse('学生已重新提交该作业，请核对新的内容', 409);
}

const wasReviewedSince = (call: Call, job: Job) =>
  call.has('reviewCount') && call.number('reviewCount') !== job.reviewCount;

function sentCorrection(call: Call, type: JobType, job: Job) {
  const score = call.text('apprScore').trim();
  if (score && !isScore(score)) refuse('分数应为0到100之间的数字', 400);
  const sent = (name: 'apprContext' | 'updatedContext' | 'apprReview') =>
    call.has(name) ? checkPictures(call, call.text(name)) : job[name];
  return {
    apprContext: sent('apprContext'),
    updatedContext: type === 'fine' ? sent('updatedContext') : '',
    apprReview: sent('apprReview'),
    apprScore: score ? Number(score) : job.apprScore,
  };
}

/** A teacher's claim, save or finish. */
function correct(call: Call, type: JobType): number {
  const { userOpenid, nickName } = call.staff('jobCorrect');
  const job = jobOf(call, type);
  if (holderOf(job) !== userOpenid || (type === 'simple' && pendingTransferOf(call, job.id)))
    return TRANSFERRED;
  mustBeSameRound(call, job);
  const correction = sentCorrection(call, type, job);
  const finishes = call.number('isApproved') === inReview.isApproved;
  const isUnchanged = JSON.stringify({ ...job, ...correction }) === JSON.stringify(job);
  if (!isIn(job, waiting))
    return finishes && isUnchanged ? STORED : refuse('该作业已提交审核，不能再修改', 409);
  if (wasReviewedSince(call, job)) refuse('该作业已被审核退回，请查看审核批注', 409);
  if (!isUnchanged) call.refuseOutdated(correctionOf(job));
  if (finishes) required(call, 'apprScore', '请输入分数~');

  call.records(jobs[type]).change(job.id, {
    ...correction,
    actualName: nickName,
    ...((finishes || !isUnchanged) && { corrector: userOpenid }),
    ...(type === 'fine' && { tchCid: call.text('tchCid') || job.tchCid, roborder: roborderOnceTaken(job) }),
    ...(finishes && {
      ...inReview,
      isOvertime: 3,
      annotations: job.annotations?.map((annotation) => ({ ...annotation, isHandle: 2 })) ?? null,
    }),
  });
  if (finishes) for (const reviewer of reviewersOf(call)) notify(call, reviewer, finishedNotice(type, job));
  return STORED;
}

/** The job's remarks after a decision: those that the teacher has handled, and the one that the request adds. */
function annotationsAfter(call: Call, { annotations }: Job): Job['annotations'] {
  const handled = annotations?.filter(({ isHandle }) => isHandle === 2) ?? null;
  const added = call.list('annotations').slice(handled?.length);
  const checkRemark = text(record(added.at(-1)).checkRemark).trim();
  if (!checkRemark) return handled;
  const remark = { checkRemark, checkOpenid: call.account.userOpenid, checkTime: call.now.getTime() };
  return [...(handled ?? []), { ...remark, isHandle: 1 }];
}

function review(call: Call, type: JobType, hasPassed: boolean): boolean {
  const { userOpenid: checkOpenid, nickName: checkName } = call.staff('jobCheck');
  const job = jobOf(call, type);
  mustBeSameRound(call, job);
  if (!isIn(job, inReview) || wasReviewedSince(call, job)) {
    const { lastReview } = job;
    const isDecided = lastReview?.checkOpenid === checkOpenid && lastReview.hasPassed === hasPassed;
    // The reviewer may have written the remark only after the first response was lost.
    if (isDecided && !isIn(job, inReview))
      return !!call.records(jobs[type]).change(job.id, { annotations: annotationsAfter(call, job) });
    refuse(lastReview ? '该作业已被审核过，请返回后刷新' : '该作业还未批改完，不能审核哦', 409);
  }

  call.records(jobs[type]).change(job.id, {
    ...(hasPassed ? { ...passed, isPush: 2 } : { ...waiting, isOvertime: 1 }),
    annotations: annotationsAfter(call, job),
    checkName,
    reviewCount: job.reviewCount + 1,
    lastReview: { checkOpenid, hasPassed },
  });
  countReview(call, job.corrector, hasPassed);
  if (hasPassed) {
    earn(call, type, job, job.corrector);
    keepRound(call, type, { ...job, ...passed });
    notify(call, job.userOpenid, passedNotice(type, job));
  } else notify(call, holderOf(job), rejectedNotice(type, job));
  return true;
}

function resubmit(call: Call, job: Job): boolean {
  call.mustOwn(job.userOpenid);
  const apprContext = requiredEssay(call);
  const userRemark = call.text('userRemark');
  const apprUpNum = call.number('apprUpNum');
  const resubmitId = call.submission;
  const isRetry = resubmitId === job.resubmitId;
  // The form does not show the last remark again.
  const isSame = apprContext === job.handedIn && ['', job.userRemark].includes(userRemark);
  // The teacher has this text already. Another round would remove what she has written into it.
  if (isSame && (isRetry || !isIn(job, passed))) return true;
  // A retry that brings another text is the next round.
  if (!isRetry && apprUpNum !== job.apprUpNum + 1)
    refuse('该作业已有更新的提交，请确认内容后再提交一次', 409);
  if (isHistoryFull(call, job)) refuse('这篇作文的批改记录已满，请作为新的作业上传', 409);
  // The draft that has passed is in the history already. A retry corrects its own first try until a teacher has marked or
  // finished that.
  const hasPassed = isIn(job, passed);
  const isUnmarked = isIn(job, waiting) && job.apprContext === job.handedIn;
  if (!hasPassed && !(isRetry && isUnmarked)) keepRound(call, 'fine', job);
  notifyHolder(call, job, '重新上传了');
  return !!call.records(jobs.fine).change(job.id, {
    ...waiting,
    // A teacher who has not finished goes on with what is written so far.
    ...(hasPassed && uncorrected),
    isPush: 1,
    isOvertime: 1,
    apprUpNum: job.apprUpNum + 1,
    resubmitId,
    apprContext,
    handedIn: apprContext,
    userRemark,
    upTimestamp: call.now.getTime(),
    stuCid: call.text('stuCid'),
    lastReview: null,
  });
}

const asksFor = (call: Call, state: typeof waiting) =>
  isIn({ isApproved: call.number('isApproved'), isChecked: call.number('isChecked') }, state);

/** Students resubmit a fine job with the same request with which reviewers reject it. */
function isResubmission(call: Call, job: Job): boolean {
  if (job.userOpenid !== call.account.userOpenid) return false;
  // A reviewer may have handed in this essay herself. Only a resubmission raises the count of submissions.
  const isUnderReview = isIn(job, inReview) || job.lastReview !== null;
  const isRejection = call.holds('jobCheck') && isUnderReview && call.number('apprUpNum') === job.apprUpNum;
  return !isRejection;
}

/** One request serves four changes: a transfer, a pass, a rejection and a resubmission. */
function updateById(call: Call, type: JobType): boolean {
  if (!call.has('isApproved')) return moveJob(call, type);
  if (type === 'simple' && asksFor(call, passed)) return review(call, type, true);
  if (!asksFor(call, waiting)) refuse('不支持该操作', 400);
  if (type === 'fine') {
    const job = jobOf(call, type);
    if (isResubmission(call, job)) return resubmit(call, job);
  }
  return review(call, type, false);
}

export default calls({
  'POST /api/essay/correctLimit/addJobReduceNum': (call) => handIn(call, 'fine'),
  'POST /api/essay/simpleCorrect/addJobReduceNum': (call) => handIn(call, 'simple'),
  'GET /api/essay/simpleCorrect/revokeUserJobById/:id': revoke,
  'POST /api/essay/correctLimit/updateByIdNew': (call) => correct(call, 'fine'),
  'POST /api/essay/simpleCorrect/updateByIdNew': (call) => correct(call, 'simple'),
  'POST /api/essay/correctLimit/updateAndAddLink': (call) => review(call, 'fine', true),
  'POST /api/essay/correctLimit/updateById': (call) => updateById(call, 'fine'),
  'POST /api/essay/simpleCorrect/updateById': (call) => updateById(call, 'simple'),
});
