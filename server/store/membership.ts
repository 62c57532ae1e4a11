// The AI membership as a kind of item. A payment adds the plan's days, and a refund takes them off again.
import { BY_PURCHASE, planDays } from '@/features/chat/allowance';
import {
  isMembershipItem,
  membershipItem,
  OFFER_CONFIG,
  readOffer,
  type Plan,
} from '@/features/chat/membership';
import type { OrderItem } from '@/features/orders/order';
import { refuse, type Call } from '../call';
import { addMemberDays, removeMemberDays } from '../exam/answering/allowance';
import { essayConfigs } from '../exam/essays/essayConfig';
import { itemKind } from './itemKinds';
import type { StoredOrder } from './orderRecords';

function planOnSale(call: Call, { productAttr }: OrderItem): Plan {
  const { isShow, serviceList } = readOffer(call.records(essayConfigs).get(OFFER_CONFIG)?.content[0]);
  if (!isShow) refuse('会员暂未开放购买', 409);
  return (
    serviceList.find(({ serviceType }) => serviceType === productAttr) ??
    refuse('该会员套餐不存在，请返回重新选择', 404)
  );
}

const grantOf = ({ id, userOpenid, productAttr }: StoredOrder) => ({
  userOpenid,
  days: planDays(productAttr),
  handleOpenid: BY_PURCHASE,
  orderId: id,
});

itemKind('membership', {
  includes: isMembershipItem,
  prices(call, item, { items }) {
    if (items.length > 1 || item.buyCount !== 1) refuse('会员每次只能购买一份', 400);
    return [Number(planOnSale(call, item).price)];
  },
  describe: (call, item) => membershipItem(planOnSale(call, item), item.productPic),
  deliver: (call, order) => void addMemberDays(call, grantOf(order)),
  takeBack: (call, order) => removeMemberDays(call, grantOf(order)),
});
