// An essay job, which is one essay handed in for correction, and the rules that follow from its record alone.
import { listOf, maybe, number, shape, text, withRest } from '@/api/read';
import { formatTime } from '@/utils/dateUtils';

/** A fine job (精批) gets a rewritten essay besides the comment and score that a simple job (简批) gets. */
export type JobType = 'fine' | 'simple';

export const jobTypes: JobType[] = ['fine', 'simple'];

export const typeNames = { fine: '精批', simple: '简批' } as const;

/** Stands in a fine job's `tchName` and `tchOpenid` when the student left the choice of the teacher to the system. */
export const SYSTEM_ASSIGNED = '系统分配';

/** The one essay kind that is paid for with English credits. */
export const ENGLISH = '英语二';

/** The fine job that everybody may read as an example. */
export const EXAMPLE_JOB = 1;

/** The values of `roborder`, which says whether another teacher may take a fine job over. */
export const roborders = { free: 1, bound: 3, taken: 4 };

const readAnnotation = shape({
  checkRemark: text,
  checkOpenid: text,
  checkTime: number,
  /** 1 waiting for the teacher, 2 handled. */
  isHandle: number,
});
export type ReviewAnnotation = ReturnType<typeof readAnnotation>;

/** Members that are not listed here are kept, because the whole job goes back to the service with each change. */
export const readJob = withRest(
  shape({
    /** Fine and simple jobs are numbered separately. */
    id: number,
    nickName: text,
    userOpenid: text,
    /** The essay kind, followed by the year and the type of the prompt. */
    apprType: text,
    sysYear: text,
    sysType: text,
    /** Simple jobs: the teacher whose writing course the student follows. */
    followTch: text,
    /** Fine jobs: the teacher whom the student chose. */
    tchName: text,
    /** The teacher who holds the job. Read it through `holderOf`. */
    tchOpenid: text,
    /** The holder's name, from the moment when the holder takes or opens the job. */
    actualName: text,
    /** Who has written the finished correction. The holder may be another teacher by now. */
    author: maybe(shape({ tchOpenid: text, tchName: text })),
    tchCid: text,
    stuCid: text,
    /** The photos, as markup like the four texts below. */
    apprTitleImg: text,
    /** The essay as the student sent it, and with the marks that the teacher has made in it. */
    handedIn: text,
    apprContext: text,
    /** The rewritten essay and the overall comment. */
    updatedContext: text,
    apprReview: text,
    apprScore: number,
    userRemark: text,
    roborder: number,
    /** 1 not corrected, 2 corrected. */
    isApproved: number,
    /** 1 not reviewed or sent back, 2 passed. */
    isChecked: number,
    /** The app sends these two flags with a resubmission, a finished correction or a review, and never reads them. */
    isPush: number,
    isOvertime: number,
    /** How many times the student has handed the essay in. */
    apprUpNum: number,
    createTime: text,
    /** When it was last handed in, in ms. */
    upTimestamp: number,
    /** The reviewers' remarks, oldest first. */
    annotations: (value) => (Array.isArray(value) ? listOf(readAnnotation)(value) : null),
    checkName: text,
    /** Simple jobs: 1 while a request to transfer the job is pending. */
    transferStatus: number,
    /** The holder's pay for a passed essay: 1 open, 2 being settled, 3 settled. */
    isSettlement: number,
    enterInfo: maybe(withRest(shape({ specialty: text }))),
  }),
);
export type EssayJob = ReturnType<typeof readJob>;

/** One draft of an essay with its correction, as it stays in the history. The fields are those of the job. */
export const readRound = shape({
  id: number,
  apprUpNum: number,
  handedIn: text,
  apprContext: text,
  updatedContext: text,
  apprReview: text,
  apprScore: number,
  isApproved: number,
  isChecked: number,
  /** The teacher who has corrected this draft. */
  tchOpenid: text,
  actualName: text,
});
export type Round = ReturnType<typeof readRound>;

export const waiting = { isApproved: 1, isChecked: 1 };
export const inReview = { isApproved: 2, isChecked: 1 };
export const passed = { isApproved: 2, isChecked: 2 };
export type JobState = typeof waiting;

export const isIn = (job: JobState, state: JobState): boolean =>
  job.isApproved === state.isApproved && job.isChecked === state.isChecked;

/** All drafts of an essay, oldest first. The history lacks only the one that has not passed yet. */
export const draftsOf = (job: Round, history: Round[]): Round[] =>
  isIn(job, passed) && history.length > 0 ? history : [...history, job];

/** What stands before the titles of a draft's texts, if there are several drafts. */
export const draftName = (drafts: Round[], index: number): string =>
  drafts.length > 1 ? `${index + 1}稿` : '';

/** The tabs of a job list, each with the state that it shows. */
export const stateFilters = { 全部: undefined, 未批改: waiting, 审核中: inReview, 已批改: passed };
export type StateTab = keyof typeof stateFilters;
export const stateTabs: StateTab[] = ['全部', '未批改', '审核中', '已批改'];

/** Undefined for a pair of values that is none of the three states. */
export const stateName = (job: JobState): StateTab | undefined =>
  stateTabs.find((tab) => stateFilters[tab] && isIn(job, stateFilters[tab]));

/** The account of the teacher who holds the job; empty while nobody does. */
export const holderOf = ({ tchOpenid }: Pick<EssayJob, 'tchOpenid'>): string =>
  tchOpenid === SYSTEM_ASSIGNED ? '' : tchOpenid;

/** The teacher who has corrected the job or, until the correction is finished, the one who is to do it. */
export const correctorOf = ({ author, tchOpenid, actualName, tchName }: EssayJob) =>
  author ?? { tchOpenid, tchName: actualName || tchName };

/** A job that is bound to its teacher stays bound when that teacher works on it. */
export const roborderOnceTaken = ({ roborder }: Pick<EssayJob, 'roborder'>): number =>
  roborder === roborders.bound ? roborder : roborders.taken;

/** A time as the jobs carry and show it: "2026-03-09 08:05:00". */
export const jobTime = (ms: number): string => formatTime(new Date(ms)).replaceAll('/', '-');

/** The year and the type of the prompt, and the essay kind. A card shows those that are not empty as tags. */
export const promptTags = (job: EssayJob): string[] =>
  [job.sysYear, job.sysType, job.apprType].filter(Boolean);

/** What a teacher needs to know about the student: the major for a fine job, the writing course for a simple one. */
export const studentTag = (type: JobType, job: EssayJob): string | undefined =>
  type === 'fine' ? job.enterInfo?.specialty : job.followTch && `所跟老师：${job.followTch}`;

/** A row of a list that holds jobs of both types. */
export interface ListedJob {
  type: JobType;
  job: EssayJob;
}

export const jobLabel = ({ type, job }: { type: JobType; job: Pick<EssayJob, 'id'> }): string =>
  `作业ID:${type === 'fine' ? 's' : ''}${job.id}`;

const readBothLists = shape({ fineList: listOf(readJob), simpleList: listOf(readJob) });

/** Merges the two lists of a reply, newest first. The sort is stable, so a fine job leads among equal times. */
export function mergeJobs(data: unknown): ListedJob[] {
  const { fineList, simpleList } = readBothLists(data);
  const rows = (type: JobType, jobs: EssayJob[]) => jobs.map((job) => ({ type, job }));
  return [...rows('fine', fineList), ...rows('simple', simpleList)].sort(
    (a, b) => b.job.upTimestamp - a.job.upTimestamp,
  );
}

/** A score is a number from 0 to 100 in plain digits. */
export const isScore = (typed: string): boolean => /^\d{1,3}(\.\d*)?$/.test(typed) && Number(typed) <= 100;
