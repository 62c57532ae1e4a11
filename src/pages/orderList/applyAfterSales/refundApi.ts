// The calls with which a refund is requested.
import { attemptQuery, type Attempt } from '@/api/attempt';
import { Refusal } from '@/api/refusal';
import { isNewId } from '@/api/service';
import { store } from '@/features/orders/ordersApi';
import { fetchNoticeAccount } from '@/features/orders/paymentApi';
import { PROOF_PIC_END, type ReturnApply } from '@/features/orders/refund';
import { toast } from '@/platform/dialogs';

/**
 * The attempt goes into the query and the request into the body. The photo addresses become one
 * string in which PROOF_PIC_END follows every address, also the last, so two photos give two end
 * marks.
 */
export const addRefund = (attempt: Attempt, request: ReturnApply, description: string, pictures: string[]) =>
  store.post(
    `/api/order/return/add?${attemptQuery(attempt)}`,
    { ...request, description, proofPics: pictures.map((address) => address + PROOF_PIC_END).join('') },
    { owner: request.userOpenid, accepts: isNewId },
  );

/** Tells the merchant about the request. It never rejects, because the request stands without the notice. */
export async function sendRefundNotice(request: ReturnApply): Promise<void> {
  const { orderId, orderSn, reason, shopName: productName, returnAmount: payMoney } = request;
  try {
    // Only a `Refusal` is told to the user here. The failure is thrown on in either case, so that
    // no notice is posted without an account, and the outer `catch` ends it with a log line.
    const publicOpenid = await fetchNoticeAccount().catch((failure: unknown) => {
      if (failure instanceof Refusal) void toast('申请已提交，通知暂未送达');
      throw failure;
    });
    const notice = { publicOpenid, orderId, productName, reason, payMoney, orderSn };
    await store.post('/api/weChat/subscribe/wxRefundNoticeAll', notice, { owner: request.userOpenid });
  } catch (failure) {
    console.info('The refund notice was not sent.', String(failure));
  }
}
