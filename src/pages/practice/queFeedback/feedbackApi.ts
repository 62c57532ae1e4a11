// Sends reports about mistakes in questions.
import { attemptQuery, type Attempt } from '@/api/attempt';
import { examUrl } from '@/api/roots';
import { isNewId, service } from '@/api/service';
import { readUser } from '@/api/user';

const exam = service(examUrl);

interface QueFeedback extends Attempt {
  fkReason: string;
  fkRemark: string;
}

/**
 * The reason and the remark go into the body together with the question and the current user. What
 * remains of the argument is the attempt, which is sent in the query string instead.
 */
export async function sendFeedback(
  question: { queId: string; subject: string },
  { fkReason, fkRemark, ...attempt }: QueFeedback,
): Promise<void> {
  const { userOpenid } = readUser();
  const path = `/api/exam/queFeedback/add?${attemptQuery(attempt)}`;
  await exam.post(
    path,
    { ...question, fkReason, fkRemark, userOpenid },
    { owner: userOpenid, accepts: isNewId },
  );
}
