// The request that sends feedback about the app.
import { attemptQuery, type Attempt } from '@/api/attempt';
import { systemUrl } from '@/api/roots';
import { isNewId, service } from '@/api/service';
import { asOwner, currentOwner } from '@/api/user';

interface Feedback extends Attempt {
  type: number | null;
  feedback: string;
}

/**
 * The attempt's own fields go into the query string and the feedback into the body, so `type` and
 * `feedback` are taken out before the rest reaches `attemptQuery`.
 */
export const uploadFb = ({ type, feedback, ...attempt }: Feedback) =>
  service(systemUrl).post(
    `/api/school/appFeedback/add?${attemptQuery(attempt)}`,
    { userOpenid: currentOwner(), type, feedback },
    { ...asOwner(), accepts: isNewId },
  );
