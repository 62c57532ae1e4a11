// The requests of the two order pages: listing the jobs that a teacher may take, and taking one.
import { readPage, type PageResult } from '@/api/pages';
import { flag, isRecord, listOf, text } from '@/api/read';
import { mayHaveArrived, Refusal } from '@/api/refusal';
import { dataOf } from '@/api/service';
import { currentOwner, readUser } from '@/api/user';
import { essayPath, exam, jobPath } from '@/features/essays/essayApi';
import { readJob, roborders, type EssayJob, type JobType } from '@/features/essays/job';
import { LOST_RACE, lostRaceText, readQuota, type OpenJobQuota } from '@/features/essays/orders';
import { toast } from '@/platform/dialogs';
import { storage } from '@/platform/storage';

export const fineLists = ['系统分配', '可抢订单'] as const;
export type FineList = (typeof fineLists)[number];

export const fetchQuota = async (tchOpenid: string): Promise<OpenJobQuota> =>
  readQuota(
    await exam.get(essayPath('correctLimit/getTchOneCorrectJob'), { tchOpenid }, { accepts: isRecord }),
  );

/** The service uses this code for its own errors too, but sends those with an HTTP error status. */
const TOO_MANY_REQUESTS = 500;

async function listData(method: 'get' | 'post', path: string, data = {}): Promise<unknown> {
  const reply = await exam.reply(method, path, data);
  if (reply.code !== TOO_MANY_REQUESTS || reply.status >= 500) return dataOf(reply);
  void toast('点击过快啦，休息一下哦~');
  return undefined;
}

export const fetchSimpleOrders = async (page: number, sysYear: string): Promise<PageResult<EssayJob>> =>
  readPage(await listData('get', jobPath('simple', 'pageSimpleJobList', page, 12), { sysYear }), readJob);

export const fetchFineOrders = async (list: FineList): Promise<EssayJob[]> =>
  listOf(readJob)(
    await (list === '系统分配'
      ? listData('get', jobPath('fine', 'listSysAssign'))
      : listData('post', jobPath('fine', 'listWroksByGrab'))),
  );

/** Whether the teacher got the job, and the message to show. */
export interface TakeOutcome {
  isWon: boolean;
  words: string;
}

function sendTake(type: JobType, call: string, job: EssayJob): Promise<unknown> {
  const tchOpenid = currentOwner();
  const tchCid = type === 'fine' ? (storage.get('clientid') ?? '') : job.tchCid;
  const taken = { ...job, actualName: readUser().nickName, tchOpenid, tchCid };
  return exam.post(jobPath(type, call), taken, { owner: tchOpenid });
}

/** A refusal with the service's own words is an answer. Any other failure is thrown again. */
function refusedTake(failure: unknown): TakeOutcome {
  const isAnswer = failure instanceof Refusal && !failure.needsLogin && !mayHaveArrived(failure);
  if (!isAnswer || !failure.message) throw failure;
  return { isWon: false, words: failure.code === LOST_RACE ? lostRaceText : failure.message };
}

/** Takes a job that has no teacher yet. */
export const grabJob = (type: JobType, job: EssayJob): Promise<TakeOutcome> =>
  sendTake(type, 'grabWrok', job).then((data) => ({ isWon: true, words: text(data) }), refusedTake);

/** Takes a fine job that its teacher has left unopened. */
export const grabCanJob = (job: EssayJob): Promise<TakeOutcome> =>
  sendTake('fine', 'grabOverTimeWork', { ...job, roborder: roborders.taken }).then(
    (data) => ({ isWon: flag(data), words: flag(data) ? '抢单成功' : '手速慢了，该作业被其他老师抢走了' }),
    refusedTake,
  );
