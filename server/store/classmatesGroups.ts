// The group buys that the made-up classmates open, so that there is always one to join.
import type { StoreProduct } from '@/features/orders/product';
import { formatTime2 } from '@/utils/dateUtils';
import { classmateNames } from '../catalogue/classmates';
import { chance } from '../chance';
import type { Group } from './groups';

/** Each product that is sold to groups gets one group a day, with one paid place. The date is part of its number. */
export function classmatesGroups(products: StoreProduct[], now: Date): Omit<Group, 'id'>[] {
  const day = formatTime2(now).replaceAll('-', '');
  return products
    .filter(({ isPt }) => isPt === 'true')
    .map(({ id, ptCount }) => {
      const starter = Math.floor(chance(Number(day), id) * classmateNames.length);
      return {
        orderSn: day + String(id).padStart(10, '0'),
        productId: id,
        size: ptCount,
        nickName: classmateNames[starter] ?? '',
        userAvatar: `/static/sample/avatar-${(starter % 6) + 1}.svg`,
        createTimestamp: now.getTime(),
        phase: 'open',
        classmates: 1,
      };
    });
}
