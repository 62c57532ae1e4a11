// The base addresses of the back end's four services, which share one host.
import { settings } from '@/settings';

export const apiOrigin = settings.apiOrigin || location.origin;

/** Users, sign-in, configuration, messages, uploads, app versions, school data, contracts. */
export const systemUrl = `${apiOrigin}/system`;
/** Courses and teaching, planner, study supervisor. */
export const planUrl = `${apiOrigin}/plan`;
/** Question banks and records, essays. */
export const examUrl = `${apiOrigin}/exam`;
/** Products, orders, coupons, addresses, payments. */
export const storeUrl = `${apiOrigin}/store`;
