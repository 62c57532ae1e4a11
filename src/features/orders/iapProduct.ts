// The ids under which Apple's store sells the courses and the packages.
import type { OrderItem } from './order';

const prefixes: Partial<Record<number, string>> = { [-2]: 'courseId', [-3]: 'coursePackageId' };

/** The id is empty for an item that is neither a course nor a package. */
export function iapProductIdOf({ productId, courseId }: Pick<OrderItem, 'productId' | 'courseId'>): string {
  const prefix = prefixes[productId];
  return prefix && courseId !== undefined ? `${prefix}${courseId}` : '';
}
