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
import { onOwnerChange } from '@/api/loaded';
import { isEqual, laidOver } from '@/api/laidOver';
import { list, record, text, type Json } from '@/api/read';
import { isReachable } from '@/api/reachable';
import { isAccepted, isFinalRefusal, mayHaveArrived, newerRecord, storedBefore } from '@/api/refusal';
import { currentOwner, isSignedIn } from '@/api/user';
import { whileInFront } from '@/components/sheets/inFront';
import { onNetworkBack } from '@/platform/device';
import { modal, withoutLoading } from '@/platform/dialogs';
import { storage } from '@/platform/storage';
import { onHide } from '@/shell';
import { nested } from '@/utils/json';
import { ownedKey } from '@/utils/ownedKey';
import { randomId } from '@/utils/randomId';
import { computed, onScopeDispose, reactive, ref, shallowRef, watch, type ShallowRef } from 'vue';

/** In ms. Writing a long text in the key's own event would delay the typed character. */
const writeDelay = 200;

/** In ms. A form that got no response waits that long before it sends the same again, and then ten times as long. */
const firstRepeat = 1000;

/** What a write carries besides the fields. */
interface Attempt {
  /** The id of this attempt, for the service's `call.once`. A retry has the same one, whatever was typed meanwhile. */
  sessionId: string;
  /** The version of the record that was edited, for `call.refuseOutdated`. It is empty for a new record. */
  version: string;
}

type Write<Fields, Result> = (sent: Fields & Attempt) => Promise<Result>;

/** In characters. The question quotes that much of a record. */
const longestQuote = 20;

/**
 * Asks what a form holds now, after the record that it had sent without a response has turned out to be stored. `words`
 * are that record's own.
 */
export function isCorrection(words: string): Promise<boolean> {
  const letters = Array.from(words.trim().replaceAll(/\s+/g, ' '));
  const quote = letters.slice(0, longestQuote).join('') + (letters.length > longestQuote ? '…' : '');
  return modal({
    title: '提示',
    content: `上一条已提交成功。这次是修改上一条，还是另外新增一条？${quote && `\n\n上一条：“${quote}”`}`,
    confirmText: '修改上一条',
    cancelText: '另外新增',
    mustAnswer: true,
  });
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
  /**
   * For a form that adds one record after the other: the fields without which a record says nothing. A student who empties
   * them gives up the record that got no response, and it is not sent again.
   */
  substance?: (keyof Fields)[],
) {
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
  const blank = read({});
  watch(
    () =>
      !saved &&
      maybeStored.value.length > 0 &&
      substance?.every((name) => isEqual(fields[name], blank[name])),
    (isGivenUp) => {
      if (!isGivenUp) return;
      endAttempt();
      keep();
    },
    { immediate: true },
  );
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

  /**
   * Sends the fields and resolves with the result of `write`. If somebody else has changed other fields of the record
   * meanwhile, the fields are sent again on top of its newest version.
   */
  async function send<Result>(write: Write<Fields, Result>, sent = copyOf(fields)): Promise<Result> {
    const isFirstTry = !maybeStored.value.some((one) => isEqual(one, sent));
    if (isFirstTry) maybeStored.value = [...maybeStored.value, sent];
    isSending.value = true;
    keep();
    try {
      const result = await write({ ...sent, sessionId, version });
      markSaved(sent);
      return result;
    } catch (failure) {
      if (mayHaveArrived(failure)) throw failure;
      // A refusal also settles whether an earlier try with the same content has arrived.
      if (isFirstTry || isFinalRefusal(failure))
        maybeStored.value = maybeStored.value.filter((one) => !isEqual(one, sent));
      if (storedBefore(failure) !== undefined) endAttempt();
      const current = newerRecord(failure);
      if (current) renew(current);
      else keep();
      if (!current || hasSetAside.value) throw failure;
    } finally {
      isSending.value = false;
    }
    return send(write);
  }

  /** The first text of a record, by which its author recognizes it. */
  function wordsOf(sent: Fields): string {
    const contents: unknown[] = substance?.map((name) => sent[name]) ?? Object.values(sent);
    return text(contents.find((content) => typeof content === 'string' && content !== '') ?? '');
  }

  /**
   * Sends the fields as a new record. A record that got no response is sent again first, with its own words: the next one
   * must not take its place. If the fields differ from it, only their author knows whether they correct it.
   */
  async function add<Result>(write: Write<Fields, Result>): Promise<Result> {
    const unanswered = maybeStored.value.at(-1);
    if (unanswered && !isEqual(unanswered, fields)) {
      const attempt = sessionId;
      if ((await isAccepted(send(write, unanswered))) && (await isCorrection(wordsOf(unanswered))))
        sessionId = attempt;
    }
    return send(write);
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
