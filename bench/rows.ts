// What a file in groups/ gives to the bench: a title, and one run of its measurements as rows of the table.
import type { App } from '../e2e/browser';

export interface Row {
  name: string;
  figure: number;
  /** The highest figure that is still good. */
  most: number;
  unit: 'kB' | 'ms' | '';
}

export interface Group {
  title: string;
  /** Each run returns the same rows in the same order, and the table shows the median of each. */
  measure: (app: App) => Promise<Row[]>;
  /** How often the group is measured. The default is five times. */
  runs?: number;
}

export const ms = (name: string, figure: number, most: number): Row => ({ name, figure, most, unit: 'ms' });

/** The figure is given in bytes, and the limit in kB. */
export const kB = (name: string, bytes: number, most: number): Row => ({
  name,
  figure: bytes / 1000,
  most,
  unit: 'kB',
});

export const counted = (name: string, figure: number, most: number): Row => ({
  name,
  figure,
  most,
  unit: '',
});

export function median(figures: number[]): number {
  return [...figures].sort((a, b) => a - b)[Math.floor(figures.length / 2)] ?? NaN;
}
