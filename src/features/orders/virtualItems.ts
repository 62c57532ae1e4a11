// What the store sells besides goods: courses, the AI membership and essay credits, which it delivers with their payment.
// All items of an order are of one kind. This module also has the terms on which each kind is refunded.
import { isMembershipItem } from '@/features/chat/membership';
import { isCourseItem } from './courseItem';
import type { OrderItem } from './order';

/** This product of the shop adds essay credits to the buyer's account. */
export const essayCreditsId = 7;

const refundableWhile = (unused: string) => `付款后七日内，且${unused}，可在订单详情中申请退款。`;

/**
 * On what conditions the store refunds each kind, in the words of the course contract, the checkouts and the orders. The
 * service decides by `usedPart` of the item kind, so change them together.
 */
export const refundTerms = {
  course: refundableWhile('未观看或下载过试听以外的课时'),
  membership: refundableWhile('每日提问未超过免费次数、老师未解答过问题'),
  essayCredits: refundableWhile('所购批改次数未使用'),
  goods: '付款后七日内，可在订单详情中申请退款。',
};

function kindOf([item]: OrderItem[]): keyof typeof refundTerms {
  if (item && isCourseItem(item)) return 'course';
  if (item && isMembershipItem(item)) return 'membership';
  return item?.productId === essayCreditsId ? 'essayCredits' : 'goods';
}

export const isVirtual = (items: OrderItem[]): boolean => kindOf(items) !== 'goods';

export const refundTermsOf = (items: OrderItem[]): string => refundTerms[kindOf(items)];
