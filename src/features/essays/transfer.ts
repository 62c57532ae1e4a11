// A teacher's request to hand a simple job over to another teacher.
import { number, shape, text } from '@/api/read';

export const readTransfer = shape({
  id: number,
  jobId: number,
  fromOpenid: text,
  toOpenid: text,
  apprType: text,
  sysYear: text,
  /** One of `transferStates`. */
  isStatus: number,
  /** Always 1, which stands for a simple job. */
  jobType: number,
});
export type TransferRequest = ReturnType<typeof readTransfer>;

/** A request is returned when its receiver refuses it or its sender revokes it. */
export const transferStates = { pending: 1, accepted: 2, returned: 0 };

/** The response when an acceptance or a return was carried out. Otherwise it is the state that the request already had. */
export const DECIDED = 1;

export const unknownTeacherText = '未查询到该教师，请检查输入是否有误！';
export const beingTransferredText = '当前作业订单正在转让中';

/** Why a job cannot change its teacher because of its pay, or undefined if nothing has been settled for it. */
export function settlementRefusal(isSettlement: number, move: '指定' | '转让'): string | undefined {
  if (isSettlement === 2) return `当前作业订单正在结算中，无法${move}，请先联系管理员撤回结算！`;
  return isSettlement === 3 ? `当前作业订单已经结算，无法${move}` : undefined;
}
