// The calls of the "my" tab and of its settings.
import { flag, maybe, number, record, shape, text } from '@/api/read';
import { examUrl, planUrl, systemUrl } from '@/api/roots';
import { service } from '@/api/service';
import { changeUser, currentOwner, type EnterInfo, type UserRecord } from '@/api/user';
import { mulPrecision } from '@/utils/decimalUtils';

const exam = service(examUrl);
const plan = service(planUrl);
const system = service(systemUrl);

const readTotals = shape({ totalQueNum: number, aveQueRate: text });
export type Totals = ReturnType<typeof readTotals>;

const readLastCourse = shape({
  courseId: number,
  courseName: text,
  /** The study supervisor admits the student to this course, with or without an enrolment. */
  isSupervised: flag,
  /** In percent. */
  schedule: (fraction) => Number(mulPrecision(number(fraction), 100).toFixed(2)),
});
export type LastCourse = ReturnType<typeof readLastCourse>;

function askExam(path: string): Promise<unknown> {
  const owner = currentOwner();
  return exam.get(path, { userOpenid: owner }, { owner });
}

/** The place by the questions of the last seven days, in words. */
export const fetchRank = async (): Promise<string> =>
  text(record(await askExam('/api/exam/studyRecord/getUserStudyRecord')).rankStr);

export const fetchTotals = async (): Promise<Totals | undefined> =>
  maybe(readTotals)(await askExam('/api/exam/userChapData/getAccumulateDoQue'));

export async function fetchLastCourse(): Promise<LastCourse | undefined> {
  const owner = currentOwner();
  const path = `/api/teach/userLookRecord/getByUserOpenid/${encodeURIComponent(owner)}`;
  return maybe(readLastCourse)(await plan.get(path, {}, { owner }));
}

const readProfile = shape({ nickName: text, avatar: text });

/** The name and the picture as the service has them. Fails when the login has ended. */
export const fetchProfile = async (owner: string) =>
  maybe(readProfile)(
    await system.get(`/api/sys/user/getCidByOpenid/${encodeURIComponent(owner)}`, {}, { owner }),
  );

/** Takes over the name and the picture that the student has changed on another phone. */
export async function refreshProfile(): Promise<void> {
  const owner = currentOwner();
  const profile = await fetchProfile(owner);
  if (profile) changeUser(owner, profile);
}

const writeFor = ({ userOpenid }: UserRecord) => ({ owner: userOpenid, accepts: flag });

/** The `version` is that of the information that was changed. A user who signed in long ago may lack it. */
export const saveEnterInfo = (user: UserRecord, enterInfo: EnterInfo, version: string) =>
  system.put(
    '/api/sys/user/updateById',
    { id: user.id, enterInfo, version: version || undefined },
    writeFor(user),
  );

/** An empty field stays as it is. */
export const saveProfile = (user: UserRecord, profile: { avatar: string; nickName: string }) =>
  system.post('/api/sys/user/updateUserInfo', { userId: user.id, ...profile }, writeFor(user));

export const endLogin = ({ id }: UserRecord) => system.reply('get', `/user/logout/${id}`);

export const deleteUser = (user: UserRecord) =>
  system.delete(`/api/sys/user/delUserById/${user.id}`, {}, writeFor(user));
