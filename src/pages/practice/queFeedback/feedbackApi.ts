// Sends reports about mistakes in questions.
import { examUrl } from '@/api/roots';
import { isNewId, service } from '@/api/service';
import { readUser } from '@/api/user';

const exam = service(examUrl);

interface QueFeedback {
  queId: string;
  subject: string;
  fkReason: string;
  fkRemark: string;
}

export async function sendFeedback(sessionId: string, feedback: QueFeedback): Promise<void> {
  const { userOpenid } = readUser();
  const options = { owner: userOpenid, indicator: true, accepts: isNewId };
  const path = `/api/exam/queFeedback/add?sessionId=${sessionId}`;
  await exam.post(path, { ...feedback, userOpenid }, options);
}
