// Essay jobs of both types: how they are stored, who may read them and what each reader gets, and the lists.
// The calls that change a job are in essayMoves.ts.
import {
  EXAMPLE_JOB,
  isIn,
  passed,
  waiting,
  type EssayJob,
  type JobType,
  type Round,
} from '@/features/essays/job';
import { openingOf, textToMarkup } from '@/features/essays/markup';
import { accounts, formerUser } from '../../accounts';
import { calls, open, refuse, versioned, type Call } from '../../call';
import { counted, kind, type Kind } from '../../records';
import { sampleFineJobs, sampleSimpleJobs } from '../../samples/essays/essays';
import { holdsCard } from '../../system/chat';
import { settlementOf } from './essayPay';
import { teacherOf } from './essayTeachers';
import { pendingTransferOf } from './transferRequests';

export interface Job extends Omit<EssayJob, 'author' | 'enterInfo' | 'transferStatus' | 'isSettlement'> {
  /** How many review decisions there were. It travels with the job, and so shows that a staff page is out of date. */
  reviewCount: number;
  /** The latest decision of this round, by which a repeated request is recognised. */
  lastReview: { checkOpenid: string; hasPassed: boolean } | null;
  /** The account of the teacher who has written the present correction. The holder may be another one by now. */
  corrector: string;
  /** The account that gave the job to its holder, by which a repeated transfer is recognised. */
  movedBy?: string;
  /** The attempt that has resubmitted the job last. A retry has the same id. */
  resubmitId?: string;
}

/** What a list needs to choose and sort its jobs. An essay is read only with its page of the list. */
type ListedJob = Pick<Job, 'id' | 'upTimestamp' | 'userOpenid' | 'tchOpenid'>;

const lookups: Kind<Job>['lookups'] = [
  'userOpenid',
  'tchOpenid',
  'corrector',
  'movedBy',
  ['isApproved', 'isChecked', 'upTimestamp', 'userOpenid', 'tchOpenid'],
];

export const jobs = {
  fine: counted(kind<Job>('fineJob', sampleFineJobs, lookups)),
  simple: counted(kind<Job>('simpleJob', sampleSimpleJobs, lookups)),
};

export const jobOf = (call: Call, type: JobType, name = 'id'): Job =>
  call.records(jobs[type]).get(call.number(name)) ?? refuse('作业不存在', 404);

export const worksOn = (call: Call, job: Pick<Job, 'tchOpenid'>) =>
  call.caller !== undefined &&
  (job.tchOpenid === call.caller.userOpenid || call.holds('jobCheck', 'jobLook'));

/** Whether the caller is the job's student, its holder, staff who review or look up jobs, or was sent its card in a chat. */
export const mayRead = (
  call: Call,
  type: JobType,
  job: Pick<Job, 'id' | 'userOpenid' | 'tchOpenid'>,
): boolean =>
  job.userOpenid === call.caller?.userOpenid ||
  worksOn(call, job) ||
  (type === 'fine' && holdsCard(call, job.id));

/** The job that the request names. The example job needs no login. */
export function readableJob(call: Call, type: JobType): Job {
  const job = jobOf(call, type);
  const isExample = type === 'fine' && job.id === EXAMPLE_JOB;
  if (!isExample && !mayRead(call, type, job)) call.mustOwn(job.userOpenid);
  return job;
}

/** A draft as its student may see it: with the correction only once that has passed. */
export const released = <Draft extends Omit<Round, 'actualName'>>(draft: Draft): Draft =>
  isIn(draft, passed)
    ? draft
    : { ...draft, apprContext: draft.handedIn, updatedContext: '', apprReview: '', apprScore: 0 };

/** Students never get what reviewers wrote. */
export const forStudent = (job: Job): Job => ({
  ...released(job),
  annotations: null,
  checkName: '',
  tchCid: '',
});

/** What a teacher's save can change, with its version. */
export const correctionOf = ({ apprContext, updatedContext, apprReview, apprScore }: Job) =>
  versioned({ apprContext, updatedContext, apprReview, apprScore });

/** The major for which the job's student is preparing. */
export function specialtyOf(call: Call, { userOpenid }: Job) {
  const specialty = call.records(accounts).find({ userOpenid })?.enterInfo?.specialty;
  return specialty ? { specialty } : null;
}

function authorOf(call: Call, job: Job): EssayJob['author'] {
  if (isIn(job, waiting)) return undefined;
  const { tchOpenid, tchName } = teacherOf(call, job.corrector) ?? { tchOpenid: '', tchName: formerUser };
  return { tchOpenid, tchName };
}

/** A job as it is sent to the caller. */
function sentJob(call: Call, type: JobType, job: Job) {
  const isStaffView = worksOn(call, job);
  const { corrector, lastReview, stuCid, movedBy, resubmitId, ...sent } = isStaffView ? job : forStudent(job);
  const transferStatus = type === 'simple' && pendingTransferOf(call, job.id) ? 1 : 0;
  const enterInfo = isStaffView ? specialtyOf(call, job) : null;
  const tchCid = job.tchOpenid === call.caller?.userOpenid ? sent.tchCid : '';
  const isSettlement = settlementOf(call, type, job);
  const author = authorOf(call, job);
  return {
    ...sent,
    author,
    tchCid,
    transferStatus,
    isSettlement,
    enterInfo,
    version: correctionOf(job).version,
  };
}

/** The jobs that are in the state which the request names, newest first. An empty value is no filter. */
function listed(call: Call, type: JobType, whose: { userOpenid?: string; tchOpenid?: string }): ListedJob[] {
  const isApproved = call.number('isApproved') || undefined;
  const isChecked = call.number('isChecked') || undefined;
  return call
    .records(jobs[type])
    .pick({ ...whose, isApproved, isChecked }, ['upTimestamp', 'userOpenid', 'tchOpenid'])
    .sort((a, b) => b.upTimestamp - a.upTimestamp);
}

/** A list gets only the first words of each essay. Somebody may have hundreds of them. */
function sentJobs(call: Call, type: JobType, some: ListedJob[]) {
  return some.map(({ id }) => {
    const job = call.records(jobs[type]).get(id) ?? refuse('作业不存在', 404);
    const opening = textToMarkup(openingOf(job.handedIn));
    const texts = { handedIn: opening, apprContext: opening, updatedContext: '', apprReview: '' };
    return sentJob(call, type, { ...job, ...texts, apprTitleImg: '' });
  });
}

/** Teachers get their own jobs, whichever teacher they name. */
function pageByItems(call: Call, type: JobType) {
  const { userOpenid: own } = call.staff();
  const seesAll = call.holds('jobCheck', 'jobLook');
  const page = call.page(
    listed(call, type, {
      userOpenid: call.text('userOpenid').trim() || undefined,
      tchOpenid: seesAll ? call.text('tchOpenid').trim() || undefined : own,
    }),
  );
  return { ...page, records: sentJobs(call, type, page.records) };
}

export default calls({
  'GET /api/essay/correctLimit/getById/:id': open((call) => sentJob(call, 'fine', readableJob(call, 'fine'))),
  'GET /api/essay/simpleCorrect/getById/:id': (call) => sentJob(call, 'simple', readableJob(call, 'simple')),

  'GET /api/essay/correctLimit/getUserFineAndSimpleJob': (call) => {
    const whose = { userOpenid: call.owner() };
    return {
      fineList: sentJobs(call, 'fine', listed(call, 'fine', whose)),
      simpleList: sentJobs(call, 'simple', listed(call, 'simple', whose)),
    };
  },

  // The chat offers these jobs as cards, and asks for those of the other party.
  'GET /api/essay/correctLimit/getUserRecord': (call) =>
    sentJobs(
      call,
      'fine',
      listed(call, 'fine', { userOpenid: call.text('userOpenid') }).filter((job) =>
        mayRead(call, 'fine', job),
      ),
    ),

  // Each type is paged by itself, so a page holds up to `size` jobs of each.
  'POST /api/essay/correctLimit/pageTchFineAndSimpleJob': (call) => {
    call.staff('jobCorrect');
    const whose = { tchOpenid: call.owner('tchOpenid') };
    const fine = call.page(call.number('corType') === 2 ? [] : listed(call, 'fine', whose));
    const simple = call.page(call.number('corType') === 1 ? [] : listed(call, 'simple', whose));
    return {
      fineList: sentJobs(call, 'fine', fine.records),
      simpleList: sentJobs(call, 'simple', simple.records),
      current: fine.current,
      finePages: fine.pages,
      simplePages: simple.pages,
    };
  },

  'POST /api/essay/correctLimit/pageByItems/:page/:size': (call) => pageByItems(call, 'fine'),
  'POST /api/essay/simpleCorrect/pageByItems/:page/:size': (call) => pageByItems(call, 'simple'),
});
