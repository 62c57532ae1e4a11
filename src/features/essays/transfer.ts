// A teacher's request to hand a simple job over to another teacher.
import { number, shape, text } from '@/api/read';
import { settlements } from './pay';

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

/** What all notices about a request have in common. */
export const transferNotice = {
  type: 8,
  msgTitle: '作业转让通知',
  toPage: '/pages/systemBg/jobTransferRecord/jobTransferRecord',
} as const;

/** The receiver is told of a new request, and the sender of the receiver's decision. A revocation has no notice. */
export const transferNoticeTexts = {
  requested: (jobId: number, senderName: string) =>
    `${senderName}教师向您转让了一份作业ID${jobId}的简批作业，是否接受？`,
  accepted: (jobId: number) => `您的作业ID${jobId}的简批作业已转让成功`,
  refused: (jobId: number) =>
    `您转让的简批作业ID${jobId}的请求已被对方拒绝，作业已退回“我的批改”，请按时完成批改`,
};

/** The list in which the reader of a notice finds the request that it is about. */
export function listOfNotice(msg: string) {
  if (msg.endsWith('已转让成功')) return { tab: '我的转出', state: '已转让' } as const;
  if (msg.includes('已被对方拒绝')) return { tab: '我的转出', state: '已退回' } as const;
  return { tab: '我的转入', state: '转让中' } as const;
}

export const unknownTeacherText = '未查询到该教师，请检查输入是否有误！';
export const beingTransferredText = '当前作业订单正在转让中';

/** Why a job cannot change its teacher because of its pay, or undefined if nothing has been settled for it. */
export function settlementRefusal(isSettlement: number, move: '指定' | '转让'): string | undefined {
  if (isSettlement === settlements.underWay)
    return `当前作业订单正在结算中，无法${move}，请先联系管理员撤回结算！`;
  return isSettlement === settlements.settled ? `当前作业订单已经结算，无法${move}` : undefined;
}
