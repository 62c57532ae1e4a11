// The request that sends feedback about the app.
import { systemUrl } from '@/api/roots';
import { isNewId, service } from '@/api/service';
import { asOwner, currentOwner } from '@/api/user';

interface Feedback {
  sessionId: string;
  type: number | null;
  feedback: string;
}

/** A retry has the same `sessionId`, and then changes the feedback that an earlier try has added. */
export const uploadFb = ({ sessionId, type, feedback }: Feedback) =>
  service(systemUrl).post(
    `/api/school/appFeedback/add?sessionId=${sessionId}`,
    { userOpenid: currentOwner(), type, feedback },
    { ...asOwner(), accepts: isNewId },
  );
