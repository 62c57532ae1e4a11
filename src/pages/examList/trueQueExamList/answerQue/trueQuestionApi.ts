// The requests of a past paper: its questions, its hand-in, and the statistics that follow.
import { readPage } from '@/api/pages';
import { listOf, number, record, shape, text } from '@/api/read';
import { lacksLogin } from '@/api/refusal';
import { isNewId } from '@/api/service';
import { isOffline } from '@/platform/device';
import { PlatformFailure } from '@/platform/failure';
import { addErrorEntries, bookRequest, recordBookBankAnswer } from '@/questions/books/bookApi';
import { TRUE_PAGE_SIZE, type TrueQuestionOptions } from '@/questions/papers/truePaper';
import { trueBanks, trueSubject } from '@/questions/papers/trueSubjects';
import { formatTime2 } from '@/utils/dateUtils';
import { nested } from '@/utils/json';
import { pause } from '@/utils/pause';
import type { Student, TrueSubmission } from './trueSubmission';

export function trueQuestionPage(
  { timuType, subject }: TrueQuestionOptions,
  page: number,
  userOpenid: string,
): Promise<unknown> {
  const path = `${trueBanks[trueSubject(subject)].path}/getByTimuTypePage/${page}/${TRUE_PAGE_SIZE}`;
  return bookRequest('get', path, { timuType, userOpenid }, userOpenid);
}

export const uncertainText = '提交结果未确认，请先到考试记录核实，避免重复交卷';

class NotStored extends Error {}

/**
 * Only after these failures is it certain that nothing was stored. After any other one, a second hand-in could create
 * a second record.
 */
export const storedNothing = (failure: unknown): boolean =>
  failure instanceof NotStored || lacksLogin(failure);

export async function recordTrueQuestion(submission: TrueSubmission, ownerId: string): Promise<void> {
  const wasOffline = await isOffline();
  const id = await bookRequest('post', '/api/exam/userTest/record', submission.record, ownerId).catch(
    async (failure: unknown) => {
      // If the phone was offline before and after the request, the hand-in can't have been sent, so the paper need not
      // be locked.
      if (failure instanceof PlatformFailure && wasOffline && (await isOffline())) {
        throw new NotStored('网络未连接，答案还在，请联网后再交卷');
      }
      throw lacksLogin(failure) ? failure : new Error(uncertainText, { cause: failure });
    },
  );
  if (!isNewId(id)) throw new NotStored('交卷未成功，请重试');
}

const recordsAPage = 50;
const readListed = shape({ id: text, paperName: text });
const readAnswers = listOf(shape({ userAnswer: text, answerTime: number }));
const answersIn = (userAns: unknown) => JSON.stringify(readAnswers(nested(userAns)));

/**
 * Finds the record of a hand-in that got no response. The phone's clock may differ from the service's, so the record is
 * recognised by its answers and the time spent on each. An earlier sitting may have the same answers.
 */
export async function findTrueRecord(
  submission: TrueSubmission,
  userOpenid: string,
): Promise<string | undefined> {
  const { paperName, userAns } = submission.record;
  const get = (path: string, data = {}) => bookRequest('get', `/api/exam/userTest/${path}`, data, userOpenid);
  for (let page = 1; ; page++) {
    const listed = readPage(await get(`pageByOpenid/${page}/${recordsAPage}`, { userOpenid }), readListed);
    for (const { id } of listed.records.filter((one) => one.paperName === paperName)) {
      const stored = record(await get(`getById/${encodeURIComponent(id)}`));
      if (answersIn(stored.userAns) === answersIn(userAns)) return id;
    }
    if (page >= listed.pages) return undefined;
  }
}

/** The time in ms after which a hand-in no longer arrives. A page that is not reloaded waits as long for the response. */
const longestWay = 60_000;
const untilNextLook = 3000;

/**
 * Resolves as soon as the records contain the hand-in. One that a reload has cut off may still be on its way, so it is not
 * called undelivered before its time is up.
 */
export async function awaitTrueRecord(
  submission: TrueSubmission,
  userOpenid: string,
  handedInAt: number,
): Promise<string> {
  for (;;) {
    // The phone's clock may have been set back since.
    const isLastLook = Math.abs(Date.now() - handedInAt) > longestWay;
    const id = await findTrueRecord(submission, userOpenid).catch((cause: unknown) => {
      throw new Error(uncertainText, { cause });
    });
    if (id) return id;
    if (isLastLook) throw new Error('上次交卷没有送达，点“重新作答”可保留答案再交');
    await pause(untilNextLook);
  }
}

const statisticsAtOnce = 4;

/**
 * Resolves with whether every request was confirmed. None is sent again, because the answers would be counted twice.
 */
export async function syncTrueQuestionStats(
  { report, errors, learning, bankAnswers }: TrueSubmission,
  { userOpenid, nickName }: Student,
): Promise<boolean> {
  if (bankAnswers.length === 0) return true;
  const failures: unknown[] = [];
  const noted = (write: Promise<unknown>) => write.catch((failure: unknown) => failures.push(failure));
  const post = (path: string, data: object) => bookRequest('post', `/api/exam/${path}`, data, userOpenid);

  const queue = bankAnswers.values();
  async function work() {
    for (const question of queue) await noted(recordBookBankAnswer('new', question, userOpenid));
  }
  await Promise.all(Array.from({ length: statisticsAtOnce }, work));

  const day = { studyDate: formatTime2(new Date()), queNum: report.objectiveNum, queRate: report.rightRate };
  const batches = [
    ...(errors.length > 0 ? [addErrorEntries('new', errors, userOpenid)] : []),
    post('userChapData/updateRecordBatch', learning),
    post('studyRecord/add', { nickName, userOpenid, ...day, learnTime: 0 }),
  ];
  await Promise.all(batches.map(noted));
  return failures.length === 0;
}
