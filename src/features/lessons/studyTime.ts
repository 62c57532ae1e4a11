// Keeps study time on the phone until the service has confirmed it. The service counts each moment once and on its own
// day, so a period whose response was lost is simply sent again.
import { list } from '@/api/read';
import { isFinalRefusal } from '@/api/refusal';
import { examUrl } from '@/api/roots';
import { service } from '@/api/service';
import { isOwner, readUser } from '@/api/user';
import { storage } from '@/platform/storage';
import { formatTime2 } from '@/utils/dateUtils';
import { parseJson } from '@/utils/json';

const minute = 60_000;
/** Study time is kept and sent in steps of a tenth of a minute. */
const step = minute / 10;
/** The service refuses a period of more than 24 hours. */
const mostSteps = 24 * 60 * 10;

interface Period {
  /** In ms. */
  start: number;
  steps: number;
}

const kind = 'qrv:study-time:';
const keyOf = (owner: string, start: number) => `${kind}${JSON.stringify([owner, start])}` as const;
const endOf = ({ start, steps }: Period) => start + steps * step;

const keptPeriods = (owner: string): Period[] =>
  storage.keys().flatMap((key) => {
    const [keptFor, start] = key.startsWith(kind) ? list(parseJson(key.slice(kind.length))) : [];
    return keptFor === owner && typeof start === 'number'
      ? { start, steps: storage.get(keyOf(owner, start)) ?? 0 }
      : [];
  });

/**
 * Keeps the time since `since` on the phone, and returns the start of the next period. The time is rounded to whole
 * steps, so the next period can begin slightly before or after the present moment.
 */
export function keepStudyTime(owner: string, since: number): number {
  const steps = Math.max(0, Math.round((Date.now() - since) / step));
  const before = keptPeriods(owner).find((period) => endOf(period) === since) ?? { start: since, steps: 0 };
  if (steps > 0) storage.set(keyOf(owner, before.start), before.steps + steps);
  return since + steps * step;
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
function forget(owner: string, { start, steps }: Period): void {
  const left = (storage.get(keyOf(owner, start)) ?? 0) - steps;
  storage.remove(keyOf(owner, start));
  if (left > 0) storage.set(keyOf(owner, start + steps * step), left);
}

/** Stops at the first failure, because without a network the other requests would fail too. */
async function sendAll(owner: string): Promise<void> {
  for (const { start, steps } of keptPeriods(owner)) {
    if (!isOwner(owner)) return;
    const period = { start, steps: Math.min(steps, mostSteps) };
    try {
      await addStudyRecord(owner, period);
    } catch (failure) {
      console.info('学习时长未能记录', failure);
      if (!isFinalRefusal(failure)) return;
    }
    forget(owner, period);
  }
}

let sending = Promise.resolve();

/** Never rejects. Periods that could not be sent are sent by the next call. */
export const sendStudyTime = (owner: string): Promise<void> => (sending = sending.then(() => sendAll(owner)));
