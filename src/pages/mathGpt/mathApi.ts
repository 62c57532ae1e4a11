// The requests of the older math assistant's pages.
import { readPage } from '@/api/pages';
import { flag, maybe, number, shape, text } from '@/api/read';
import { systemUrl } from '@/api/roots';
import { isNewId, service } from '@/api/service';
import { asOwner, currentOwner } from '@/api/user';
import { ownSide, repeatable } from '@/features/chat/conversationsApi';
import {
  MATH_ASSISTANT,
  MATH_USES_A_DAY,
  mathBot,
  readMathCount,
  readMathMessage,
  type MathCount,
} from '@/features/chat/mathAssistant';
import { ToDateTime } from '@/utils/dateUtils';

const system = service(systemUrl);
/**
 * Options for requests that create a record: the answer must be a new ID. It is a function so that
 * the owner is read at each request, not once when the module loads.
 */
const created = () => ({ ...asOwner(), accepts: isNewId });

/** Gives the key of the student's conversation, which is created at the first visit. */
export async function findOrAddSession(): Promise<string> {
  // Serves both as the search and as the base of a new session, so a later visit finds what this
  // one created.
  const asked = { fromOpenid: currentOwner(), toOpenid: mathBot.openid, chatClass: MATH_ASSISTANT };
  const found = await system.post('/api/system/chatgptSession/pageByItems/1/10', asked, asOwner());
  // On an empty page known is undefined, and the session is created below.
  const [known] = readPage(found, shape({ sessionIds: text })).records;
  if (known) return known.sessionIds;
  // The key is made on the phone from the clock in milliseconds. It is returned only once the
  // service has stored the session.
  const sessionIds = String(Date.now());
  const session = { ...asked, ...ownSide(), toName: mathBot.name, sendTime: ToDateTime(), sessionIds };
  await system.post('/api/system/chatgptSession/add', session, created());
  return sessionIds;
}

/** Gives the student's count of uses, which is created at the first visit. */
export async function findOrAddCount(): Promise<MathCount> {
  const userOpenid = currentOwner();
  const path = `/api/system/gptNum/getByOpenid/${encodeURIComponent(userOpenid)}`;
  // maybe lets a missing count through as an empty value, which leads to the creation below
  // instead of an error.
  const known = maybe(readMathCount)(await system.get(path, { gptType: MATH_ASSISTANT }, asOwner()));
  if (known) return known;
  const count = { userOpenid, gptNum: MATH_USES_A_DAY, gptType: MATH_ASSISTANT };
  // The service answers with the ID alone, so the count is put together from it and the values
  // that were sent.
  return { ...count, id: number(await system.post('/api/system/gptNum/add', count, created())) };
}

/**
 * Sends the number itself and not a difference, so the caller works out the new count first.
 */
export const sendCount = ({ id, gptNum }: MathCount) =>
  system.put('/api/system/gptNum/updateById', { id, gptNum }, asOwner());

/**
 * Shared with the callers, since the page numbers of fetchMessages only make sense with this size.
 */
export const PAGE_SIZE = 8;

/** Page 1 holds the newest messages. */
export async function fetchMessages(page: number, sessionIds: string) {
  const path = `/api/system/chatgptDetail/sessionIdByPage/${page}/${PAGE_SIZE}`;
  return readPage(await system.get(path, { sessionIds }, repeatable()), readMathMessage);
}

export const sendVerdict = (id: number, ifRight: number) =>
  system.put('/api/system/chatgptDetail/updateById', { id, ifRight }, { ...asOwner(), accepts: flag });
