// Readers for what the service answers: a wrong value becomes the empty one, so that pages never meet a surprise.

export type Json = Record<string, unknown>;

export const isRecord = (value: unknown): value is Json =>
  typeof value === 'object' && value !== null && !Array.isArray(value);

export const record = (value: unknown): Json => (isRecord(value) ? value : {});

export const list = (value: unknown): unknown[] => (Array.isArray(value) ? value : []);

export const text = (value: unknown): string =>
  typeof value === 'string' ? value : typeof value === 'number' ? String(value) : '';

/** The number that a value stands for, itself or as text; undefined where it stands for none. */
export const finite = (value: unknown): number | undefined => {
  const read = typeof value === 'string' && value.trim() !== '' ? Number(value) : value;
  return typeof read === 'number' && Number.isFinite(read) ? read : undefined;
};

/** The same, with 0 for everything else. */
export const number = (value: unknown): number => finite(value) ?? 0;

export const flag = (value: unknown): boolean =>
  value === true || value === 1 || value === '1' || value === 'true';

/** Reads one field; `whole` is the record around it, for a field that follows from others. */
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
    // `fromEntries` forgets which value belongs to which name.
    return Object.fromEntries(read) as Shaped<Fields>;
  };

/** For a field that the service calls by another name. */
export const from =
  <Read>(name: string, read: (value: unknown) => Read) =>
  (_: unknown, whole: Json): Read =>
    read(whole[name]);

/** For a field that is only handed back. */
export const asSent = (value: unknown): unknown => value;

export const listOf =
  <Item>(read: (value: unknown) => Item) =>
  (value: unknown): Item[] =>
    list(value).map((item) => read(item));

/** For a record that may be missing: undefined in place of an empty one. */
export const maybe =
  <Read>(read: (value: unknown) => Read) =>
  (value: unknown): Read | undefined =>
    isRecord(value) ? read(value) : undefined;

/** For a record that is stored or sent back whole: the fields that were not read stay as they came. */
export const withRest =
  <Read extends object>(read: (value: unknown) => Read) =>
  (value: unknown): Read => ({ ...record(value), ...read(value) });
