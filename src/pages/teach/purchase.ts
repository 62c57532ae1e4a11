// Decides which of its two prices a course or a package has on this phone, and opens the checkout with its order. What
// the student has paid for before comes back without a checkout.
import { getIosIapMode } from '@/api/getIosIapMode';
import { beginNavigation } from '@/components/actions/beginNavigation';
import { isSignedInOrTold } from '@/components/actions/checkLogin';
import { useAction } from '@/components/actions/useAction';
import { enrol, fetchEnrolmentStatus, uncheckedText } from '@/features/lessons/enrolment';
import { courseItem, iapProductIdOf, RESTORABLE, type OfferKind } from '@/features/orders/courseItem';
import { toast } from '@/platform/dialogs';
import { onLoad, onShow, push } from '@/shell';
import { pageUrl } from '@/utils/pageUrl';
import { ref } from 'vue';
import type { Offer } from './course';

/** Logged when the purchase mode could not be asked for. */
const warnings = { course: '读取课程价格配置失败', package: '读取套课价格配置失败' };

/** In these states the student has the course already. */
const held = ['审核通过', '无需审核', RESTORABLE];

type Contained = Pick<Offer, 'id' | 'name'>;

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

  function openCheckout(offer: Offer, ownedCourses: string[]): Promise<unknown> {
    const item = { ...courseItem(kind, offer, offer.courseImg), productPrice: priceOf(offer) };
    const orderDetail = {
      orderItemDaoList: [item],
      shopDetail: { isPt: 'false' },
      shopCartList: [],
      iapProductId: iapProductIdOf(item),
      coursePrices: { standard: offer.price, appleIap: offer.marketPrice },
      ownedCourses,
    };
    return push(pageUrl('/pages/teach/courseCreateOrder/courseCreateOrder', { orderDetail }));
  }

  const { run } = useAction(
    async (offer: Offer, courses: Contained[]) => {
      const isWanted = beginNavigation();
      const statuses = await Promise.all(courses.map(({ id }) => fetchEnrolmentStatus(id)));
      if (!isWanted()) return;
      if (statuses.includes('未审核')) return void toast('课程还在审核中！');
      const owned = courses.filter((_, index) => held.includes(statuses[index] ?? ''));
      if (owned.length < courses.length)
        return void openCheckout(
          offer,
          owned.map(({ name }) => name),
        );
      for (const [index, { id }] of courses.entries())
        if (statuses[index] === RESTORABLE) await enrol({ courseId: id });
      void toast('您已拥有该课程，无需再次付款', { duration: 3000 });
      if (isWanted()) void push('/pages/teach/myCourse/myCourse');
    },
    { failed: uncheckedText },
  );

  /** `courses` are those that the offer opens. */
  async function buy(offer: Offer, courses: Contained[] = [offer]): Promise<void> {
    if (isSignedInOrTold()) await run(offer, courses);
  }

  return { showBtn, priceOf, buy };
}
