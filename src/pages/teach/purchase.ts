// Which of its two prices a course or a package has on this phone, and the order that the checkout gets for it.
import { getIosIapMode } from '@/api/getIosIapMode';
import { isSignedInOrTold } from '@/components/actions/checkLogin';
import { iapProductIdOf } from '@/features/orders/iapProduct';
import { onLoad, onShow, push } from '@/shell';
import { pageUrl } from '@/utils/pageUrl';
import { ref } from 'vue';
import type { Offer } from './course';

interface Product {
  /** The number that the shop gives to all courses, or to all packages. */
  productId: number;
  /** Logged when the purchase mode could not be asked for. */
  warning: string;
}

export function usePurchase({ productId, warning }: Product) {
  /** True for our own prices, false for those in Apple's store. */
  const showBtn = ref(true);
  onLoad((query) => (showBtn.value = query.showBtn !== '0'));
  onShow(async () => {
    try {
      showBtn.value = !(await getIosIapMode());
    } catch (failure) {
      console.warn(warning, failure);
    }
  });

  const priceOf = (offer: Offer) => (showBtn.value ? offer.price : offer.marketPrice);

  async function buy(offer: Offer): Promise<void> {
    if (!isSignedInOrTold()) return;
    const item = {
      courseId: offer.id,
      productId,
      categoryId: 8,
      productName: offer.name,
      productAttr: offer.name,
      productPic: offer.courseImg,
      productBrand: 'Quorvi',
      productPrice: priceOf(offer),
      buyCount: 1,
      productType: 2,
      postage: 0,
    };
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
