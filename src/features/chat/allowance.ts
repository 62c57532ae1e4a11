// The rules of the AI allowance, for the app and the service: an account has counted uses, or a membership, during
// which nothing is counted and the tutors are open to it.
import { number, shape, text } from '@/api/read';

/** The values of the allowance's `type`. */
export const COUNTED = 0;
export const MEMBERSHIP = 1;

/** The `code` with which the service refuses a question when no use is left. */
export const NO_USES_LEFT = 402;

export const readAllowance = shape({
  id: number,
  userOpenid: text,
  type: number,
  /** The uses that are left today. */
  num: number,
  /** The start and end of the membership, in ms. */
  startTimer: number,
  endTimer: number,
  /** Who last granted or closed the membership: a member of staff, or "system" after a purchase. */
  handleOpenid: text,
});
export type Allowance = ReturnType<typeof readAllowance>;

/** A membership that staff have closed ends at its start. It is over even for a phone whose clock is slow. */
export const isVip = (allowance: Allowance | undefined, now = Date.now()): boolean =>
  allowance?.type === MEMBERSHIP && allowance.endTimer > Math.max(now, allowance.startTimer);

/** The membership is over, but the record has not been turned back to counted uses yet. */
export const hasLapsed = ({ type, endTimer }: Allowance, now = Date.now()): boolean =>
  type === MEMBERSHIP && endTimer < now;

export const mayAsk = (allowance: Allowance): boolean => isVip(allowance) || allowance.num > 0;

export const allowanceText = (allowance: Allowance): string =>
  isVip(allowance) ? 'VIP' : `${Math.max(0, allowance.num)}次`;

/** The `handleOpenid` of a grant that follows a purchase. */
export const BY_PURCHASE = 'system';

/** The plans that staff can grant. */
export const planNames = ['周卡', '月卡', '年卡'] as const;

/** The days of membership that a plan grants, by the plan's name. */
export const planDays = (plan: string): number => (plan === '年卡' ? 365 : plan === '月卡' ? 30 : 7);
