// Loads a single value for a page. Only the newest response is used, and only for the account that requested it. The
// last good value stays while a reload is running or after it has failed.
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
  /** The recovery that the screen offers to the student. */
  recovery: 'retry' | 'signIn' | 'none';
}

/** The failure for a screen that reports an ended login once, instead of once for each part that failed to load. */
export const loginEnded: LoadFailure = { because: loginEndedText, recovery: 'signIn' };

export function loadFailure(error: unknown, otherwise: string): LoadFailure {
  const because = failureText(error, otherwise);
  console.info('Something could not be loaded.', because);
  if (!(error instanceof Refusal))
    return { because, recovery: error instanceof CannotOpen ? 'none' : 'retry' };
  if (error.needsLogin) return { because, recovery: 'signIn' };
  // Only the service's own words rule out a retry. The screen's words ask for one, so its button must be there.
  const isExplained = error.message !== '' && !error.message.includes('重试');
  return { because, recovery: error.isFinal && isExplained ? 'none' : 'retry' };
}

/**
 * Calls `listener` when the account has changed and the page is in front. The returned function checks for a change on
 * demand. Each change is reported only once, either to the listener or by that function.
 */
export function onOwnerChange(listener: () => unknown): () => boolean {
  let owner = currentOwner();
  let covered = false;
  const hasChanged = () => {
    const before = owner;
    owner = currentOwner();
    return owner !== before;
  };
  const check = () => !covered && hasChanged() && listener();
  watch(currentOwner, check);
  onDeactivated(() => (covered = true));
  onActivated(() => {
    covered = false;
    return check();
  });
  return hasChanged;
}

/** What a screen has to show. Once there is a value, the phase stays "there" even if a later load fails. */
export type Shown<Value> = { phase: 'loading' } | { phase: 'failed' } | { phase: 'there'; value: Value };

interface Slot<Value> {
  good?: { value: Value };
  /** Identifies the request that is in flight. */
  ticket?: symbol;
  failure?: LoadFailure;
}

/**
 * `fetch` receives the arguments of `load`, and rejects when it fails. `words` is the message for a failure that has
 * none of its own. With a `key`, one value is cached for each choice (a tab, a period), and the current one is shown.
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

  /** Never rejects. Resolves with true when the value has arrived and no newer request has replaced this one. */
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

  /** Repeats the last load with the same arguments. */
  const retry = async () => !!lastArgs && load(...lastArgs);

  /** Clears the loaded values, and ignores the responses that are still in flight. */
  const drop = () => slots.clear();

  function startAnew(): Promise<boolean> {
    drop();
    return retry();
  }

  /** Replaces the cached value under every key with a changed copy. */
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
    /** The value is undefined until a load has succeeded. */
    value: computed(() => slot.value?.good?.value),
    loading: computed(() => !!slot.value?.ticket),
    /** The failure of the newest load. It can be set while an older value is still shown. */
    failure: computed(() => slot.value?.failure),
    load,
    retry,
    drop,
    change,
  };
}
