// The reports of the two kinds of task that collect minutes: lessons and notes.
import { calls, type Call } from '../../call';
import { addStudyTime } from '../../exam/study/lessonTime';
import { kind, type Stored } from '../../records';
import { watchMinute } from '../watching';
import { activeMember, members } from './members';
import { dayPlans, finishTask, taskOf } from './plans';

/** The time in ms at which a member's latest minute of a lesson was counted. */
const lessonMinutes = kind<Stored & { userOpenid: string; at: number }>('aiLessonMinute', undefined, [
  'userOpenid',
]);

interface NoteTiming extends Stored {
  userOpenid: string;
  sessionId: string;
  minutes: number;
}

const noteTimings = kind<NoteTiming>('aiNoteTiming', undefined, ['sessionId']);

const shortestMinute = 50_000;
const longestTiming = 180;

/** The first minutes finish the task, and later ones are added to its result. All count as today's study time too. */
function addMinutes(call: Call, planId: number, sort: number, reported: number): void {
  const minutes = Math.round(addStudyTime(call, call.owner(), 60 * reported) / 60);
  const tasks = call.records(dayPlans).get(planId)?.tasks ?? [];
  const result = tasks.find((task) => task.sort === sort)?.result;
  if (!result) return finishTask(call, planId, sort, { useTime: minutes });
  result.useTime += minutes;
  call.records(dayPlans).change(planId, { tasks });
}

/** Returns false for a minute that comes too soon, so that two phones cannot double the study time. */
function countLessonMinute(call: Call): boolean {
  const [planId, sort] = [call.number('id'), call.number('sort')];
  const task = taskOf(call, planId, sort, ['live']);
  const [userOpenid, at] = [call.owner(), call.now.getTime()];
  const last = call.records(lessonMinutes).find({ userOpenid });
  if (last && Math.abs(at - last.at) < shortestMinute) return false;
  call.records(lessonMinutes).put({ userOpenid }, { userOpenid, at });
  watchMinute(call, task.courseId ?? 0, task.lesson ?? 0);
  addMinutes(call, planId, sort, 1);
  return true;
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
  addMinutes(call, planId, sort, minutes - counted);
  return true;
}

export default calls({
  'POST /api/aiSupervisor/dayTask/updateLiveData': countLessonMinute,
  'POST /api/aiSupervisor/dayTask/updateNoteData': countNoteTiming,
});
