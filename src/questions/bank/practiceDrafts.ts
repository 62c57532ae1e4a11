// Finds the drafts of one chapter or section. Their keys hold the settings under which each was begun, and the student may
// have changed those since.
import { isRecord, list, number, record, text } from '@/api/read';
import { storage } from '@/platform/storage';
import { jsonArg } from '@/utils/json';
import { ownedKey } from '@/utils/ownedKey';
import { draftKey, isSubmission, validDraft, type PracticeParameters } from './practiceKit';
import type { QuestionBank } from './subjects';
import { hasAnswerContent } from './question';

type PracticeKey = ReturnType<typeof draftKey>;

const prefix = 'qrv:practice:v1:';

const isPracticeKey = (key: string): key is PracticeKey => key.startsWith(prefix);

/** What a key names, without the number of questions and the way in which they are drawn. */
function placeOf(key: PracticeKey): string {
  const [userId, bank, queTypeId, , courseType, subject, chapter, section] = list(
    jsonArg(key.slice(prefix.length)),
  );
  return JSON.stringify([userId, bank, queTypeId, courseType, subject, chapter, section]);
}

export function practiceDraftKeys(
  userId: string,
  bank: QuestionBank,
  queinfo: PracticeParameters,
): PracticeKey[] {
  const place = placeOf(draftKey(userId, bank, queinfo));
  return storage
    .keys()
    .filter(isPracticeKey)
    .filter((key) => placeOf(key) === place);
}

/** A draft without an answer is none. */
export function holdsWork(draft: unknown): boolean {
  const { pendingSubmission, questions } = record(draft);
  return isSubmission(pendingSubmission) || hasAnswerContent(questions);
}

/** A practice of a chapter, or of one of its sections, that this phone holds. */
export interface UnfinishedPractice {
  chapter: string;
  /** Empty for the whole chapter. */
  section: string;
  /** Its hand-in is not confirmed yet. */
  isHandedIn: boolean;
  savedAt: number;
}

type Order = Pick<UnfinishedPractice, 'isHandedIn' | 'savedAt'>;

/** A hand-in that has to be confirmed comes first, then the latest answers. */
const firstToGoOn = (one: Order, other: Order): number =>
  Number(other.isHandedIn) - Number(one.isHandedIn) || other.savedAt - one.savedAt;

/** The student's unfinished practices of the subject that `queinfo` names. */
function unfinishedOfBank(userId: string, bank: QuestionBank, queinfo: PracticeParameters) {
  const unfinished = storage
    .keys()
    .filter(isPracticeKey)
    .flatMap((key) => {
      const [chapter = '', section = ''] = list(jsonArg(key.slice(prefix.length)))
        .slice(6, 8)
        .map(text);
      if (placeOf(draftKey(userId, bank, { ...queinfo, chapter, section })) !== placeOf(key)) return [];
      const draft = storage.get(key);
      if (!validDraft(draft, userId, bank) || !holdsWork(draft)) return [];
      const isHandedIn = isSubmission(draft.pendingSubmission);
      return [{ key, chapter, section, isHandedIn, savedAt: number(draft.savedAt) }];
    });
  return unfinished.sort(firstToGoOn);
}

/** Where the practice of a chapter or section lies that comes first. */
export const unfinishedKey = (
  userId: string,
  bank: QuestionBank,
  queinfo: PracticeParameters,
): PracticeKey | undefined =>
  unfinishedOfBank(userId, bank, queinfo).find(
    ({ chapter, section }) => chapter === text(queinfo.chapter) && section === text(queinfo.section),
  )?.key;

/** Where a practice of the interview round or a certificate lies; `place` tells it from the student's others. */
export const reexamineDraftKey = (userId: string, place: string[]): `qrv:practice:reexamine:${string}` =>
  ownedKey('practice:reexamine', userId, place);

/** The same for the exercise of a first-exam lesson. */
export const exerciseDraftKey = (userId: string, place: string[]): `qrv:practice:exercise:${string}` =>
  ownedKey('practice:exercise', userId, place);

export const chapterPlace = (queinfo: {
  subject?: unknown;
  chapter?: unknown;
  section?: unknown;
}): string[] => ['chapter', queinfo.subject, queinfo.chapter, queinfo.section].map(text);

const reexaminePrefix = 'qrv:practice:reexamine:';

/**
 * The places of the student's unfinished practices of the interview round and the certificates that begin with these
 * words. Such a draft exists only while it holds work.
 */
export function unfinishedPlaces(userId: string, beginning: string[]) {
  const isHere = (key: string): key is ReturnType<typeof reexamineDraftKey> =>
    key.startsWith(reexaminePrefix);
  const drafts = storage.keys().filter(isHere);
  const unfinished = drafts.flatMap((key) => {
    const [owner, ...place] = list(jsonArg(key.slice(reexaminePrefix.length))).map(text);
    if (owner !== userId || beginning.some((word, index) => word !== place[index])) return [];
    const { pendingSubmission, savedAt } = record(storage.get(key));
    return [{ place, isHandedIn: isRecord(pendingSubmission), savedAt: number(savedAt) }];
  });
  return unfinished.sort(firstToGoOn);
}

/** All unfinished practices of a subject, the one to go on with first. Only the first exam has a `bank`. */
export const unfinishedPractices = (
  userId: string,
  bank: QuestionBank | undefined,
  queinfo: PracticeParameters,
): UnfinishedPractice[] =>
  bank
    ? unfinishedOfBank(userId, bank, queinfo)
    : unfinishedPlaces(userId, chapterPlace(queinfo).slice(0, 2)).map(({ place, ...state }) => ({
        chapter: place[2] ?? '',
        section: place[3] ?? '',
        ...state,
      }));
