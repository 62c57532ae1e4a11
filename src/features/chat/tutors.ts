// The tutors who answer students' questions: finding one for a student, and a tutor's own record and workbench.
import { isRecord, maybe, number, shape, text, type Json } from '@/api/read';
import { examUrl } from '@/api/roots';
import { service } from '@/api/service';
import { readUser } from '@/api/user';
import { push } from '@/shell';
import { pageUrl } from '@/utils/pageUrl';
import { subjectNames, type Subject } from './conversations';

/** `ifShow` is 1 while the tutor is away. */
const readTutor = shape({ tchOpenid: text, tchName: text, avatar: text, ifShow: number });
export type Tutor = ReturnType<typeof readTutor>;

/** Lets the service pick one of the subject's tutors. Gives undefined when the subject has none. */
export async function drawTutor(subject: Subject): Promise<Tutor | undefined> {
  const path = '/api/exam/aiAnswerQueTeacher/getRandomSubjectOne';
  const options = { owner: readUser().userOpenid, indicator: true };
  return maybe(readTutor)(await service(examUrl).get(path, { subject: subjectNames[subject] }, options));
}

/** Gives undefined when the account is not a tutor of this subject. */
export async function fetchTutor(userOpenid: string, subject: Subject): Promise<Tutor | undefined> {
  const path = '/api/exam/aiAnswerQueTeacher/getByOpenidAndSubject';
  return maybe(readTutor)(
    await service(examUrl).get(path, { userOpenid, subject }, { owner: readUser().userOpenid }),
  );
}

/** The record as it came; undefined for who is no tutor. */
export async function fetchOwnTutorRecord(): Promise<Json | undefined> {
  const owner = readUser().userOpenid;
  const path = `/api/exam/aiAnswerQueTeacher/getByOpenid/${encodeURIComponent(owner)}`;
  const tutor = await service(examUrl).get(path, {}, { owner, indicator: true });
  return isRecord(tutor) ? tutor : undefined;
}

export const openWorkbench = (tch: Json) => push(pageUrl('/pages/AIQue/tchSession/tchSession', { tch }));
