// Reports about single questions.
import { number } from '@/api/read';
import { examUrl } from '@/api/roots';
import { service, userHeader } from '@/api/service';
import { readUser } from '@/api/user';

const exam = service(examUrl);

interface QueFeedback {
  queId: string;
  subject: string;
  fkReason: string;
  fkRemark: string;
}

/** False when the service refused it or could not be reached: the student can only try again. */
export async function sendFeedback(feedback: QueFeedback): Promise<boolean> {
  const sent = { ...feedback, userOpenid: readUser().userOpenid };
  try {
    const { data } = await exam.post('/api/exam/queFeedback/add', sent, { header: userHeader() });
    return number(data) > 0;
  } catch (failure) {
    console.info('A feedback could not be sent.', failure);
    return false;
  }
}
