// The product whose variants add essay credits to the buyer's account.
import type { CreditCounts, CreditName } from '@/features/essays/credits';
import { addCredits, creditsOf, removeCredits } from '../exam/essays/essayCredits';
import { essayCreditsId, goods } from './goods';
import { itemKind } from './itemKinds';
import type { StoredOrder } from './orderRecords';

/** What each variant of the essay credits adds. */
const creditsOfVariant: Partial<Record<string, { name: CreditName; count: number }>> = {
  '简批 1 次': { name: 'favourableNum', count: 1 },
  '简批 5 次': { name: 'favourableNum', count: 5 },
  '中文精批 1 次': { name: 'chineseNum', count: 1 },
  '英文精批 1 次': { name: 'englishNum', count: 1 },
};

/** The credits that an order has bought. */
function creditsIn({ orderItemDaoList }: StoredOrder): CreditCounts {
  const counts = { chineseNum: 0, englishNum: 0, favourableNum: 0 };
  for (const { productAttr, buyCount } of orderItemDaoList) {
    const credits = creditsOfVariant[productAttr];
    if (credits) counts[credits.name] += credits.count * buyCount;
  }
  return counts;
}

itemKind('essayCredits', {
  ...goods,
  includes: ({ productId }) => productId === essayCreditsId,
  deliver: (call, order) => addCredits(call, order.userOpenid, creditsIn(order)),
  usedPart(call, order) {
    const [left, bought] = [creditsOf(call, order.userOpenid), creditsIn(order)];
    const names = ['chineseNum', 'englishNum', 'favourableNum'] as const;
    return names.some((name) => left[name] < bought[name]) ? '批改次数已经使用' : undefined;
  },
  takeBack: (call, order) => removeCredits(call, order.userOpenid, creditsIn(order)),
});
