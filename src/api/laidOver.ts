// Merges the edits of a form with a record that may have changed since they were begun.
import { isRecord } from './read';

/** An uploaded photo is compared by its address, because only the phone that took it knows its file. */
const comparable = (_name: string, value: unknown): unknown =>
  isRecord(value) && value.status === 'done' ? value.url : value;

export const isEqual = (one: unknown, other: unknown) =>
  JSON.stringify(one, comparable) === JSON.stringify(other, comparable);

/**
 * Lays `edits` over the `current` record, field by field. `known` holds the contents that the edits may have been based
 * on. An edited field counts if the record still has one of those contents there. If it has another one, somebody else
 * has changed the field too: the record's content stays, and the edit is returned in `collided`.
 */
export function laidOver<Fields extends object>(current: Fields, edits: Fields, known: Fields[]) {
  const merged = { ...current };
  const collided: Partial<Fields> = {};
  for (const name in edits) {
    const isEdited = !known.every((one) => isEqual(one[name], edits[name]));
    if (!isEdited || isEqual(edits[name], current[name])) continue;
    const isUntouched = known.some((one) => isEqual(one[name], current[name]));
    if (isUntouched) merged[name] = edits[name];
    else collided[name] = edits[name];
  }
  return { merged, collided };
}
