// How many corrections a student has left.
import { number, shape, text, withRest } from '@/api/read';
import { ENGLISH, type JobType } from './job';

export const readCredits = withRest(
  shape({
    id: number,
    userOpenid: text,
    /** Fine corrections of Chinese essays. */
    chineseNum: number,
    /** Fine corrections of English essays. */
    englishNum: number,
    /** Simple corrections. */
    favourableNum: number,
    /** Always 1. */
    correctType: number,
    /** The member of staff who changed the record last, and when. */
    handleOpenid: text,
    updateTime: text,
  }),
);
export type Credits = ReturnType<typeof readCredits>;

export type CreditName = 'chineseNum' | 'englishNum' | 'favourableNum';
export type CreditCounts = Pick<Credits, CreditName>;

export const noCredits: CreditCounts = { chineseNum: 0, englishNum: 0, favourableNum: 0 };

/** The count from which a new job takes its credit. */
export function creditFor(type: JobType, apprType: string): CreditName {
  if (type === 'simple') return 'favourableNum';
  return apprType === ENGLISH ? 'englishNum' : 'chineseNum';
}

/** What the service answers to a hand-in, in place of the job's id, when the credit is used up. */
export const NO_CREDIT = -2;

/** Whether staff may store this text as a count. An empty text counts as 0. */
export const isCreditCount = (typed: string): boolean => /^\d{0,4}$/.test(typed);
export const creditCountText = '批改次数应为0到9999之间的整数';
