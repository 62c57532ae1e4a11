// The messages of one conversation on the screen. Each is there once, whether it was typed here, came over the socket
// or was read from the history.
import { computed, shallowRef } from 'vue';
import { REVOKED, type Message } from '../conversations';
import type { ShownMessage } from './conversation';

/** A message only moves from unread to read to revoked, so a late response cannot take it back. */
const confirmed = (known: ShownMessage | undefined, fresh: Message): ShownMessage => ({
  ...known,
  ...fresh,
  isRead: Math.max(known?.isRead ?? 0, fresh.isRead),
  delivery: undefined,
});

export function messageList(keyOf: (message: Message) => string) {
  /** A part of the history without gaps. */
  const stored = shallowRef<ShownMessage[]>([]);
  /** What has been sent or received since then. */
  const live = shallowRef<ShownMessage[]>([]);
  const all = computed(() => [...stored.value, ...live.value]);

  const find = (message: Message) => all.value.findLast((other) => keyOf(other) === keyOf(message));

  function change(some: Message[], changed: (known: ShownMessage) => Partial<ShownMessage>): void {
    const keys = new Set(some.map(keyOf));
    if (keys.size === 0) return;
    for (const part of [stored, live])
      part.value = part.value.map((one) => (keys.has(keyOf(one)) ? { ...one, ...changed(one) } : one));
  }

  /** Appends a message, or updates the one with its key. */
  function add(message: ShownMessage): void {
    if (find(message)) change([message], (known) => confirmed(known, message));
    else live.value = [...live.value, message];
  }

  /** Puts messages from the history, oldest first, before or after those that were read from it so far. */
  function merge(batch: Message[], place: 'earlier' | 'newest'): void {
    const known = new Map(all.value.map((one) => [keyOf(one), one]));
    const fresh = new Map(batch.map((one) => [keyOf(one), confirmed(known.get(keyOf(one)), one)]));
    const others = (part: ShownMessage[]) => part.filter((one) => !fresh.has(keyOf(one)));
    const rest = others(stored.value);
    stored.value = place === 'earlier' ? [...fresh.values(), ...rest] : [...rest, ...fresh.values()];
    live.value = others(live.value);
  }

  /** Takes away a message that the service never stored. */
  function remove(message: Message): void {
    live.value = live.value.filter((one) => keyOf(one) !== keyOf(message));
  }

  const shown = computed(() => all.value.filter(({ isRead }) => isRead !== REVOKED));

  return { keyOf, stored, all, shown, find, add, merge, change, remove };
}
