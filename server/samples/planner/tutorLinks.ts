// Which sample tutor has which students. The second teacher has none.
import { DateAddDay } from '@/utils/dateUtils';
import type { TutorLink } from '../../plan/tutorLinks';
import { atTime, timeText } from '../../time';
import { furtherStudents } from '../accounts';

/** Ten of the further students. The administrator tutors them, and they have recent plans and practices. */
export const activeStudents = furtherStudents.filter((_, index) => index >= 8 && index < 18);

const [teacher, administrator] = ['qrv100002', 'qrv100003'];

export function sampleTutorLinks(now: Date): TutorLink[] {
  const link = (userOpenid: string, stuOpenid: string, at = now) => ({
    userOpenid,
    stuOpenid,
    createTime: timeText(at),
  });
  return [
    ...['qrv100001', 'qrv100004', 'qrv100005'].map((student) => link(teacher, student)),
    ...['qrv100001', 'qrv100004'].map((student) => link(administrator, student)),
    ...activeStudents.map(({ userOpenid, registeredDaysAgo }, index) => {
      const daysAgo = Math.max(1, registeredDaysAgo - (index % 3));
      return link(administrator, userOpenid, atTime(DateAddDay(now, -daysAgo), 20));
    }),
  ].map((one, index) => ({ ...one, id: index + 1 }));
}
