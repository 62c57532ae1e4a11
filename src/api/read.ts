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
