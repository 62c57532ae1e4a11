// The calls that the students' and the staff's essay pages share.
import { readPage, type PageResult } from '@/api/pages';
import { isRecord, list, listOf, maybe, record } from '@/api/read';
import { CannotOpen } from '@/api/refusal';
import { examUrl } from '@/api/roots';
import { service } from '@/api/service';
import { readCredits, type Credits } from './credits';
import { readJob, readRound, type EssayJob, type JobState, type JobType, type Round } from './job';
import { readTeacher, type TeacherProfile } from './teacher';

export const exam = service(examUrl);

/** A browser resolves "." and ".." in a path even when they are encoded once, so they are sent as ids that nobody has. */
const pathSegment = (value: string | number) => encodeURIComponent(value).replace(/^\.\.?$/, '%252E');

/** A path of the essay service. The values after `call` may be typed or come from an address, so each is encoded. */
export const essayPath = (call: string, ...values: (string | number)[]): string =>
  ['/api/essay', call, ...values.map(pathSegment)].join('/');

const resources = { fine: 'correctLimit', simple: 'simpleCorrect' };

/** The path of a call that exists for both types of job. */
export const jobPath = (type: JobType, call: string, ...values: (string | number)[]): string =>
  essayPath(`${resources[type]}/${call}`, ...values);

export async function fetchJob(type: JobType, id: string | number): Promise<EssayJob> {
  if (!id) throw new CannotOpen('作业参数无效，请返回重新进入');
  return readJob(await exam.get(jobPath(type, 'getById', id), {}, { accepts: isRecord }));
}

/** A job with its earlier drafts. Without them, the student would think that her teacher's corrections are gone. */
export async function fetchJobWithHistory(
  type: JobType,
  id: string | number,
): Promise<{ job: EssayJob; history: Round[] }> {
  const [job, history] = await Promise.all([
    fetchJob(type, id),
    type === 'fine' && id && exam.get(essayPath('correctLimitLink/getByLimitId', id)),
  ]);
  return { job, history: listOf(readRound)(history) };
}

export async function fetchJobPage(
  type: JobType,
  { page, size }: { page: number; size: number },
  filter: Partial<JobState> & { userOpenid?: string | null; tchOpenid?: string | null },
): Promise<PageResult<EssayJob>> {
  return readPage(await exam.post(jobPath(type, 'pageByItems', page, size), filter), readJob);
}

/** Undefined for an account that has no credit record. */
export const fetchCredits = async (userOpenid: string): Promise<Credits | undefined> =>
  maybe(readCredits)(list(await exam.get(essayPath('correctUser/getByOpenidAndType', userOpenid, 1)))[0]);

/** Undefined for an account that has no teacher record. */
export const fetchTeacher = async (tchOpenid: string): Promise<TeacherProfile | undefined> =>
  maybe(readTeacher)(await exam.get(essayPath('teacher/getByOpenid', tchOpenid)));

/** The content of a configuration record: 1 the essay form, 8 the withdrawal rule, 9 membership plans, 10 reviewers. */
export const fetchEssayConfig = async (id: number): Promise<unknown[]> =>
  list(record(await exam.get(essayPath('correctConfig/getById', id))).content);
