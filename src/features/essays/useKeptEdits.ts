// Keeps the unsaved edits of a job on the phone, so that a reload or a killed browser costs no typed text.
import { list, record } from '@/api/read';
import { currentOwner } from '@/api/user';
import { storage } from '@/platform/storage';
import { onHide } from '@/shell';
import { ownedKey } from '@/utils/ownedKey';
import { onScopeDispose, shallowReactive, watch } from 'vue';

/** In ms. Writing a long essay in the key's own event would delay the typed character. */
const writeDelay = 200;

/**
 * Gives the texts to edit. They start as `saved`, or as the kept edits if those were made on the same saved texts:
 * otherwise old edits would replace what was saved from another phone since.
 */
export function useKeptEdits<Name extends string>(place: unknown[], saved: Record<Name, string>) {
  const key = ownedKey('essay', currentOwner(), place);
  let base = JSON.stringify(saved);
  /** The texts of the saves that were not confirmed. The service may hold any of them in place of `base`. */
  let unconfirmed: string[] = [];
  let timer: ReturnType<typeof setTimeout> | undefined;

  const kept = record(storage.get(key));
  const isCurrent = list(kept.bases).includes(base);
  const start = { ...saved };
  for (const name in start) {
    const value = record(kept.edits)[name];
    if (isCurrent && typeof value === 'string') start[name] = value;
  }
  const edits: Record<Name, string> = shallowReactive(start);

  function keep(): void {
    clearTimeout(timer);
    timer = undefined;
    if (unconfirmed.length === 0 && JSON.stringify(edits) === base) storage.remove(key);
    else storage.set(key, { bases: [base, ...unconfirmed], edits });
  }

  function keepWaitingEdits(): void {
    if (timer) keep();
  }

  watch(edits, () => (timer ??= setTimeout(keep, writeDelay)));
  onHide(keepWaitingEdits);
  onScopeDispose(keepWaitingEdits);

  /** To be called before these texts are sent, because the service may store them without a response arriving. */
  function markSent(texts: Record<Name, string>): void {
    unconfirmed = [...new Set([...unconfirmed, JSON.stringify(texts)])];
    keep();
  }

  /** To be called when the service has accepted these texts. */
  function markSaved(texts: Record<Name, string>): void {
    base = JSON.stringify(texts);
    unconfirmed = [];
    keep();
  }

  return { edits, markSent, markSaved };
}
