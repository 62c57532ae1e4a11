// The requests of the supervisor's settings.
import { isRecord } from '@/api/read';
import { planUrl } from '@/api/roots';
import { service } from '@/api/service';
import { readSupervisorUser, type AISupervisorUser } from '@/features/supervisor/member';
import { readLessonNames } from '@/features/supervisor/reports';
import { formatTime1 } from '@/utils/dateUtils';

const plan = service(planUrl);

export type Settings = Partial<
  Pick<AISupervisorUser, 'studyIntensity' | 'remindUnfinish' | 'superviseFrequency' | 'superviseTime'>
>;

/** Resolves with the whole changed record. */
export async function saveSettings({ id, userOpenid }: AISupervisorUser, changed: Settings) {
  const options = { owner: userOpenid, accepts: isRecord };
  return readSupervisorUser(
    await plan.post('/api/aiSupervisor/user/updateByIdToUser', { id, ...changed }, options),
  );
}

/** Resolves with the record in which every course has the new mode. */
export async function saveMode(member: AISupervisorUser, mode: number): Promise<AISupervisorUser> {
  const { id, userOpenid, subjectDaos } = member;
  const options = { owner: userOpenid, accepts: (data: unknown) => data === true };
  await plan.get('/api/aiSupervisor/user/updateUserCourseMode', { id, userOpenid, mode }, options);
  return { ...member, subjectDaos: subjectDaos.map((bound) => ({ ...bound, mode })) };
}

/** Resolves with the lessons that the live classes of the member's courses have reached today. */
export async function fetchLatestLive({ subjectDaos }: AISupervisorUser) {
  const asked = {
    currentTime: formatTime1(new Date()),
    courseIds: subjectDaos.map(({ courseId }) => courseId),
  };
  return readLessonNames(await plan.get('/api/aiSupervisor/dayTask/aiCourse/latestLive', asked));
}
