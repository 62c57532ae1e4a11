// Readers turn the JSON of a response into typed values. A missing or malformed value becomes the type's empty value. A
// field that is there but has the wrong type is logged as an error, because the screen would otherwise show 0 or nothing
// without a trace.

export type Json = Record<string, unknown>;

/** The name of the field that a `shape` is reading. Values outside a shape are not checked. */
let field: string | undefined;
const reported = new Set<string>();

/** Logs each field once. A field that the service leaves empty is not malformed. */
function reportMalformed(value: unknown, expected: string): void {
  if (field === undefined || value === undefined || value === null || value === '') return;
  const fault = `The field "${field}" should be ${expected}, not this ${Array.isArray(value) ? 'list' : typeof value}.`;
  if (reported.has(fault)) return;
  reported.add(fault);
  console.error(fault);
}

export const isRecord = (value: unknown): value is Json =>
  typeof value === 'object' && value !== null && !Array.isArray(value);

export function record(value: unknown): Json {
  if (isRecord(value)) return value;
  reportMalformed(value, 'a record');
  return {};
}

export function list(value: unknown): unknown[] {
  if (Array.isArray(value)) return value;
  reportMalformed(value, 'a list');
  return [];
}

export function text(value: unknown): string {
  if (typeof value === 'string') return value;
  if (typeof value === 'number') return String(value);
  reportMalformed(value, 'a text');
  return '';
}

/** Reads a number or a numeric string, and returns undefined for anything else. */
export const finite = (value: unknown): number | undefined => {
  const read = typeof value === 'string' && value.trim() !== '' ? Number(value) : value;
  return typeof read === 'number' && Number.isFinite(read) ? read : undefined;
};

/** Like `finite`, but returns 0 instead of undefined. */
export function number(value: unknown): number {
  const read = finite(value);
  if (read === undefined) reportMalformed(value, 'a number');
  return read ?? 0;
}

export function flag(value: unknown): boolean {
  if (typeof value === 'object') reportMalformed(value, 'a flag');
  return value === true || value === 1 || value === '1' || value === 'true';
}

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
    const outer = field;
    const read = Object.entries(fields).map(([name, readField]) => {
      field = name;
      return [name, readField(whole[name], whole)];
    });
    field = outer;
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
  (value: unknown): Read | undefined => {
    if (isRecord(value)) return read(value);
    reportMalformed(value, 'a record');
    return undefined;
  };

/** Reads a record and keeps its unknown fields unchanged, so that it can be stored or sent back whole. */
export const withRest =
  <Read extends object>(read: (value: unknown) => Read) =>
  (value: unknown): Read => ({ ...record(value), ...read(value) });
