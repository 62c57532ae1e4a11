// Finds the drafts of one chapter or section. Their keys hold the settings under which each was begun, and the student may
// have changed those since.
import { list, number, record, text } from '@/api/read';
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

/** Where the practice lies that comes first: a hand-in that has to be confirmed, else the latest answers. */
export function unfinishedKey(
  userId: string,
  bank: QuestionBank,
  queinfo: PracticeParameters,
): PracticeKey | undefined {
  const unfinished = practiceDraftKeys(userId, bank, queinfo).flatMap((key) => {
    const draft = storage.get(key);
    if (!validDraft(draft, userId, bank) || !holdsWork(draft)) return [];
    return [{ key, isHandedIn: isSubmission(draft.pendingSubmission), savedAt: number(draft.savedAt) }];
  });
  unfinished.sort((a, b) => Number(b.isHandedIn) - Number(a.isHandedIn) || b.savedAt - a.savedAt);
  return unfinished[0]?.key;
}

export const hasUnfinishedPractice = (
  userId: string,
  bank: QuestionBank,
  queinfo: PracticeParameters,
): boolean => unfinishedKey(userId, bank, queinfo) !== undefined;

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

/** Such a draft exists only while it holds work. */
export const hasUnfinishedChapter = (userId: string, queinfo: PracticeParameters): boolean =>
  storage.keys().includes(reexamineDraftKey(userId, chapterPlace(queinfo)));
