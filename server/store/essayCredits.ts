// The product whose variants add essay credits to the buyer's account.
import { noCredits, type CreditCounts } from '@/features/essays/credits';
import { essayCreditsId } from '@/features/orders/virtualItems';
import { refuse } from '../call';
import { addCredits, creditsOf, removeCredits } from '../exam/essays/essayCredits';
import { goods, goodsOf } from './goods';
import { itemKind } from './itemKinds';
import type { StoredOrder } from './orderRecords';

const names = ['chineseNum', 'englishNum', 'favourableNum'] as const;

/** The credits that an order has bought. */
function creditsIn({ orderItemDaoList }: StoredOrder): CreditCounts {
  // Copied because the loop below adds to it in place, and noCredits is a shared import.
  const counts = { ...noCredits };
  // A name the variant lacks adds nothing; 5 chineseNum with a buyCount of 2 adds 10.
  for (const { essayCredits = {}, buyCount } of orderItemDaoList)
    for (const name of names) counts[name] += (essayCredits[name] ?? 0) * buyCount;
  return counts;
}

// The spread comes first so that the members below replace those of goods, while prices, stock and
// group size stay as they are there.
itemKind('essayCredits', {
  ...goods,
  includes: ({ productId }) => productId === essayCreditsId,
  describe(call, item) {
    const { essayCredits } = goodsOf(call, item).variant;
    return {
      ...goods.describe?.(call, item),
      essayCredits: essayCredits ?? refuse('该规格暂时无法购买，请选择其他规格', 409),
    };
  },
  deliver: (call, order) => addCredits(call, order.userOpenid, creditsIn(order)),
  usedPart(call, order) {
    const [left, bought] = [creditsOf(call, order.userOpenid), creditsIn(order)];
    // The balance is per buyer, not per order: with 10 bought, 12 left counts as unused and 9 left
    // as used. One short name is enough.
    return names.some((name) => left[name] < bought[name]) ? '已使用过批改次数' : undefined;
  },
  takeBack: (call, order) => removeCredits(call, order.userOpenid, creditsIn(order)),
});
