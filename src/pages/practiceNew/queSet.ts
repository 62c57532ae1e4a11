// The practice settings: the kind of questions and their number in a practice.
import { record } from '@/api/read';
import { storage } from '@/platform/storage';

export const brushTypes = ['全部', '高频考点'] as const;
export const brushNums = [5, 10, 12, 15] as const;

export interface QueSet {
  type: (typeof brushTypes)[number];
  num: (typeof brushNums)[number];
}

export const newQueSet: Readonly<QueSet> = { type: '全部', num: 5 };

/**
 * Each stored field is looked up in its own list, so a missing value, an outdated choice or one of
 * another type falls back by itself: a num of '10' as a string matches nothing and becomes 5,
 * while a valid type is kept.
 */
export function readQueSet(): QueSet {
  const stored = record(storage.get('brushQueSet'));
  return {
    type: brushTypes.find((type) => type === stored.type) ?? newQueSet.type,
    num: brushNums.find((num) => num === stored.num) ?? newQueSet.num,
  };
}

export const saveQueSet = (queSet: QueSet): void => storage.set('brushQueSet', { ...queSet });
