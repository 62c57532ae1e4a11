// The rules for taking a job from an order list, which both the app and the service apply.
import { flag, number, shape } from '@/api/read';
import { typeNames, type JobType } from './job';
import type { TeacherProfile } from './teacher';

export const readQuota = shape({
  /** The teacher's fine jobs that wait for their first correction. */
  JobNum: number,
  simpleJobNum: number,
  /** How many waiting jobs of both types a teacher may hold. */
  limitGrab: number,
  ifGrab: flag,
});
export type OpenJobQuota = ReturnType<typeof readQuota>;

export const quotaOf = (counts: Omit<OpenJobQuota, 'ifGrab'>): OpenJobQuota => ({
  ...counts,
  ifGrab: counts.JobNum + counts.simpleJobNum < counts.limitGrab,
});

type TakingRights = Pick<TeacherProfile, 'ifLimit' | 'correctAuth'>;

/** The rights of an account that has no teacher record. */
export const noRights: TakingRights = { ifLimit: 2, correctAuth: 0 };

/** Why this teacher may not take a job of this type, or undefined if they may. */
export function rightsRefusal({ ifLimit, correctAuth }: TakingRights, type: JobType): string | undefined {
  if (correctAuth !== 1 && correctAuth !== (type === 'fine' ? 2 : 3))
    return `您不是${typeNames[type]}老师，无法接单`;
  if (ifLimit === 1) return '您已被限制接单，请联系管理员处理';
  return ifLimit === 2 ? '您还不是批改教师，暂时无法接单！' : undefined;
}

export const quotaRefusal = ({ JobNum, simpleJobNum, ifGrab }: OpenJobQuota): string | undefined =>
  ifGrab
    ? undefined
    : `您当前【精批】一改未批改作业还有${JobNum}篇，【简批】未批改作业还有${simpleJobNum}篇，请先批改完再接单！`;

/** The code of the refusal that a teacher gets when another teacher took the job first. */
export const LOST_RACE = 410;
export const lostRaceText = '手速慢了，该作业已被其他老师接单';
