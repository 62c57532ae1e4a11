// The requests that only a tutor sends.
import { readPage } from '@/api/pages';
import { finite, flag, isRecord, listOf, number, shape, text } from '@/api/read';
import { examUrl } from '@/api/roots';
import { service } from '@/api/service';
import { asOwner, currentOwner } from '@/api/user';
import {
  READ,
  readAnswerSession,
  subjectNames,
  type Message,
  type Subject,
} from '@/features/chat/conversations';

const exam = service(examUrl);
const sessions = '/api/exam/aiAnswerAueChatSession';
const tutors = '/api/exam/aiAnswerQueTeacher';

export const readOwnTutor = shape({
  id: number,
  tchOpenid: text,
  tchName: text,
  avatar: text,
  ifShow: number,
  /** How many conversations the tutor has written in, and how many wait for an answer. */
  solveNum: finite,
  unSolveNum: finite,
  /** The mean response time in minutes, and the mean rating. Both are missing until there is a first one. */
  resIndex: finite,
  profIndex: finite,
});
export type OwnTutor = ReturnType<typeof readOwnTutor>;

export async function fetchOwnTutor(): Promise<OwnTutor> {
  const path = `${tutors}/getTchByOpenid/${encodeURIComponent(currentOwner())}`;
  return readOwnTutor(await exam.get(path, {}, { ...asOwner(), accepts: isRecord }));
}

export const setOnlineState = (id: number, ifShow: number) =>
  exam.post(`${tutors}/updateById`, { id, ifShow }, { ...asOwner(), accepts: flag });

export const WORKBENCH_SIZE = 15;

/** `endChat` is -1 for all conversations. In these lists the tutor is the "from" side. */
export async function fetchWorkbenchPage(page: number, toName: string, endChat: number) {
  const asked = { fromOpenid: currentOwner(), toName, endChat };
  return readPage(
    await exam.post(`${sessions}/pageByTchFrom/${page}/${WORKBENCH_SIZE}`, asked, asOwner()),
    readAnswerSession,
  );
}

export async function fetchSessionsWith(toOpenid: string) {
  const pair = { fromOpenid: currentOwner(), toOpenid };
  return listOf(readAnswerSession)(await exam.get(`${sessions}/getListByFromAndToOpenId`, pair, asOwner()));
}

export const markQuestionsRead = (unread: Message[]) =>
  exam.post(
    '/api/exam/aiAnswerQueChatDetail/updateBatchById',
    unread.map(({ id, createTimer }) => ({ id, isRead: READ, createTimer })),
    { ...asOwner(), accepts: flag },
  );

/** Reports how many minutes have passed since the student sent this message. */
export function reportResponseTime(subject: Subject, { createTimer }: Message) {
  const timeRange = Number(((Date.now() - createTimer) / 60_000).toFixed(2));
  const report = { tchOpenid: currentOwner(), subject: subjectNames[subject], timeRange };
  return exam.get(`${tutors}/updateResByUserOpenid`, report, asOwner());
}
