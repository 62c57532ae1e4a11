// The requests with which staff manage the memberships of the study supervisor.
import { attemptQuery, type Attempt } from '@/api/attempt';
import { readPage } from '@/api/pages';
import { finite, flag, isRecord, listOf, number, shape, text } from '@/api/read';
import { planUrl } from '@/api/roots';
import { isNewId, service } from '@/api/service';
import { currentOwner } from '@/api/user';
import { readSupervisorUser, type AISupervisorUser } from '@/features/supervisor/member';

const plan = service(planUrl);
const root = '/api/aiSupervisor/user';

export const subjects = ['数学', '逻辑'] as const;
export type Subject = (typeof subjects)[number];

/** The id of the bound course in each subject that has one. */
export type Bindings = Partial<Record<Subject, number>>;

export type Member = Pick<AISupervisorUser, 'id' | 'userOpenid' | 'isVip' | 'studyIntensity' | 'createTime'>;

const readAiCourse = shape({ id: number, name: text, courseType: text });
export type AiCourse = ReturnType<typeof readAiCourse>;

export async function fetchMembers(page: number, filter: { userOpenid?: string; isVip?: number }) {
  const data = await plan.post(`${root}/pageByItems/${page}/10`, filter, { accepts: isRecord });
  return readPage<Member>(data, readSupervisorUser);
}

export const fetchAiCourses = async () =>
  listOf(readAiCourse)(await plan.get('/api/teach/courseList/getAiCourseList'));

/** Of several entries for one subject, the last one counts. */
export async function fetchBindings(userOpenid: string): Promise<Bindings> {
  const data = await plan.get(`${root}/getUserSubjectList`, { userOpenid });
  const entries = listOf(shape({ subject: text, courseId: number }))(data);
  const courseOf = (wanted: Subject) => entries.findLast(({ subject }) => subject === wanted)?.courseId;
  return { 数学: courseOf('数学'), 逻辑: courseOf('逻辑') };
}

const handled = (userOpenid: string) => ({ userOpenid, handleOpenid: currentOwner() });
const confirmedBy = (accepts: (data: unknown) => boolean) => ({ owner: currentOwner(), accepts });

/** The course ids are undefined while no course is chosen. */
export const readNewMember = shape({ userOpenid: text, 数学: finite, 逻辑: finite });
type NewMember = ReturnType<typeof readNewMember>;

/** Resolves with false when the account is a member already. Only the number 0 says so; empty data is a failure. */
export async function addMember(sent: NewMember & Attempt): Promise<boolean> {
  const courses = { mathCourseId: sent.数学 ?? null, logicCourseId: sent.逻辑 ?? null };
  const isAnswer = (data: unknown) => (finite(data) ?? -1) >= 0;
  return isNewId(
    await plan.post(
      `${root}/addVip?${attemptQuery(sent)}`,
      { ...handled(sent.userOpenid), mode: 0, ...courses },
      confirmedBy(isAnswer),
    ),
  );
}

export const deleteMember = ({ id, userOpenid }: Member) =>
  plan.post(`${root}/deleteVipUser`, { userOpenid, supervisorId: id }, confirmedBy(flag));

/** The service refuses the change if another course than `replaces` is bound in this subject. */
export const bindCourse = ({ userOpenid }: Member, subject: Subject, courseId: number, replaces = 0) =>
  plan.post(
    `${root}/addSubjectCourse`,
    { ...handled(userOpenid), courseId, subject, mode: 0, lastTaskTag: 0, replaces },
    confirmedBy(isNewId),
  );

export const unbindCourse = ({ userOpenid }: Member, courseId: number) =>
  plan.get(`${root}/deleteSubjectCourse`, { ...handled(userOpenid), courseId }, confirmedBy(isNewId));

export const closeMembership = ({ userOpenid }: Member) =>
  plan.get(`${root}/removeVipUser`, handled(userOpenid), confirmedBy(flag));

export const reopenMembership = ({ userOpenid }: Member) =>
  plan.get(`${root}/reOpenVip`, handled(userOpenid), confirmedBy(flag));
