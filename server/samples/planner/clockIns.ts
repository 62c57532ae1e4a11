// The early clock-in's samples: one student's record and reminder, and since when the classmates clock in.
import { clockInDayKey, ONE_DAY, type PunchReminder } from '@/features/clockIn/punchRecord';
import { chance } from '../../chance';
import { classmateNames } from '../../catalogue/classmates';
import type { ClockIn, EarlyRiser } from '../../plan/classmateClockIn';

/**
 * Spread into both the record and the reminder, so the two name the same student.
 */
const lin = { id: 1, stuOpenid: 'qrv100001', stuName: '林知夏' };

export function sampleClockIns(now: Date): ClockIn[] {
  // The last clock-in is set to yesterday, which leaves today's still to be done.
  const yesterday = clockInDayKey(now) - ONE_DAY;
  const figures = { points: 230, accrueDays: 23, runningDays: 6, punchTimeStamp: yesterday };
  return [{ ...lin, avatar: '/static/sample/avatar-1.svg', ...figures, at: yesterday }];
}

export const sampleReminders = (): PunchReminder[] => [{ ...lin, tipTime: '06:30', cid: '' }];

/**
 * The first day lies at least 8 days back; a draw of 0.5 gives 8 + 20 = 28. It is seeded with the
 * position, so reordering the names changes ids and first days.
 */
export const sampleEarlyRisers = (now: Date): EarlyRiser[] =>
  classmateNames.map((stuName, index) => ({
    id: index + 1,
    stuName,
    firstDay: clockInDayKey(now) - (8 + Math.floor(40 * chance(index, 2))) * ONE_DAY,
  }));
