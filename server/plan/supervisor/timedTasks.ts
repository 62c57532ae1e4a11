// The reports of the tasks that collect minutes: lessons and notes, and weekly reviews (reviews.ts). A phone that had no
// network sends them late, with the time at which they ended, so each minute counts on its own day.
import { toTenths } from '@/questions/bank/figures';
import { formatTime2 } from '@/utils/dateUtils';
import { calls, type Call } from '../../call';
import { addStudyTime } from '../../exam/study/studyTime';
import { cappedSeconds } from '../../limits';
import { kind, type Stored } from '../../records';
import { pastMomentIn } from '../../sentDates';
import { watchOn } from '../watching';
import { activeMember, members } from './members';
import { dayPlans, finishTask, taskOf } from './plans';

interface NoteTiming extends Stored {
  userOpenid: string;
  sessionId: string;
  minutes: number;
}

const noteTimings = kind<NoteTiming>('aiNoteTiming', undefined, ['sessionId']);

const longestTiming = 180;

/**
 * The first minutes finish the task, and later ones are added to its result. All count as study time too. Returns the
 * seconds that are new, so neither a repeated report nor a second phone counts twice.
 */
export function addSeconds(call: Call, planId: number, sort: number, reported: number): number {
  const day = formatTime2(new Date(pastMomentIn(call, 'endedAt') - 1000 * reported));
  const seconds = addStudyTime(call, call.owner(), reported);
  const minutes = toTenths(seconds / 60);
  const tasks = call.records(dayPlans).get(planId)?.tasks ?? [];
  const result = tasks.find((task) => task.sort === sort)?.result;
  if (result) {
    result.useTime = toTenths(result.useTime + minutes);
    call.records(dayPlans).change(planId, { tasks });
  } else finishTask(call, planId, sort, { useTime: minutes }, day);
  return seconds;
}

/** Returns false when none of the reported time is new. It can't have begun before the member opened the lesson. */
function countLessonTime(call: Call): boolean {
  const [planId, sort] = [call.number('id'), call.number('sort')];
  const { courseId = 0, lesson = 0, openedAt = Infinity } = taskOf(call, planId, sort, ['live']);
  const reported = cappedSeconds(60 * call.number('useTime'), (call.now.getTime() - openedAt) / 1000);
  if (reported === 0) return false;
  const seconds = addSeconds(call, planId, sort, reported);
  if (seconds > 0) watchOn(call, courseId, lesson, seconds);
  return seconds > 0;
}

/** A member may resume a timing whose response was lost. Its next report then adds only the further minutes. */
function countNoteTiming(call: Call): true {
  const [planId, sort] = [call.number('id'), call.number('sort')];
  taskOf(call, planId, sort, ['note']);
  const { id, userOpenid, noteOrganizeNum } = activeMember(call);
  const sessionId = call.text('sessionId');
  const known = sessionId ? call.records(noteTimings).find({ userOpenid, sessionId }) : undefined;
  const counted = known?.minutes ?? 0;
  const minutes = Math.max(counted, Math.min(Math.floor(call.number('useTime')), longestTiming));
  if (known) {
    call.records(noteTimings).change(known.id, { minutes });
  } else {
    call.records(noteTimings).add({ userOpenid, sessionId, minutes });
    call.records(members).change(id, { noteOrganizeNum: noteOrganizeNum + 1 });
  }
  addSeconds(call, planId, sort, 60 * (minutes - counted));
  return true;
}

export default calls({
  'POST /api/aiSupervisor/dayTask/updateLiveData': countLessonTime,
  'POST /api/aiSupervisor/dayTask/updateNoteData': countNoteTiming,
});
