// Sends what an earlier run of the app has left on the phone, and what no page would send until it is opened.
import { currentOwner } from '@/api/user';
import { sendStudyTime } from '@/features/lessons/studyTime';
import { resendReceipts } from '@/features/orders/receipts';

/** An in-app purchase whose receipt has not reached the store is paid, but not delivered. */
export const sendWaiting = () => Promise.all([resendReceipts(), sendStudyTime(currentOwner())]);
