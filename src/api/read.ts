// Readers turn the JSON of a response into typed values. A missing or malformed value becomes the type's empty value.

export type Json = Record<string, unknown>;

export const isRecord = (value: unknown): value is Json =>
  typeof value === 'object' && value !== null && !Array.isArray(value);

export const record = (value: unknown): Json => (isRecord(value) ? value : {});

export const list = (value: unknown): unknown[] => (Array.isArray(value) ? value : []);

export const text = (value: unknown): string =>
  typeof value === 'string' ? value : typeof value === 'number' ? String(value) : '';

/** Reads a number or a numeric string, and returns undefined for anything else. */
export const finite = (value: unknown): number | undefined => {
  const read = typeof value === 'string' && value.trim() !== '' ? Number(value) : value;
  return typeof read === 'number' && Number.isFinite(read) ? read : undefined;
};

/** Like `finite`, but returns 0 instead of undefined. */
export const number = (value: unknown): number => finite(value) ?? 0;

export const flag = (value: unknown): boolean =>
  value === true || value === 1 || value === '1' || value === 'true';

/** Reads one field. `whole` is the enclosing record, for a field that is derived from other fields. */
type FieldReader = (value: unknown, whole: Json) => unknown;

type Shaped<Fields extends Record<string, FieldReader>> = {
  [Name in keyof Fields]: ReturnType<Fields[Name]>;
};

/**
 * The reader of a record, and with it the record's type:
 *
 *     export const readBanner = shape({ imgUrl: text, showNum: number });
 *     export type Banner = ReturnType<typeof readBanner>;
 */
export const shape =
  <Fields extends Record<string, FieldReader>>(fields: Fields) =>
  (value: unknown): Shaped<Fields> => {
    const whole = record(value);
    const read = Object.entries(fields).map(([name, field]) => [name, field(whole[name], whole)]);
    // `Object.fromEntries` loses the type of each field, so the cast restores it.
    return Object.fromEntries(read) as Shaped<Fields>;
  };

/** Reads a field that has another name in the response. */
export const from =
  <Read>(name: string, read: (value: unknown) => Read) =>
  (_: unknown, whole: Json): Read =>
    read(whole[name]);

/** Keeps a field unread, because the app only sends it back to the service. */
export const asSent = (value: unknown): unknown => value;

export const listOf =
  <Item>(read: (value: unknown) => Item) =>
  (value: unknown): Item[] =>
    list(value).map((item) => read(item));

/** Reads a record that may be missing, and returns undefined instead of an empty record. */
export const maybe =
  <Read>(read: (value: unknown) => Read) =>
  (value: unknown): Read | undefined =>
    isRecord(value) ? read(value) : undefined;

/** Reads a record and keeps its unknown fields unchanged, so that it can be stored or sent back whole. */
export const withRest =
  <Read extends object>(read: (value: unknown) => Read) =>
  (value: unknown): Read => ({ ...record(value), ...read(value) });
