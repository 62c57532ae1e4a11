// Decides which of its two prices a course or a package has on this phone, and opens the checkout with its order.
import { getIosIapMode } from '@/api/getIosIapMode';
import { isSignedInOrTold } from '@/components/actions/checkLogin';
import { courseItem, iapProductIdOf, type OfferKind } from '@/features/orders/courseItem';
import { onLoad, onShow, push } from '@/shell';
import { pageUrl } from '@/utils/pageUrl';
import { ref } from 'vue';
import type { Offer } from './course';

/** Logged when the purchase mode could not be asked for. */
const warnings = { course: '读取课程价格配置失败', package: '读取套课价格配置失败' };

export function usePurchase(kind: OfferKind) {
  /** True for our own prices, false for those in Apple's store. */
  const showBtn = ref(true);
  onLoad((query) => (showBtn.value = query.showBtn !== '0'));
  onShow(async () => {
    try {
      showBtn.value = !(await getIosIapMode());
    } catch (failure) {
      console.warn(warnings[kind], failure);
    }
  });

  const priceOf = (offer: Offer) => (showBtn.value ? offer.price : offer.marketPrice);

  async function buy(offer: Offer): Promise<void> {
    if (!isSignedInOrTold()) return;
    const item = { ...courseItem(kind, offer, offer.courseImg), productPrice: priceOf(offer) };
    const orderDetail = {
      orderItemDaoList: [item],
      shopDetail: { isPt: 'false' },
      shopCartList: [],
      iapProductId: iapProductIdOf(item),
      coursePrices: { standard: offer.price, appleIap: offer.marketPrice },
    };
    await push(pageUrl('/pages/teach/courseCreateOrder/courseCreateOrder', { orderDetail }));
  }

  return { showBtn, priceOf, buy };
}
