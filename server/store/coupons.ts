// The calls about coupons.
import { coupons } from './couponRecords';
import { storeCalls } from './orderSteps';

export default storeCalls({
  'POST /api/userCoupon/pageItems/:page/:size': (call) => {
    const match = { userOpenid: call.owner(), ifUse: call.text('ifUse') || undefined };
    return call.page(call.records(coupons).where(match).toReversed());
  },

  // The order has already taken or returned its coupon, so the flag that the app sends afterwards changes nothing.
  'PUT /api/userCoupon/updateById': (call) => call.owned(coupons).ifUse === call.text('ifUse'),
});
