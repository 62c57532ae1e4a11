// Limits on what a request may send. The service answers one request at a time, so one long list would stall everybody.
import { isRecord } from '@/api/read';
import { parseJson } from '@/utils/json';
import { isStaff } from './accounts';
import { refuse, type Call } from './call';

/** How many items a list may have, and how many fields a record. */
const longestList = 500;
const deepestNesting = 32;

/** The app's own fields end far below. The rest is for the markup that a teacher's corrections add to an essay. */
const longestText = 50_000;
/** How many characters a field may have, by its name. Names and ids get the fewest, because lists repeat them in each row. */
const shorterFields: [most: number, names: RegExp][] = [
  [200, /(name|phone|phonenumber|openid|cid|sessionId|subject|major|school|specialty|speciality)$/i],
  [500, /(address|addressDetail|province|city|region|icon|chapter|section|examPoints|apprType)$/i],
  [2000, /^select[A-E]$/],
  [5000, /(answer|answerText|note|remark|reason|feedback|reviewContent)$/i],
  [10_000, /^(question|analysis)$/],
];

/** Refuses a text in which the separator stands more often than that. */
export function refuseMany(text: Buffer | string, separator: string, most: number): void {
  let count = 0;
  for (let at = text.indexOf(separator); at >= 0; at = text.indexOf(separator, at + separator.length))
    if (++count > most) refuse('请求格式有误', 400);
}

/** How many commas, lists and records JSON text may have of each. The app's longest lists need a tenth of that. */
const mostMembers = 50_000;

/**
 * Parsing takes far longer than the size suggests when there are millions of members, so they are counted first. Lists
 * inside lists need no comma, so what opens a list or a record counts as well.
 */
export function refuseManyMembers(json: Buffer | string, mostCommas = mostMembers): void {
  refuseMany(json, ',', mostCommas);
  for (const opening of ['[', '{']) refuseMany(json, opening, mostMembers);
}

/**
 * Refuses texts and lists that are too long and nesting that is too deep, also inside a member that holds JSON text.
 * Only a request that may carry files (`withFile`) may have longer texts.
 */
export function checkLimits(sent: unknown, mayCarryFiles = false, name = '', depth = 0): void {
  if (depth > deepestNesting) refuse('请求格式有误', 400);
  const longest = shorterFields.find(([, names]) => names.test(name))?.[0] ?? longestText;
  if (typeof sent === 'string' && sent.length > longest && !mayCarryFiles)
    refuse(`“${sent.slice(0, 10)}…”过长，${name}最多${longest}个字`, 413);
  const members = membersOf(sent);
  if (members.length > longestList) refuse(`一次最多提交${longestList}条内容`, 413);
  for (const [inner, member] of members) checkLimits(member, mayCarryFiles, inner || name, depth + 1);
}

function membersOf(value: unknown): [name: string, member: unknown][] {
  if (typeof value === 'string') {
    if (!/^\s*[[{"]/.test(value)) return [];
    refuseManyMembers(value);
    return [['', parseJson(value)]];
  }
  if (Array.isArray(value)) return value.map((item) => ['', item]);
  return isRecord(value) && !(value instanceof Uint8Array) ? Object.entries(value) : [];
}

const megabyte = 1024 * 1024;

/** What an account may store in texts. A student who uses everything every day stores a fifth of it in three years. */
export const mostStored = 200 * megabyte;

/**
 * Runs a request, and refuses it if its caller has stored too much and has now added to it. Changes that make her records
 * shorter are always accepted. Staff write to thousands of students, so they have no such limit.
 */
export function withinBound<Answer>({ caller, store }: Call, run: () => Answer): Answer {
  if (!caller || isStaff(caller)) return run();
  const before = store.sizeOf(caller.userOpenid);
  const answer = run();
  const after = store.sizeOf(caller.userOpenid);
  if (after > mostStored && after > before)
    refuse(
      `您保存的内容已达上限（${mostStored / megabyte}MB），请先删减规划任务或录入的题目，或联系客服`,
      413,
    );
  return answer;
}

/** Refuses a hand-in that names a question twice, since each mention would count as an answer. */
export function refuseRepeats(questionIds: number[]): void {
  if (new Set(questionIds).size < questionIds.length) refuse('同一道题不能重复提交', 400);
}

/** No exam lasts longer than this. */
export const longestExam = 4 * 3600;

/**
 * A duration that a phone reported, as whole seconds that can be stored and added up in the rankings. `passed` is the time
 * that can really have passed, in seconds. The time in lessons does not need this: it is stored as periods of the day
 * (`exam/study/studyTime.ts`), so that no moment counts twice.
 */
export const cappedSeconds = (reported: number, passed = longestExam): number =>
  Math.max(0, Math.min(Math.floor(reported) || 0, Math.floor(passed)));

/** Shares a reported duration out among `count` answers, in whole seconds that add up to it. */
export const secondsOfAnswer = (total: number, count: number, place: number): number =>
  Math.floor((cappedSeconds(total) + count - 1 - place) / count);

/** A rating runs from half a star to five stars, in halves. */
export const isStarRating = (stars: number): boolean =>
  stars > 0 && stars <= 5 && Number.isInteger(2 * stars);
