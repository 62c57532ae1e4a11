// Earlier builds kept all unfinished comments in one copy on the phone. Now the comment on each question has its own.
import { record } from '@/api/read';
import { currentOwner } from '@/api/user';
import { storage } from '@/platform/storage';
import { ownedKey } from '@/utils/ownedKey';

/** Stores each of those comments where `useKeptForm` looks for it, so that an update of the app loses none. */
export function splitEarlierComments(): void {
  const owner = currentOwner();
  const earlier = ownedKey('form', owner, ['comments']);
  const copy = storage.get(earlier);
  if (!copy) return;
  for (const [question, draft] of Object.entries(record(record(record(copy).edits).drafts))) {
    const { sent, sessionId } = record(draft);
    const bases = sent ? [{}, sent] : [{}];
    storage.set(ownedKey('form', owner, ['comment', question]), { edits: draft, bases, sessionId });
  }
  storage.remove(earlier);
}
