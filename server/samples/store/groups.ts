// The sample group buys: those of the sample student's orders, and two that her classmates open each day.
import { formatTime2 } from '@/utils/dateUtils';
import type { Group } from '../../store/groups';
import type { StoredOrder } from '../../store/orderRecords';
import { chance } from '../chance';
import { classmateNames } from '../classmates';
import { sampleProducts } from './products';

/** The student has started each of these groups. Classmates have filled those whose order has shipped. */
export const sampleGroups = (orders: StoredOrder[]): Group[] =>
  orders
    .filter(({ superOrderSn, orderSn, paidAt }) => superOrderSn === orderSn && paidAt !== null)
    .map(({ orderSn, orderItemDaoList, paidAt, deliveryId }, index) => {
      const productId = orderItemDaoList[0]?.productId ?? 0;
      const size = sampleProducts[productId - 1]?.ptCount ?? 0;
      return {
        id: index + 1,
        orderSn,
        productId,
        size,
        nickName: '林知夏',
        userAvatar: '/static/sample/avatar-1.svg',
        createTimestamp: paidAt ?? 0,
        phase: deliveryId ? 'full' : 'open',
        classmates: size - (deliveryId ? 1 : 2),
      };
    });

/** Each product that is sold to groups gets one group a day, with one paid place. The date is part of its number. */
export function classmatesGroups(now: Date): Omit<Group, 'id'>[] {
  const day = formatTime2(now).replaceAll('-', '');
  return sampleProducts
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
