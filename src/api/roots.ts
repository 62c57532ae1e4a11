// The four services of the back end. They stand on one host; `settings.apiHost` names it.
import { settings } from '@/settings';

/** Scheme, host and port of the API: HTTPS and port 21000, unless the setting is a whole origin or empty. */
export function originOf(apiHost: string): string {
  if (apiHost === '') return location.origin;
  return apiHost.includes('://') ? new URL(apiHost).origin : `https://${apiHost}:21000`;
}

export const apiOrigin = originOf(settings.apiHost);

/** Users, sign-in, configuration, messages, uploads, app versions, school data, contracts. */
export const systemUrl = `${apiOrigin}/system`;
/** Courses and teaching, planner, study supervisor. */
export const planUrl = `${apiOrigin}/plan`;
/** Question banks and records, essays. */
export const examUrl = `${apiOrigin}/exam`;
/** Products, orders, coupons, addresses, payments. */
export const storeUrl = `${apiOrigin}/store`;
