// The exam points that the supervisor recommends for a special practice.
import { finite, listOf, number, record, shape, text, withRest } from '@/api/read';
import { examUrl } from '@/api/roots';
import { service } from '@/api/service';
import { currentOwner } from '@/api/user';
import type { DayTaskRef } from '@/features/supervisor/dayTask';

export const readSpecialTask: (value: unknown) => DayTaskRef = withRest(
  shape({ id: number, sort: number, taskType: text, subject: text, courseId: number }),
);

/** A point that was never practised has no days, and may have no rate. The rate is a percentage. */
const readPoint = shape({ examPointName: text, masteryRate: finite, daysSinceLastPractice: finite });

export async function getSpecialPoints({ courseId, subject }: DayTaskRef, batchIndex: number) {
  const asked = { userOpenid: currentOwner(), courseId, subject, batchIndex };
  const reply = await service(examUrl).post('/api/AiSupervisorQue/special/recommendPoints', asked);
  return listOf(readPoint)(record(reply).points);
}
