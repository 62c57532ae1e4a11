// Keeps the content of a form on the phone until the service holds exactly that or the student has given it up. The way
// back, a reload and a killed browser then cost no typed word. A form gets this with one line:
//
//   const form = useKeptForm(['estimate', row.id], readEstimateForm, row);
//
// The account and the place tell forms apart. A guest's text goes over to the account that signs in. The reader, usually
// a `shape`, reads the service's record as well as the copy on the phone; without a record the form makes a new one.
// `form.fields` goes into `v-model`, and `form.send` sends the fields. A form that adds one record after the other uses
// `form.add` in its place. `<Sheet :form>` asks before it closes over changes. `<KeptNote :form>` offers what no longer
// fits in.
import type { Attempt } from '@/api/attempt';
import { onOwnerChange } from '@/api/loaded';
import { isEqual, laidOver } from '@/api/laidOver';
import { list, record, text, type Json } from '@/api/read';
import { isReachable } from '@/api/reachable';
import { isFinalRefusal, isRefusedForGood, mayHaveArrived, newerRecord, storedBefore } from '@/api/refusal';
import { currentOwner, isSignedIn } from '@/api/user';
import { whileInFront } from '@/components/sheets/inFront';
import { onNetworkBack } from '@/platform/device';
import { withoutLoading } from '@/platform/dialogs';
import { storage } from '@/platform/storage';
import { onHide, pageContext } from '@/shell';
import { nested } from '@/utils/json';
import { ownedKey } from '@/utils/ownedKey';
import { randomId } from '@/utils/randomId';
import { computed, inject, onScopeDispose, reactive, ref, shallowRef, watch, type ShallowRef } from 'vue';
import { addOrCorrect } from './addOrCorrect';

/** In ms. Writing a long text in the key's own event would delay the typed character. */
const writeDelay = 200;

/** In ms. A form that got no response waits that long before it sends the same again, and then ten times as long. */
const firstRepeat = 1000;

/** What a write carries besides the fields. */
interface Sending extends Attempt {
  /** The version of the record that was edited, for `call.refuseOutdated`. It is empty for a new record. */
  version: string;
}

type Write<Fields, Result> = (sent: Fields & Sending) => Promise<Result>;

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
  const page = inject(pageContext);
  let key = ownedKey('form', currentOwner(), place);
  const copyOf = (fields: Fields): Fields => read(JSON.parse(JSON.stringify(fields)));

  const base: ShallowRef<Fields> = shallowRef(read(saved));
  let version = text(record(saved).version);
  let sessionId = randomId();
  /** The contents that were sent without a response. The service may hold any of them in place of `base`. */
  const maybeStored: ShallowRef<Fields[]> = shallowRef([]);
  let timer: ReturnType<typeof setTimeout> | undefined;

  const fields = reactiveFields(read(saved));
  /**
   * The other content of fields that somebody else has changed since: at first the student's edits, and after an exchange
   * what stood in the fields. It waits until she takes it over or discards it.
   */
  const setAside: ShallowRef<Partial<Fields>> = shallowRef({});
  /** The fields differ from the newest content that the service is known to have. */
  const hasEdits = computed(() => JSON.stringify(fields) !== JSON.stringify(base.value));
  const hasSetAside = computed(() => Object.keys(setAside.value).length > 0);
  const isSending = ref(false);
  /** The fields were sent as they are, and no response came. Sending them again settles whether the service has them. */
  const canRepeat = computed(() => {
    const sent = maybeStored.value.at(-1);
    return !isSending.value && sent !== undefined && isEqual(sent, fields);
  });

  function keep(): void {
    clearTimeout(timer);
    timer = undefined;
    if (!hasEdits.value && !hasSetAside.value && maybeStored.value.length === 0) return storage.remove(key);
    // Phones hold texts under these names, so the names stay.
    storage.set(key, {
      edits: fields,
      bases: [base.value, ...maybeStored.value],
      unsaved: setAside.value,
      sessionId,
    });
  }

  /** Lays edits that were made on the `known` contents over the record as it is now. */
  function continueOn(current: Fields, edits: Fields, known: Fields[]): void {
    // The fields get lists of their own. A photo that is added to them would otherwise be in `base` too.
    const { merged, collided } = laidOver(copyOf(current), edits, known);
    base.value = current;
    Object.assign(fields, merged);
    setAside.value = { ...setAside.value, ...collided };
  }

  function restore(): void {
    const kept = record(storage.get(key));
    if (kept.edits) takeUp(kept);
    takeGuestsText();
  }

  function takeUp(kept: Json): void {
    const bases = list(kept.bases).map((one) => read(nested(one)));
    sessionId = text(kept.sessionId) || sessionId;
    maybeStored.value = bases.slice(1);
    setAside.value = onlyNamed(read(kept.unsaved), record(kept.unsaved));
    // Nobody else can have changed a record that does not exist yet.
    continueOn(base.value, read(kept.edits), saved ? bases : [base.value]);
    // A record that has become what was sent shows that the request without a response has arrived.
    const isStored =
      maybeStored.value.some((sent) => isEqual(sent, base.value)) && !isEqual(bases[0], base.value);
    if (isStored) markSaved(base.value);
  }

  /** An account that has kept a text of its own is offered the guest's beside it. No other account may get it later. */
  function takeGuestsText(): void {
    const guestKey = ownedKey('form', '', place);
    const { edits } = record(storage.get(guestKey));
    if (!edits || guestKey === key) return;
    const { merged, collided } = laidOver(copyOf(fields), read(edits), [base.value]);
    Object.assign(fields, merged);
    setAside.value = { ...setAside.value, ...collided };
    storage.remove(guestKey);
    keep();
  }

  /** The outcome of all that was sent is known, or no longer matters. Whatever is sent next is another attempt. */
  function endAttempt(): void {
    maybeStored.value = [];
    sessionId = randomId();
  }

  function reset(): void {
    Object.assign(fields, copyOf(base.value));
    setAside.value = {};
    endAttempt();
  }

  restore();
  watch([fields, setAside], () => (timer ??= setTimeout(keep, writeDelay)), { deep: true, flush: 'sync' });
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
    continueOn(read(current), edits, [base.value, ...maybeStored.value]);
    version = text(record(current).version);
    maybeStored.value = [];
    keep();
  }

  /** Call this when the service has accepted these fields. `send` does so by itself. */
  function markSaved(stored = copyOf(fields)): void {
    base.value = stored;
    endAttempt();
    keep();
  }

  async function deliver<Result>(write: Write<Fields, Result>, corrects: boolean): Promise<Result> {
    const sent = copyOf(fields);
    const isFirstTry = !maybeStored.value.some((one) => isEqual(one, sent));
    if (isFirstTry) maybeStored.value = [...maybeStored.value, sent];
    isSending.value = true;
    keep();
    try {
      const result = await write({ ...sent, sessionId, corrects, version });
      markSaved(sent);
      return result;
    } catch (failure) {
      if (mayHaveArrived(failure)) throw failure;
      // A refusal also settles whether an earlier try with the same content has arrived.
      if (isFirstTry || isFinalRefusal(failure))
        maybeStored.value = maybeStored.value.filter((one) => !isEqual(one, sent));
      // Either there is no record to go on with, or this form may no longer change it.
      if (storedBefore(failure) === undefined ? isRefusedForGood(failure) : corrects) endAttempt();
      const current = newerRecord(failure);
      if (current) renew(current);
      else keep();
      if (!current || hasSetAside.value) throw failure;
    } finally {
      isSending.value = false;
    }
    return deliver(write, corrects);
  }

  /**
   * Sends the fields and resolves with the result of `write`. If somebody else has changed other fields of the record
   * meanwhile, the fields are sent again on top of its newest version.
   */
  const send = <Result>(write: Write<Fields, Result>): Promise<Result> =>
    deliver(
      write,
      maybeStored.value.some((sent) => !isEqual(sent, fields)),
    );

  /**
   * Sends the fields as a new record. Only what stands in the fields is ever sent. If an earlier record has arrived without
   * a response, the student is asked whether the fields correct it.
   */
  async function add<Result>(write: Write<Fields, Result>): Promise<Result> {
    let attempt = sessionId;
    function deliverAs(corrects: boolean): Promise<Result> {
      attempt = sessionId;
      return deliver(write, corrects);
    }
    const result = await addOrCorrect(deliverAs, { endAttempt, hasLeft: () => !page?.visible });
    if (hasEdits.value) continueAttempt(attempt);
    return result;
  }

  /** What was typed while a record was being stored may be meant to correct it, so the student is asked about that too. */
  function continueAttempt(id: string): void {
    sessionId = id;
    maybeStored.value = [base.value];
    keep();
  }

  /**
   * Calls `submit` again after a write that got no response, until its outcome is known or the fields are changed: shortly
   * afterwards, when the network is back, and when the form is opened the next time. It waits until the page is in front,
   * the student is signed in and the service can be reached. The loading indicator of `submit` does not appear.
   */
  function repeatWith(submit: () => unknown): void {
    let delay = firstRepeat;
    watch(maybeStored, (sent) => sent.length === 0 && (delay = firstRepeat));
    function keepTrying(): () => void {
      let timer: ReturnType<typeof setTimeout> | undefined;
      let isOver = false;
      function tryLater(): void {
        clearTimeout(timer);
        timer = setTimeout(() => void repeat(), delay);
      }
      async function repeat(): Promise<void> {
        delay *= 10;
        const canArrive = await isReachable();
        if (isOver) return;
        tryLater();
        if (canArrive) withoutLoading(submit);
      }
      tryLater();
      const stopListening = onNetworkBack(() => void repeat());
      return () => {
        isOver = true;
        clearTimeout(timer);
        stopListening();
      };
    }
    whileInFront(() => canRepeat.value && isSignedIn(), keepTrying);
  }

  /** Gives up all changes. */
  function discard(): void {
    reset();
    keep();
  }

  /**
   * Empties a form for the next record, except for what was typed after the last one had been sent. If that may correct a
   * new record, everything stays.
   */
  function clear(): void {
    if (maybeStored.value.length > 0) return;
    const sent = base.value;
    base.value = read({});
    const { merged, collided } = laidOver(read({}), copyOf(fields), [sent]);
    Object.assign(fields, merged, collided);
    keep();
  }

  return {
    fields,
    get hasEdits() {
      return hasEdits.value;
    },
    /** The id of the present attempt, by which a form can find a new record that it has sent without a response. */
    get sessionId() {
      return sessionId;
    },
    /** Whether a content was sent without a response, so that the service may hold it. */
    get isMaybeStored() {
      return maybeStored.value.length > 0;
    },
    /** The edits that collide with somebody else's, by field. `<KeptNote>` shows them. */
    get setAside() {
      return setAside.value;
    },
    /** Exchanges these edits with what stands in their fields, so that neither text is lost. */
    exchange(): void {
      const edits = setAside.value;
      setAside.value = onlyNamed(copyOf(fields), edits);
      Object.assign(fields, edits);
    },
    dropSetAside(): void {
      setAside.value = {};
    },
    renew,
    send,
    add,
    repeatWith,
    markSaved,
    discard,
    clear,
  };
}
