// A refund request, and the order with its request as the app and the service both know them.
import { maybe, number, record, shape, text } from '@/api/read';
import { readOrder } from './order';

export const LONGEST_DESCRIPTION = 500;
export const MOST_PROOF_PICS = 4;

/** In `proofPics`, this text follows the address of each picture. */
export const PROOF_PIC_END = '<br>';

/** The request as an order's page fills it. The request page adds `description` and `proofPics`. */
export const readReturnApply = shape({
  userOpenid: text,
  orderId: number,
  orderSn: text,
  wxOpenid: text,
  /** The name of the order's first item. */
  shopName: text,
  productType: number,
  companyAddId: number,
  totalAmount: number,
  payAmount: number,
  returnAmount: number,
  returnName: text,
  returnPhone: text,
  returnStatus: number,
  orderType: text,
  reason: text,
  sourceType: text,
});
export type ReturnApply = ReturnType<typeof readReturnApply>;

const readRefundParts = shape({
  returnApply: maybe(
    shape({
      reason: text,
      createTime: text,
      returnAmount: number,
      description: text,
      /** Why the store has refused the request. */
      refusal: text,
    }),
  ),
  /** The address to which the goods are sent back. */
  companyArea: maybe(
    shape({ name: text, phone: text, province: text, city: text, region: text, addressDetail: text }),
  ),
});

export const readAfterSalesOrder = (sent: unknown) => ({
  ...readOrder(sent),
  ...readRefundParts(record(sent)),
});
export type AfterSalesOrder = ReturnType<typeof readAfterSalesOrder>;
