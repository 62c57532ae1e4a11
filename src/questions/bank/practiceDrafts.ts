// Finds the drafts of unfinished practices. A draft's key contains the settings with which the practice was started,
// and the student may have changed the settings since.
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

/** Returns the parts of a key that name the chapter, without the number and the kind of the questions. */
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

/** A draft counts only if it has an answer or an unconfirmed hand-in. */
export function holdsWork(draft: unknown): boolean {
  const { pendingSubmission, questions } = record(draft);
  return isSubmission(pendingSubmission) || hasAnswerContent(questions);
}

/** An unfinished practice of a chapter or a section on this phone. */
export interface UnfinishedPractice {
  chapter: string;
  /** The section is empty if the whole chapter is practised. */
  section: string;
  /** Whether the practice was handed in, but not confirmed yet. */
  isHandedIn: boolean;
  savedAt: number;
}

type Order = Pick<UnfinishedPractice, 'isHandedIn' | 'savedAt'>;

/** Sorts unconfirmed hand-ins first, and then the newest answers. */
const firstToGoOn = (one: Order, other: Order): number =>
  Number(other.isHandedIn) - Number(one.isHandedIn) || other.savedAt - one.savedAt;

/** Returns the student's unfinished practices of the subject in `queinfo`. */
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

/** Returns the key of the chapter's or section's first unfinished practice. */
export const unfinishedKey = (
  userId: string,
  bank: QuestionBank,
  queinfo: PracticeParameters,
): PracticeKey | undefined =>
  unfinishedOfBank(userId, bank, queinfo).find(
    ({ chapter, section }) => chapter === text(queinfo.chapter) && section === text(queinfo.section),
  )?.key;

/**
 * Returns the storage key for a practice of the interview round or a certificate. `place` distinguishes it from the
 * student's other practices.
 */
export const reexamineDraftKey = (userId: string, place: string[]): `qrv:practice:reexamine:${string}` =>
  ownedKey('practice:reexamine', userId, place);

/** Returns the storage key for the exercise of a first-exam lesson. */
export const exerciseDraftKey = (userId: string, place: string[]): `qrv:practice:exercise:${string}` =>
  ownedKey('practice:exercise', userId, place);

export const chapterPlace = (queinfo: {
  subject?: unknown;
  chapter?: unknown;
  section?: unknown;
}): string[] => ['chapter', queinfo.subject, queinfo.chapter, queinfo.section].map(text);

const reexaminePrefix = 'qrv:practice:reexamine:';

/**
 * Returns the student's unfinished practices of the interview round and the certificates whose `place` begins with
 * these words. Their drafts are removed as soon as they hold no work.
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

/**
 * Returns all unfinished practices of a subject. The one to continue with comes first. Only first-exam subjects have a
 * `bank`.
 */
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
