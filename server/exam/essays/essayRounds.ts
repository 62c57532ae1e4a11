// The rounds of an essay. Each is one draft with its correction, and stays as it was when the next draft takes its place
// in the job. Whoever corrected a round is paid for the essay, and gets the student's rating of that round.
import { isIn, passed, readRound, type JobType, type Round } from '@/features/essays/job';
import { indexesAfter, type Stars } from '@/features/essays/teacher';
import { formerUser } from '../../accounts';
import { calls, open, refuse, type Call } from '../../call';
import { isStarRating } from '../../limits';
import { counted, kind, type Stored } from '../../records';
import { sampleRatings } from '../../samples/essays/deskRecords';
import { sampleRounds } from '../../samples/essays/essays';
import { jobOf, readableJob, released, worksOn, type Job } from './essayJobs';
import { teacherOf, teachers } from './essayTeachers';

export interface StoredRound extends Omit<Round, 'actualName'> {
  type: JobType;
  limitId: number;
  userOpenid: string;
}

export interface Rating extends Stored, Stars {
  jobId: number;
  /** 1 fine, 2 simple. */
  evaType: number;
  /** The round that was rated. */
  essayLinkId: number;
  userOpenid: string;
  tchOpenid: string;
  apprType: string;
  evaluate: string;
  /** In ms. */
  ratedAt: number;
}

export const rounds = counted(kind<StoredRound>('essayRound', sampleRounds, ['limitId', 'tchOpenid']));
export const ratings = kind<Rating>('essayRating', sampleRatings, ['essayLinkId', 'tchOpenid']);

/** Newest first. */
export const roundsOf = (call: Call, type: JobType, { id: limitId }: Job): StoredRound[] =>
  call.records(rounds).where({ type, limitId });

/** In characters, enough for dozens of drafts with their corrections. The PDF of so many takes about a second. */
const mostKept = 300_000;

/** Students hand in further drafts for free, so the history needs a bound. */
export const isHistoryFull = (call: Call, job: Job): boolean =>
  JSON.stringify(roundsOf(call, 'fine', job)).length > mostKept;

/** Keeps the job's present draft and its correction. */
export function keepRound(call: Call, type: JobType, job: Job): void {
  const { userOpenid, corrector: tchOpenid } = job;
  const { id: limitId, actualName, ...draft } = readRound({ ...job, tchOpenid });
  call.records(rounds).add({ ...draft, type, limitId, userOpenid });
}

/** The history of a job as the reader may see it, oldest first. A draft that was replaced early may have no teacher. */
export const historyFor = (call: Call, type: JobType, job: Job, isStaffView: boolean): Round[] =>
  roundsOf(call, type, job)
    .reverse()
    .map((round) => ({
      ...(isStaffView ? round : released(round)),
      actualName: teacherOf(call, round.tchOpenid)?.tchName ?? (isIn(round, passed) ? formerUser : ''),
    }));

function starsOf(call: Call, name: keyof Stars): number {
  const stars = call.number(name);
  return isStarRating(stars) ? stars : refuse('评分应为半星到五星', 400);
}

/** A passed round takes one rating. The request names the round that the student has read, or else the last one counts. */
function rate(call: Call): number {
  const evaType = call.number('evaType') === 2 ? 2 : 1;
  const type = evaType === 1 ? 'fine' : 'simple';
  const job = jobOf(call, type, 'jobId');
  call.mustOwn(job.userOpenid);
  const named = call.number('essayLinkId');
  const round = roundsOf(call, type, job).find((one) => isIn(one, passed) && (!named || one.id === named));
  if (!round) return refuse('该作业还未批改完，不能评价哦', 409);
  const given = {
    profIndex: starsOf(call, 'profIndex'),
    resIndex: starsOf(call, 'resIndex'),
    evaluate: call.text('evaluate'),
  };
  if (call.records(ratings).find({ essayLinkId: round.id })) refuse('您已评价过这次批改', 409);

  const { id: essayLinkId, tchOpenid } = round;
  const { id: jobId, userOpenid, apprType } = job;
  const teacher = teacherOf(call, tchOpenid);
  if (teacher) call.records(teachers).change(teacher.id, indexesAfter(teacher, given));
  const rated = { jobId, evaType, essayLinkId, userOpenid, tchOpenid, apprType };
  return call.records(ratings).add({ ...rated, ...given, ratedAt: call.now.getTime() }).id;
}

export default calls({
  'GET /api/essay/correctLimitLink/getByLimitId/:id': open((call) => {
    const job = readableJob(call, 'fine');
    return historyFor(call, 'fine', job, worksOn(call, job));
  }),

  'POST /api/essay/correctEvaluate/add': (call) => call.once(() => rate(call)),
});
