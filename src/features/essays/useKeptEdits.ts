// Keeps the unsaved edits of a job on the phone, so that a reload or a killed browser costs no typed text.
import { record } from '@/api/read';
import { currentOwner } from '@/api/user';
import { storage } from '@/platform/storage';
import { ownedKey } from '@/utils/ownedKey';
import { shallowReactive, watch } from 'vue';

/**
 * Gives the texts to edit. They start as `saved`, or as the kept edits if those were made on the same saved texts:
 * otherwise old edits would replace what was saved from another phone since.
 */
export function useKeptEdits<Name extends string>(place: unknown[], saved: Record<Name, string>) {
  const key = ownedKey('essay', currentOwner(), place);
  let base = JSON.stringify(saved);

  const kept = record(storage.get(key));
  const start = { ...saved };
  for (const name in start) {
    const value = record(kept.edits)[name];
    if (kept.base === base && typeof value === 'string') start[name] = value;
  }
  const edits: Record<Name, string> = shallowReactive(start);

  function keep(): void {
    if (JSON.stringify(edits) === base) storage.remove(key);
    else storage.set(key, { base, edits });
  }
  watch(edits, keep);

  /** To be called when the service has accepted these texts. */
  function markSaved(texts: Record<Name, string>): void {
    base = JSON.stringify(texts);
    keep();
  }

  return { edits, markSaved };
}
