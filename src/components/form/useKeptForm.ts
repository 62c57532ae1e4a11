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
import { isFinalRefusal, isRefusedForGood, mayHaveArrived, newerRecord, storedBefore } from '@/api/refusal';
import { currentOwner } from '@/api/user';
import { withoutLoading } from '@/platform/dialogs';
import { storage, takeTurn } from '@/platform/storage';
import { onHide, pageContext } from '@/shell';
import { nested } from '@/utils/json';
import { ownedKey } from '@/utils/ownedKey';
import { randomId } from '@/utils/randomId';
import { computed, inject, onScopeDispose, reactive, shallowReactive, watch, type Reactive } from 'vue';
import { addOrCorrect } from './addOrCorrect';
import { repeatUnanswered } from './repeatUnanswered';

/** In ms. Writing a long text in the key's own event would delay the typed character. */
const writeDelay = 200;

/** What a write carries besides the fields. */
interface Sending extends Attempt {
  /** The version of the record that was edited, for `call.refuseOutdated`. It is empty for a new record. */
  version: string;
}

type Write<Fields, Result> = (sent: Fields & Sending) => Promise<Result>;

interface FormState<Fields extends object> {
  /** The storage key of the copy on the phone. */
  key: ReturnType<typeof ownedKey<'form'>>;
  readonly fields: Reactive<Fields>;
  /** The newest content that the service is known to have. */
  base: Fields;
  version: string;
  /** The id of the present attempt. */
  sessionId: string;
  /**
   * The contents that were sent without a response. The service may hold any of them in place of `base`. If the present
   * attempt goes on after a success, this is `base` itself.
   */
  maybeStored: Fields[];
  lastSent: Fields;
  /**
   * The other content of fields that somebody else has changed since: at first the student's edits, and after an exchange
   * what stood in the fields. It waits until she takes it over or discards it.
   */
  setAside: Partial<Fields>;
  /** How many writes are on their way. There can be two if the page was left during the first and opened again. */
  sending: number;
  /** The copy on the phone as this form has read or written it last. */
  known?: string;
}

/**
 * The states of the forms whose write is on its way, by their keys. A page that opens such a form again goes on with the
 * same state, so the outcome reaches what the student sees and has typed since.
 */
const underWay = new Map<string, object>();

/** A reader fills in the fields that a record lacks. This leaves them out again. */
function onlyNamed<Fields extends object>(fields: Fields, named: object): Partial<Fields> {
  const found: Partial<Fields> = {};
  for (const name in fields) if (name in named) found[name] = fields[name];
  return found;
}

export type KeptForm<Fields extends object = object> = ReturnType<typeof useKeptForm<Fields>>;

export function useKeptForm<Fields extends object>(
  place: unknown[],
  read: (value: unknown) => Fields,
  saved?: object,
) {
  const page = inject(pageContext);
  const copyOf = (content: object): Fields => read(JSON.parse(JSON.stringify(content)));

  const begun: FormState<Fields> = shallowReactive({
    key: ownedKey('form', currentOwner(), place),
    fields: reactive(read(saved)),
    base: read(saved),
    version: '',
    sessionId: '',
    maybeStored: [],
    lastSent: read(saved),
    setAside: {},
    sending: 0,
  });
  // One key always has the same reader, so a state that is found under it has the type of the new one.
  const { state } = { state: begun, ...underWay.get(begun.key) };
  const { fields } = state;
  let timer: ReturnType<typeof setTimeout> | undefined;
  let isLeft = false;
  let isSentByHand = false;

  const isUnsaved = computed(() => !isEqual(fields, state.base));
  const hasSetAside = computed(() => Object.keys(state.setAside).length > 0);
  /** The fields were sent as they are, and no response has come yet. */
  const isUnconfirmed = computed(() => {
    const sent = state.maybeStored.at(-1);
    return sent !== undefined && sent !== state.base && isEqual(sent, fields);
  });
  /** What the service may hold, unless somebody else has changed the record. */
  const ownContents = () => [state.base, ...state.maybeStored];

  /** Whether another window, or a page that was opened after this one was left, has written the copy on the phone since. */
  const isCopyNewer = () => JSON.stringify(storage.get(state.key)) !== state.known;

  function keep(): void {
    clearTimeout(timer);
    timer = undefined;
    if (isLeft && isCopyNewer()) return;
    const { key, base, maybeStored, setAside, sessionId, version } = state;
    const isNeeded = isUnsaved.value || hasSetAside.value || maybeStored.some((sent) => sent !== base);
    // Phones hold texts under these names, so the names stay.
    const copy = { edits: fields, bases: ownContents(), unsaved: setAside, sessionId, version };
    state.known = isNeeded ? JSON.stringify(copy) : undefined;
    // Other windows learn from a removed copy whether its text was saved or given up.
    storage.set(key, copy);
    if (!isNeeded) storage.remove(key);
  }

  /** Lays edits that were made on the `known` contents over the record as it is now. */
  function continueOn(current: Fields, edits: Fields, known: Fields[]): void {
    // The fields get lists of their own. A photo that is added to them would otherwise be in `base` too.
    const { merged, collided } = laidOver(copyOf(current), edits, known);
    state.base = current;
    Object.assign(fields, merged);
    state.setAside = { ...state.setAside, ...collided };
  }

  function restore(): void {
    const copy = storage.get(state.key);
    state.known = JSON.stringify(copy);
    const kept = record(copy);
    if (kept.edits) takeUp(kept);
    takeGuestsText();
  }

  /** Goes on with the attempt of another page or window, and returns the fields as they are there. */
  function takeOver(kept: Json): Fields {
    const [base = state.base, ...maybeStored] = list(kept.bases).map((one) => read(nested(one)));
    state.base = base;
    state.maybeStored = maybeStored;
    state.setAside = onlyNamed(read(kept.unsaved), record(kept.unsaved));
    state.sessionId = text(kept.sessionId) || state.sessionId;
    state.version = text(kept.version) || state.version;
    return read(kept.edits);
  }

  /** Lays the edits of an earlier visit over the record, which has been loaded again since. */
  function takeUp(kept: Json): void {
    const { base: loaded, version } = state;
    const edits = takeOver(kept);
    const { base: before, maybeStored } = state;
    state.version = version;
    // Nobody else can have changed a record that does not exist yet.
    continueOn(loaded, edits, saved ? ownContents() : [loaded]);
    // A record that has become what was sent shows that the request without a response has arrived.
    if (maybeStored.some((sent) => isEqual(sent, loaded)) && !isEqual(before, loaded)) markSaved(loaded);
  }

  /** An account that has kept a text of its own is offered the guest's beside it. No other account may get it later. */
  function takeGuestsText(): void {
    const guestKey = ownedKey('form', '', place);
    const { edits } = record(storage.get(guestKey));
    if (!edits || guestKey === state.key) return;
    const { merged, collided } = laidOver(copyOf(fields), read(edits), [state.base]);
    Object.assign(fields, merged);
    state.setAside = { ...state.setAside, ...collided };
    storage.remove(guestKey);
    keep();
  }

  /** The outcome of all that was sent is known, or no longer matters. Whatever is sent next is another attempt. */
  function endAttempt(): void {
    state.maybeStored = [];
    state.sessionId = randomId();
  }

  function reset(): void {
    Object.assign(fields, copyOf(state.base));
    state.setAside = {};
    endAttempt();
  }

  function open(): void {
    state.base = read(saved);
    state.version = text(record(saved).version);
    reset();
    restore();
  }

  /** Shows what has been changed in another window. A field that was changed here in the same moment stays. */
  function followWindows(changedKey: string, removed?: string): void {
    if (changedKey !== state.key) return;
    const copy = storage.get(state.key);
    const newest = copy ? JSON.stringify(copy) : removed;
    if (!newest || newest === state.known) return;
    const before = read(record(nested(state.known)).edits ?? state.base);
    const isWaiting = timer !== undefined;
    state.known = JSON.stringify(copy);
    let there = takeOver(record(nested(newest)));
    if (!copy) {
      // The other window has saved the record or given up its changes. The next new record starts empty.
      if (!saved) there = read({});
      state.base = copyOf(there);
      endAttempt();
    }
    const here = copyOf(fields);
    const changed: Partial<Fields> = {};
    for (const name in there)
      if (isEqual(here[name], before[name]) && !isEqual(there[name], before[name]))
        changed[name] = there[name];
    Object.assign(fields, changed);
    if (isWaiting) return;
    // Two windows that wrote what they have just read would never come to an end.
    clearTimeout(timer);
    timer = undefined;
  }

  open();
  watch([fields, () => state.setAside], () => (timer ??= setTimeout(keep, writeDelay)), {
    deep: true,
    flush: 'sync',
  });
  function keepWaitingEdits(): void {
    if (timer) keep();
  }
  onHide(keepWaitingEdits);
  onScopeDispose(storage.onChange(followWindows));
  onScopeDispose(() => {
    keepWaitingEdits();
    isLeft = true;
  });
  onOwnerChange(() => {
    keepWaitingEdits();
    underWay.delete(state.key);
    state.key = ownedKey('form', currentOwner(), place);
    open();
  });

  /** Continues on a record that was loaded again. Fields that were edited here keep the edits if only they were changed. */
  function renew(current: object): void {
    const edits = copyOf(fields);
    continueOn(read(current), edits, ownContents());
    state.version = text(record(current).version);
    state.maybeStored = [];
    keep();
  }

  /**
   * Call this when the service has accepted these fields. `send` does so by itself. The attempt goes on if what is sent next
   * may be meant to correct the stored record, or be the same one again.
   */
  function markSaved(stored = copyOf(fields), goesOn = false): void {
    state.base = stored;
    if (goesOn) state.maybeStored = [stored];
    else endAttempt();
    keep();
  }

  async function deliver<Result>(
    write: Write<Fields, Result>,
    { corrects, isNew = false }: { corrects: boolean; isNew?: boolean },
    sent = copyOf(fields),
  ): Promise<Result> {
    const { key, sessionId, version } = state;
    const isFirstTry = !state.maybeStored.some((one) => isEqual(one, sent));
    if (isFirstTry) state.maybeStored = [...state.maybeStored, sent];
    state.lastSent = sent;
    state.sending += 1;
    underWay.set(key, { state });
    keep();
    let newest: Fields;
    try {
      const writing = write({ ...sent, sessionId, corrects, version });
      // Other windows do not repeat the write meanwhile.
      void takeTurn(key, () => Promise.allSettled([writing]).then(() => storage.settled()));
      const result = await writing;
      const isAwaited = isSentByHand && !isLeft && state.sending === 1;
      if (sessionId === state.sessionId) markSaved(sent, !isAwaited || (isNew && !isEqual(fields, sent)));
      return result;
    } catch (failure) {
      // Once the attempt has ended, its outcome no longer matters to the form.
      if (mayHaveArrived(failure) || sessionId !== state.sessionId) throw failure;
      const current = newerRecord(failure);
      if (!current) {
        // A refusal also settles whether an earlier try with the same content has arrived.
        if (isFirstTry || isFinalRefusal(failure))
          state.maybeStored = state.maybeStored.filter((one) => !isEqual(one, sent));
        // Either there is no record to go on with, or this form may no longer change it.
        if (storedBefore(failure) === undefined ? isRefusedForGood(failure) : corrects) endAttempt();
        keep();
        throw failure;
      }
      // She may have sent the form again since. What she has typed after that is not sent until she asks for it.
      newest = laidOver(read(current), state.lastSent, ownContents()).merged;
      renew(current);
      if (hasSetAside.value) throw failure;
    } finally {
      state.sending -= 1;
      if (state.sending === 0) underWay.delete(key);
    }
    return deliver(write, { corrects, isNew }, newest);
  }

  /**
   * Sends the fields and resolves with the result of `write`. If somebody else has changed other fields of the record
   * meanwhile, the fields are sent again on top of its newest version.
   */
  function send<Result>(write: Write<Fields, Result>): Promise<Result> {
    isSentByHand = true;
    return deliver(write, { corrects: state.maybeStored.some((sent) => !isEqual(sent, fields)) });
  }

  /**
   * Sends the fields as a new record. Only what stands in the fields is ever sent. If an earlier record has arrived without
   * a response, the student is asked whether the fields correct it. `price` tells her what another record costs.
   */
  function add<Result>(write: Write<Fields, Result>, price = ''): Promise<Result> {
    isSentByHand = true;
    return addOrCorrect((corrects) => deliver(write, { corrects, isNew: true }), {
      endAttempt,
      hasLeft: () => isLeft || !page?.visible,
      price,
    });
  }

  /** Calls `submit` again, without its loading indicator, as long as a write has got no response. */
  function repeatWith(submit: () => unknown): void {
    repeatUnanswered(
      () => state.key,
      isUnconfirmed,
      () => state.sending > 0,
      () => {
        const wasSentByHand = isSentByHand;
        withoutLoading(submit);
        isSentByHand = wasSentByHand;
      },
    );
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
    if (isUnsaved.value && state.maybeStored.length > 0) return;
    const sent = state.base;
    state.base = read({});
    const { merged, collided } = laidOver(read({}), copyOf(fields), [sent]);
    Object.assign(fields, merged, collided);
    endAttempt();
    keep();
  }

  return {
    fields,
    /** Whether there are changes to give up. Those that are just being sent no longer can be. */
    get hasEdits() {
      return isUnsaved.value && !(state.sending > 0 && isUnconfirmed.value);
    },
    /** The id of the present attempt, by which a form can find a new record that it has sent without a response. */
    get sessionId() {
      return state.sessionId;
    },
    /** Whether a content was sent without a response, so that the service may hold it. */
    get isMaybeStored() {
      return state.maybeStored.length > 0;
    },
    /**
     * Whether the student has sent the form since she opened it. If not, the app has repeated an earlier save by itself, and
     * a dialog that closed then would close in front of her.
     */
    get isSentByHand() {
      return isSentByHand;
    },
    /** The edits that collide with somebody else's, by field. `<KeptNote>` shows them. */
    get setAside() {
      return state.setAside;
    },
    /** Exchanges these edits with what stands in their fields, so that neither text is lost. */
    exchange(): void {
      const edits = state.setAside;
      state.setAside = onlyNamed(copyOf(fields), edits);
      Object.assign(fields, edits);
    },
    dropSetAside(): void {
      state.setAside = {};
    },
    /** Once the page was left, its record may be older than the one that another page shows by now. */
    renew: (current: object): void => {
      if (!isLeft) renew(current);
    },
    send,
    add,
    repeatWith,
    markSaved,
    discard,
    clear,
  };
}
