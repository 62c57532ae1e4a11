// The requests of the early clock-in, its ranking and the staff's overview.
import { readPage } from '@/api/pages';
import { flag, isRecord, listOf, number } from '@/api/read';
import { planUrl } from '@/api/roots';
import { isNewId, service } from '@/api/service';
import { readPunchRecord, readPunchReminder, type PunchRecord, type PunchReminder } from './punchRecord';

const plan = service(planUrl);

/** Resolves with undefined only when the service has answered that the student has no such record. */
async function fetchOwn<Value>(path: string, owner: string, read: (data: unknown) => Value) {
  const accepts = (data: unknown) => data === null || isRecord(data);
  const data = await plan.get(`${path}/${encodeURIComponent(owner)}`, {}, { owner, accepts });
  return data === null ? undefined : read(data);
}

/** Updates a record that has an id, and creates one that has none. */
function save(resource: string, sent: { id?: number; stuOpenid: string }) {
  const owner = sent.stuOpenid;
  return sent.id
    ? plan.put(`${resource}/updateById`, sent, { owner, accepts: (data) => flag(data) || isNewId(data) })
    : plan.post(`${resource}/add`, sent, { owner, accepts: isNewId });
}

export const fetchPunchRecord = (owner: string) =>
  fetchOwn('/api/plan/punchClockRank/getByStuOpenid', owner, readPunchRecord);

export const savePunchRecord = (punch: Omit<PunchRecord, 'id'> & { id?: number }) =>
  save('/api/plan/punchClockRank', punch);

export const fetchReminder = (owner: string) =>
  fetchOwn('/api/plan/punchClock/getOpenidClock', owner, readPunchReminder);

export const saveReminder = (reminder: Omit<PunchReminder, 'id'> & { id?: number }) =>
  save('/api/plan/punchClock', reminder);

export const fetchClockInCount = async (dayKey: number) =>
  number(await plan.get(`/api/plan/punchClockRank/getCountOfTodayPunch/${dayKey}`));

export const fetchPointsRanking = async () =>
  readPage(await plan.get('/api/plan/punchClockRank/page/1/100', {}, { accepts: isRecord }), readPunchRecord)
    .records;

export const fetchAllPunchRecords = async () =>
  listOf(readPunchRecord)(
    await plan.get('/api/plan/punchClockRank/getAllWithTec', {}, { accepts: Array.isArray }),
  );
