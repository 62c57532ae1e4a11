// The group buys of the sample student's orders.
import type { Group } from '../../store/groups';
import type { StoredOrder } from '../../store/orderRecords';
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
