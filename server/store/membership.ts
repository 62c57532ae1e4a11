// The AI membership as a kind of item. A payment adds the plan's days, and a refund takes them off again.
import { BY_PURCHASE, planDays } from '@/features/chat/allowance';
import {
  isMembershipItem,
  membershipItem,
  OFFER_CONFIG,
  readOffer,
  type Plan,
} from '@/features/chat/membership';
import { answerBot } from '@/features/chat/conversations';
import type { OrderItem } from '@/features/orders/order';
import { formatTime2 } from '@/utils/dateUtils';
import { grouped } from '@/utils/lists';
import { refuse, type Call } from '../call';
import {
  addMemberDays,
  allowanceOf,
  forToday,
  isMember,
  paidDaysOf,
  removePaidDays,
} from '../exam/answering/allowance';
import { answerMessages, type AnswerMessage } from '../exam/answering/answerChats';
import { endTutorChats } from '../exam/answering/tutorChat';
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

/**
 * Whether the AI has answered more questions than a day's free uses, or a tutor has answered at all. Only the days that a
 * refund of this order would take off count.
 */
function isUsed(call: Call, { id, userOpenid, paidAt }: StoredOrder): boolean {
  const allowance = allowanceOf(call, userOpenid);
  const start = paidDaysOf(allowance, id)?.from ?? paidAt ?? 0;
  const isOfOrder = ({ arrivedAt }: Pick<AnswerMessage, 'arrivedAt'>) => arrivedAt >= start;
  const messages = call.records(answerMessages);
  // Without the role, SQL would search everybody's questions to the AI.
  const asked = { fromOpenid: userOpenid, role: '', toOpenid: answerBot.openid } as const;
  const questions = messages.pick(asked, ['arrivedAt']);
  const days = grouped(questions, ({ arrivedAt }) => formatTime2(new Date(arrivedAt)));
  // What a new day brings to every account.
  const { num: freeUses } = forToday(call, { ...allowance, day: undefined });
  return (
    days.some(([, asked]) => asked.length > freeUses && asked.some(isOfOrder)) ||
    messages.pick({ toOpenid: userOpenid, role: '老师' }, ['arrivedAt']).some(isOfOrder)
  );
}

itemKind('membership', {
  includes: isMembershipItem,
  prices(call, item, { items }) {
    if (items.length > 1 || item.buyCount !== 1) refuse('会员每次只能购买一份', 400);
    return [Number(planOnSale(call, item).price)];
  },
  describe: (call, item) => membershipItem(planOnSale(call, item), item.productPic),
  deliver(call, { id, userOpenid, productAttr }) {
    addMemberDays(call, {
      userOpenid,
      days: planDays(productAttr),
      handleOpenid: BY_PURCHASE,
      orderId: id,
    });
  },
  usedPart: (call, order) => (isUsed(call, order) ? '已使用过会员权益' : undefined),
  takeBack(call, { id, userOpenid, paidAt }) {
    removePaidDays(call, userOpenid, id);
    // A chat may have begun with an earlier card of the same period, which was refunded while this one still ran.
    const { startTimer } = allowanceOf(call, userOpenid);
    if (!isMember(call, userOpenid)) endTutorChats(call, userOpenid, Math.min(startTimer, paidAt ?? 0));
  },
});
