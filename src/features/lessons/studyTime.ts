// Keeps study time on the phone until the service has confirmed it: that of the classroom, and that of the lessons and
// notes of a daily plan. The service counts each moment once and on its own day, so a period whose response was lost is
// simply sent again.
import { list, maybe, number, shape, text } from '@/api/read';
import { isFinalRefusal } from '@/api/refusal';
import { examUrl } from '@/api/roots';
import { service } from '@/api/service';
import { isOwner, readUser } from '@/api/user';
import { storage } from '@/platform/storage';
import { formatTime2 } from '@/utils/dateUtils';
import { parseJson } from '@/utils/json';
import { reportDayTask } from '../supervisor/reportDayTask';

const minute = 60_000;
/** Study time is kept and sent in steps of a tenth of a minute. */
const step = minute / 10;
/** The service refuses a period of more than 24 hours. */
const mostSteps = 24 * 60 * 10;

const readStudiedTask = shape({
  /** The id of the day plan. */
  id: number,
  sort: number,
  taskType: text,
  subject: text,
  /** Tells the timings of notes apart. It is empty for a lesson. */
  sessionId: text,
});
/** A lesson or the notes of a daily plan. */
export type StudiedTask = ReturnType<typeof readStudiedTask>;

interface Period {
  /** In ms. */
  start: number;
  steps: number;
  /** The time of a classroom belongs to no task. */
  task?: StudiedTask;
}

const kind = 'qrv:study-time:';
const keyOf = (owner: string, { start, task }: Omit<Period, 'steps'>) =>
  `${kind}${JSON.stringify([owner, start, ...(task ? [readStudiedTask(task)] : [])])}` as const;
const endOf = ({ start, steps }: Period) => start + steps * step;

const keptPeriods = (owner: string): Period[] =>
  storage.keys().flatMap((key) => {
    const [keptFor, start, about] = key.startsWith(kind) ? list(parseJson(key.slice(kind.length))) : [];
    if (keptFor !== owner || typeof start !== 'number') return [];
    const task = maybe(readStudiedTask)(about);
    return { start, task, steps: storage.get(keyOf(owner, { start, task })) ?? 0 };
  });

/**
 * Keeps the time from `since` to `until` on the phone, and returns the start of the next period. The time is rounded to
 * whole steps, so the next period can begin slightly before or after the present moment.
 */
export function keepStudyTime(owner: string, since: number, task?: StudiedTask, until = Date.now()): number {
  const steps = Math.max(0, Math.round((until - since) / step));
  const isContinued = (period: Period) =>
    endOf(period) === since && period.task?.id === task?.id && period.task?.sort === task?.sort;
  const before = keptPeriods(owner).find(isContinued) ?? { start: since, steps: 0, task };
  if (steps > 0) storage.set(keyOf(owner, before), before.steps + steps);
  return since + steps * step;
}

function sendPeriod(owner: string, period: Period): Promise<unknown> {
  const { steps, task } = period;
  if (!task) return addStudyRecord(owner, period);
  const { subject, sessionId } = task;
  return reportDayTask(task, { useTime: steps / 10, subject, endedAt: endOf(period) }, { owner, sessionId });
}

function addStudyRecord(owner: string, period: Period): Promise<unknown> {
  const day = {
    nickName: readUser().nickName,
    userOpenid: owner,
    studyDate: formatTime2(new Date(period.start)),
    queNum: 0,
    queRate: 0,
    /** In minutes. */
    learnTime: period.steps / 10,
    endedAt: endOf(period),
  };
  return service(examUrl).post('/api/exam/studyRecord/add', day, { owner });
}

/** What has been added to a period while it was sent stays on the phone. */
function forget(owner: string, period: Period): void {
  const key = keyOf(owner, period);
  const left = (storage.get(key) ?? 0) - period.steps;
  storage.remove(key);
  if (left > 0) storage.set(keyOf(owner, { ...period, start: endOf(period) }), left);
}

/** Stops at the first failure, because without a network the other requests would fail too. */
async function sendAll(owner: string): Promise<StudiedMinutes[]> {
  const counted: StudiedMinutes[] = [];
  for (const kept of keptPeriods(owner)) {
    if (!isOwner(owner)) break;
    const period = { ...kept, steps: Math.min(kept.steps, mostSteps) };
    try {
      await sendPeriod(owner, period);
      if (period.task) counted.push({ ...period.task, minutes: period.steps / 10 });
    } catch (failure) {
      console.info('学习时长未能记录', failure);
      if (!isFinalRefusal(failure)) break;
    }
    forget(owner, period);
  }
  return counted;
}

export type StudiedMinutes = StudiedTask & { minutes: number };

let sending: Promise<unknown> = Promise.resolve();

/**
 * Sends what is kept, and resolves with the minutes of tasks that the service has counted. It never rejects: periods that
 * could not be sent are sent by the next call.
 */
export function sendStudyTime(owner: string): Promise<StudiedMinutes[]> {
  const sent = sending.then(() => sendAll(owner));
  sending = sent;
  return sent;
}
