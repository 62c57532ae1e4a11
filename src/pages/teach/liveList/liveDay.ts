// The live classes of one day: those on air, and the others in the order of their starts.
import { listOf } from '@/api/read';
import { planUrl } from '@/api/roots';
import { service } from '@/api/service';
import { readUser } from '@/api/user';
import { readLive, type LiveClass } from '@/features/lessons/liveClasses';
import { readDate } from '@/utils/dateUtils';

export interface DayClass extends LiveClass {
  isStatus: 'ahead' | 'onAir' | 'over';
}

const MINUTE = 60_000;
const startOf = ({ startTime }: LiveClass) => readDate(startTime).getTime();

/** A class counts as on air until the minute in which it ends is over. */
function statusOf(live: LiveClass, now: number): DayClass['isStatus'] {
  if (now < startOf(live)) return 'ahead';
  return now < readDate(live.endTime).getTime() + MINUTE ? 'onAir' : 'over';
}

export function classify(classes: LiveClass[], now: number) {
  const all = classes.map((live): DayClass => ({ ...live, isStatus: statusOf(live, now) }));
  return {
    currentLiveList: all.filter(({ isStatus }) => isStatus === 'onAir'),
    upcomingCourses: all
      .filter(({ isStatus }) => isStatus !== 'onAir')
      .sort((a, b) => startOf(a) - startOf(b)),
  };
}

export async function fetchLiveDay(largeCategory: string, dayDate: string): Promise<LiveClass[]> {
  const asked = { userOpenid: readUser().userOpenid, largeCategory, dayDate };
  const path = '/api/teach/courseVideo/liveListByUserOpenid';
  return listOf(readLive)(await service(planUrl).get(path, asked, { accepts: Array.isArray }));
}
