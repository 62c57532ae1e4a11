// Keeps the content of a form on the phone until the service holds exactly that or the student has given it up. The way
// back, a reload and a killed browser then cost no typed word. A form gets this with one line:
//
//   const form = useKeptForm(['estimate', row.id], readEstimateForm, row);
//
// The account and the place tell forms apart. A guest's text goes over to the account that signs in. The reader, usually
// a `shape`, reads the service's record as well as the copy on the phone; without a record the form makes a new one.
// `form.fields` goes into `v-model`, and `form.send` sends the fields. `<Sheet :form>` asks before it closes over changes.
// `<KeptNote :form>` offers what no longer fits in.
import { onOwnerChange } from '@/api/loaded';
import { list, record, text, type Json } from '@/api/read';
import { newerRecord, storedBefore } from '@/api/refusal';
import { currentOwner } from '@/api/user';
import { mayHaveArrived } from '@/components/actions/useAction';
import { storage } from '@/platform/storage';
import { onHide } from '@/shell';
import { nested } from '@/utils/json';
import { ownedKey } from '@/utils/ownedKey';
import { randomId } from '@/utils/randomId';
import { computed, onScopeDispose, reactive, shallowRef, watch, type ShallowRef } from 'vue';
import { isEqual, laidOver } from './laidOver';

/** In ms. Writing a long text in the key's own event would delay the typed character. */
const writeDelay = 200;

/** What a write carries besides the fields. */
interface Attempt {
  /** The id of this attempt, for the service's `call.once`. A retry has the same one, whatever was typed meanwhile. */
  sessionId: string;
  /** The version of the record that was edited, for `call.refuseOutdated`. It is empty for a new record. */
  version: string;
}

/** A reader fills in the fields that a record lacks. This leaves them out again. */
function onlyNamed<Fields extends object>(fields: Fields, named: object): Partial<Fields> {
  const found: Partial<Fields> = {};
  for (const name in fields) if (name in named) found[name] = fields[name];
  return found;
}

/** Fields hold plain data without refs, so they keep their type. Lists inside them are reactive too. */
function reactiveFields<Fields extends object>(fields: Fields): Fields;
function reactiveFields(fields: object): object {
  return reactive(fields);
}

export type KeptForm<Fields extends object = object> = ReturnType<typeof useKeptForm<Fields>>;

export function useKeptForm<Fields extends object>(
  place: unknown[],
  read: (value: unknown) => Fields,
  saved?: object,
) {
  let key = ownedKey('form', currentOwner(), place);
  const copyOf = (fields: Fields): Fields => read(JSON.parse(JSON.stringify(fields)));

  const base: ShallowRef<Fields> = shallowRef(read(saved));
  let version = text(record(saved).version);
  let sessionId = randomId();
  /** The contents that were sent without a response. The service may hold any of them in place of `base`. */
  let unconfirmed: Fields[] = [];
  let timer: ReturnType<typeof setTimeout> | undefined;

  const fields = reactiveFields(read(saved));
  /** Edits of fields that somebody else has changed since. They wait until the student takes them over or discards them. */
  const unsaved: ShallowRef<Partial<Fields>> = shallowRef({});
  const isChanged = computed(() => JSON.stringify(fields) !== JSON.stringify(base.value));
  const hasUnsaved = computed(() => Object.keys(unsaved.value).length > 0);

  function keep(): void {
    clearTimeout(timer);
    timer = undefined;
    if (!isChanged.value && !hasUnsaved.value && unconfirmed.length === 0) return storage.remove(key);
    storage.set(key, {
      edits: fields,
      bases: [base.value, ...unconfirmed],
      unsaved: unsaved.value,
      sessionId,
    });
  }

  /** Lays edits that were made on the `known` contents over the record as it is now. */
  function continueOn(current: Fields, edits: Fields, known: Fields[]): void {
    // The fields get lists of their own. A photo that is added to them would otherwise be in `base` too.
    const { merged, collided } = laidOver(copyOf(current), edits, known);
    base.value = current;
    Object.assign(fields, merged);
    unsaved.value = { ...unsaved.value, ...collided };
  }

  function restore(): void {
    // Earlier versions of the app have kept the texts of an essay under another key.
    const formerKey = ownedKey('essay', currentOwner(), place);
    const found = [key, formerKey].find((one) => record(storage.get(one)).edits);
    if (found) takeUp(record(storage.get(found)));
    takeGuestsText();
    if (found !== formerKey) return;
    storage.remove(formerKey);
    keep();
  }

  function takeUp(kept: Json): void {
    const bases = list(kept.bases).map((one) => read(nested(one)));
    sessionId = text(kept.sessionId) || sessionId;
    unconfirmed = bases.slice(1);
    unsaved.value = onlyNamed(read(kept.unsaved), record(kept.unsaved));
    // Nobody else can have changed a record that does not exist yet.
    continueOn(base.value, read(kept.edits), saved ? bases : [base.value]);
    // A record that has become what was sent shows that the request without a response has arrived.
    const isStored = unconfirmed.some((sent) => isEqual(sent, base.value)) && !isEqual(bases[0], base.value);
    if (isStored) markSaved(base.value);
  }

  /** An account that has kept a text of its own is offered the guest's beside it. No other account may get it later. */
  function takeGuestsText(): void {
    const guestKey = ownedKey('form', '', place);
    const { edits } = record(storage.get(guestKey));
    if (!edits || guestKey === key) return;
    const { merged, collided } = laidOver(copyOf(fields), read(edits), [base.value]);
    Object.assign(fields, merged);
    unsaved.value = { ...unsaved.value, ...collided };
    storage.remove(guestKey);
    keep();
  }

  function reset(): void {
    Object.assign(fields, copyOf(base.value));
    unsaved.value = {};
    unconfirmed = [];
    sessionId = randomId();
  }

  restore();
  watch([fields, unsaved], () => (timer ??= setTimeout(keep, writeDelay)), { deep: true, flush: 'sync' });
  function keepWaitingEdits(): void {
    if (timer) keep();
  }
  onHide(keepWaitingEdits);
  onScopeDispose(keepWaitingEdits);
  onOwnerChange(() => {
    keepWaitingEdits();
    key = ownedKey('form', currentOwner(), place);
    base.value = read(saved);
    reset();
    restore();
  });

  /** Continues on a record that was loaded again. Fields that were edited here keep the edits if only they were changed. */
  function renew(current: object): void {
    const edits = copyOf(fields);
    continueOn(read(current), edits, [base.value, ...unconfirmed]);
    version = text(record(current).version);
    unconfirmed = [];
    keep();
  }

  /** Call this when the service has accepted these fields. `send` does so by itself. */
  function markSaved(stored = copyOf(fields)): void {
    base.value = stored;
    unconfirmed = [];
    sessionId = randomId();
    keep();
  }

  /**
   * Sends the fields and resolves with the result of `write`. If somebody else has changed other fields of the record
   * meanwhile, the fields are sent again on top of its newest version.
   */
  async function send<Result>(write: (sent: Fields & Attempt) => Promise<Result>): Promise<Result> {
    const sent = copyOf(fields);
    const before = unconfirmed;
    unconfirmed = [...before, sent];
    keep();
    try {
      const result = await write({ ...sent, sessionId, version });
      markSaved(sent);
      return result;
    } catch (failure) {
      if (mayHaveArrived(failure)) throw failure;
      unconfirmed = before;
      // The next tap would otherwise be refused like this one.
      if (storedBefore(failure) !== undefined) sessionId = randomId();
      const current = newerRecord(failure);
      if (current) renew(current);
      else keep();
      if (!current || hasUnsaved.value) throw failure;
    }
    return send(write);
  }

  /** Gives up all changes. */
  function discard(): void {
    reset();
    keep();
  }

  /** Empties a form for the next new record, except for what was typed after the last one had been sent. */
  function clear(): void {
    const sent = base.value;
    base.value = read({});
    const { merged, collided } = laidOver(read({}), copyOf(fields), [sent]);
    Object.assign(fields, merged, collided);
    keep();
  }

  return {
    fields,
    get isChanged() {
      return isChanged.value;
    },
    /** The id of the present attempt, by which a form can find a new record that it has sent without a response. */
    get sessionId() {
      return sessionId;
    },
    /** Whether a content was sent without a response, so that the service may hold it. */
    get isUnconfirmed() {
      return unconfirmed.length > 0;
    },
    /** The edits that collide with somebody else's, by field. `<KeptNote>` shows them. */
    get unsaved() {
      return unsaved.value;
    },
    takeOver(): void {
      Object.assign(fields, unsaved.value);
      unsaved.value = {};
    },
    dropUnsaved(): void {
      unsaved.value = {};
    },
    renew,
    send,
    markSaved,
    discard,
    clear,
  };
}
