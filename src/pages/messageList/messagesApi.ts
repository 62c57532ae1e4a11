// The calls of the message centre.
import { readPage } from '@/api/pages';
import { flag, isRecord, listOf, number, shape } from '@/api/read';
import { examUrl, systemUrl } from '@/api/roots';
import { service } from '@/api/service';
import { asOwner, currentOwner } from '@/api/user';
import { READ, readAnswerSession } from '@/features/chat/conversations';
import { fetchTutorSessions } from '@/features/chat/conversationsApi';
import { fetchChatPage } from '@/features/chat/oneToOneApi';
import { answerItem, chatItem, noticeItem, timeOf, withPlaceholders } from './messageItems';

const system = service(systemUrl);
const exam = service(examUrl);

/**
 * Built anew for each call, so that it names the owner of that moment. With `flag`, a response
 * whose data is false counts as a failure even if its code is 200.
 */
const confirmed = () => ({ ...asOwner(), accepts: flag });

export const MERGED_SIZE = 12;
export const PAGE_SIZE = 15;

export const msgTypes = ['all', 'systemChat', 'jobChat', 'answerChat'] as const;
export type MsgType = (typeof msgTypes)[number];

/** The merged list has two sources; each response gives their page counts, and the next request repeats them. */
export interface SourcePages {
  msgPages: number;
  ansPages: number;
}

/**
 * The raw records become items while they are read, so the three lists can be joined without
 * further conversion.
 */
const readMerged = shape({
  msgPages: number,
  ansPages: number,
  msgList: listOf(noticeItem),
  sessionList: listOf(chatItem),
  ansList: listOf((data) => answerItem(readAnswerSession(data))),
});

export async function fetchMerged(page: number, known: SourcePages) {
  const asked = { page, size: MERGED_SIZE, ...known, userOpenid: currentOwner() };
  // What is left after the three lists are taken out are the two page counts, which the caller
  // keeps for its next request.
  const { msgList, sessionList, ansList, ...sourcePages } = readMerged(
    await system.post('/api/system/msgCenter/pageByAppAllMsg', asked, { ...asOwner(), accepts: isRecord }),
  );
  // The times compare as text, newest first. Equal times keep the order notice, chat, tutor,
  // because the sort is stable. This orders one page, not the whole list.
  const records = [...msgList, ...sessionList, ...ansList].sort((a, b) => timeOf(b).localeCompare(timeOf(a)));
  return { records, sourcePages };
}

export async function fetchNotices(page: number) {
  const path = `/api/system/msgCenter/pageItems/${page}/${PAGE_SIZE}`;
  return readPage(await system.get(path, { userOpenid: currentOwner() }, asOwner()), noticeItem);
}

export async function fetchChats(page: number) {
  const reply = await fetchChatPage(page, PAGE_SIZE);
  return { ...reply, records: reply.records.map(chatItem) };
}

/**
 * Takes no page number and gives no page count, because the tutors' sessions come as one list.
 */
export const fetchAnswerChats = async () => ({
  records: withPlaceholders(await fetchTutorSessions()).map(answerItem),
});

export const markNoticeRead = (id: number) =>
  system.put('/api/system/msgCenter/updateById', { id, isRead: READ }, confirmed());

/**
 * The record is not erased but hidden, through the same path that marks it as read.
 */
export const hideNotice = (id: number) =>
  system.put('/api/system/msgCenter/updateById', { id, isShow: 0 }, confirmed());

/**
 * Tutors' sessions are marked by the exam service. The other filters, "all" included, go to the
 * system service with their name.
 */
export const markFilterRead = (msgType: MsgType) =>
  msgType === 'answerChat'
    ? exam.get(
        '/api/exam/aiAnswerQueChatDetail/updateIsReadStatus',
        { userOpenid: currentOwner() },
        confirmed(),
      )
    : system.get(
        '/api/system/msgCenter/updateIsReadStatus',
        { userOpenid: currentOwner(), msgType },
        confirmed(),
      );
