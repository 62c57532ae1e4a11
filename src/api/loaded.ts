// Everything that is loaded and is not a list: only the newest reply counts, only for the account that asked, and the
// last good value stays while a new one is on its way or fails.
//
//   const { shown, failure, load, retry } = useLoaded(() => fetchReport(id), '报告加载失败，请重试');
//   onLoad(load);
//
//   <Report v-if="shown.phase === 'there'" :report="shown.value" />
//   <PageState v-else :state="shown.phase" :failure="failure" @retry="retry" />
import { computed, onActivated, onDeactivated, shallowReactive, watch } from 'vue';
import { CannotOpen, failureText, loginEndedText, Refusal } from './refusal';
import { currentOwner, onLoginBack } from './user';

export interface LoadFailure {
  because: string;
  /** What can help. */
  way: 'retry' | 'signIn' | 'none';
}

/** For a screen that says so once, in place of all that it could not load. */
export const loginEnded: LoadFailure = { because: loginEndedText, way: 'signIn' };

export function loadFailure(error: unknown, otherwise: string): LoadFailure {
  const because = failureText(error, otherwise);
  console.info('Something could not be loaded.', because);
  if (!(error instanceof Refusal)) return { because, way: error instanceof CannotOpen ? 'none' : 'retry' };
  return { because, way: error.needsLogin ? 'signIn' : error.isFinal ? 'none' : 'retry' };
}

/**
 * Calls back when the page is in front and another account has taken over. The returned function asks for that in
 * between; each change is told once, in one of the two ways.
 */
export function onOwnerChange(listener: () => unknown): () => boolean {
  let owner = currentOwner();
  let covered = false;
  const hasChanged = () => owner !== (owner = currentOwner());
  const check = () => !covered && hasChanged() && listener();
  watch(currentOwner, check);
  onDeactivated(() => (covered = true));
  onActivated(() => {
    covered = false;
    return check();
  });
  return hasChanged;
}

/** What a screen has to show. With a value it is "there", whatever has become of later loads. */
export type Shown<Value> = { phase: 'loading' } | { phase: 'failed' } | { phase: 'there'; value: Value };

interface Slot<Value> {
  good?: { value: Value };
  /** Of the load that is on its way. */
  ticket?: symbol;
  failure?: LoadFailure;
}

/**
 * `fetch` gets the arguments of `load`, and rejects when it has nothing to give; `words` tell of a failure that has no
 * words of its own. With a `key`, each choice (a tab, a period) has a value of its own, and that of the present one shows.
 */
export function useLoaded<Value, Args extends unknown[] = []>(
  fetch: (...args: Args) => Promise<Value>,
  words = '加载失败，请重试',
  { key = (): PropertyKey => '' } = {},
) {
  const slots = shallowReactive(new Map<PropertyKey, Slot<Value>>());
  const slot = computed(() => slots.get(key()));
  let lastArgs: Args | undefined;

  const hasOwnerChanged = onOwnerChange(startAnew);
  onLoginBack(() => slot.value?.failure && retry());

  /** Never rejects. True when its value has come and is still the one asked for. */
  async function load(...args: Args): Promise<boolean> {
    if (hasOwnerChanged()) drop();
    lastArgs = args;
    const [name, ticket] = [key(), Symbol()];
    slots.set(name, { good: slots.get(name)?.good, ticket });
    let outcome: Slot<Value>;
    try {
      outcome = { good: { value: await fetch(...args) } };
    } catch (error) {
      outcome = { failure: loadFailure(error, words) };
    }
    const asked = slots.get(name);
    if (asked?.ticket !== ticket) return false;
    if (hasOwnerChanged()) return startAnew();
    slots.set(name, { good: asked.good, ...outcome });
    return !outcome.failure;
  }

  /** The last load once more. */
  const retry = async () => !!lastArgs && load(...lastArgs);

  /** Forgets what was loaded, and the replies on their way. */
  const drop = () => slots.clear();

  function startAnew(): Promise<boolean> {
    drop();
    return retry();
  }

  /** Puts a changed copy in place of the value, under every key. */
  function change(changed: (value: Value) => Value): void {
    for (const [name, { good, ...rest }] of slots) {
      if (good) slots.set(name, { ...rest, good: { value: changed(good.value) } });
    }
  }

  return {
    shown: computed((): Shown<Value> => {
      const { good, failure } = slot.value ?? {};
      return good ? { phase: 'there', ...good } : { phase: failure ? 'failed' : 'loading' };
    }),
    /** Undefined until there is a good reply. */
    value: computed(() => slot.value?.good?.value),
    loading: computed(() => !!slot.value?.ticket),
    /** Of the newest load, also beside a value that was kept. */
    failure: computed(() => slot.value?.failure),
    load,
    retry,
    drop,
    change,
  };
}
