// The tutors who answer students' questions: finding one for a student, and a tutor's own record and workbench.
import { isRecord, maybe, number, shape, text, type Json } from '@/api/read';
import { examUrl } from '@/api/roots';
import { service } from '@/api/service';
import { asOwner, currentOwner } from '@/api/user';
import { push } from '@/shell';
import { pageUrl } from '@/utils/pageUrl';
import { subjectNames, type Subject } from './conversations';

const exam = service(examUrl);
const tutors = '/api/exam/aiAnswerQueTeacher';

/** `ifShow` is 1 while the tutor is away. */
const readTutor = shape({ tchOpenid: text, tchName: text, avatar: text, ifShow: number });
export type Tutor = ReturnType<typeof readTutor>;

/** Lets the service pick one of the subject's tutors. Gives undefined when the subject has none. */
export async function drawTutor(subject: Subject): Promise<Tutor | undefined> {
  const path = `${tutors}/getRandomSubjectOne`;
  const options = { ...asOwner(), indicator: true };
  return maybe(readTutor)(await exam.get(path, { subject: subjectNames[subject] }, options));
}

/** Gives undefined when the account is not a tutor of this subject. */
export async function fetchTutor(userOpenid: string, subject: Subject): Promise<Tutor | undefined> {
  const path = `${tutors}/getByOpenidAndSubject`;
  return maybe(readTutor)(await exam.get(path, { userOpenid, subject }, asOwner()));
}

/** Gives the signed-in tutor's record as the service sent it, or undefined when the account is not a tutor. */
export async function fetchOwnTutorRecord(): Promise<Json | undefined> {
  const owner = currentOwner();
  const path = `${tutors}/getByOpenid/${encodeURIComponent(owner)}`;
  const tutor = await exam.get(path, {}, { owner, indicator: true });
  return isRecord(tutor) ? tutor : undefined;
}

export const openWorkbench = (tch: Json) => push(pageUrl('/pages/AIQue/tchSession/tchSession', { tch }));
