// Sends what an earlier run of the app has left on the phone: the receipts of in-app purchases, which are paid but not
// delivered until the store has them, and study time. Otherwise both would wait until one of their pages is opened.
import { currentOwner } from '@/api/user';
import { sendStudyTime } from '@/features/lessons/studyTime';
import { resendReceipts } from '@/features/orders/receipts';

export const sendWaiting = () => Promise.all([resendReceipts(), sendStudyTime(currentOwner())]);
