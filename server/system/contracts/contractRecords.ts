// The contracts as the service keeps them, and the two steps that the store takes when a course is paid or refunded.
import { contractStatus } from '@/features/contracts/contract';
import { DateAddDay, readDate } from '@/utils/dateUtils';
import { accounts } from '../../accounts';
import type { Call } from '../../call';
import { randomName } from '../../files/downloads';
import { kind, type Stored } from '../../records';
import { sampleContracts } from '../../samples/store/contracts';
import type { StoredOrder } from '../../store/orderRecords';
import { timeText } from '../../time';
import { notify } from '../notices';
import type { Terms } from './contractDocument';

export interface Contract extends Stored {
  userOpenid: string;
  /** The order with which the course was bought. */
  orderSn: string;
  terms: Terms;
  createTime: string;
  /** A contract is never stored as expired; `statusOf` works that out. */
  status: number;
  /** The PDFs are fetched without a token, so their names are random. */
  unsignedFile: string;
  /** It is empty until the signed PDF exists. */
  signedFile: string;
}

/** A signed PDF is a file that is kept as it was made, so a later change of the wording leaves it alone. */
interface SignedDocument extends Stored {
  userOpenid: string;
  name: string;
  /** The file in Base64, as earlier builds stored it. */
  content?: string;
}

export const randomFileName = () => randomName('.pdf');

export const contracts = kind<Contract>('contract', (now) => sampleContracts(now, randomFileName), [
  'userOpenid',
  'orderSn',
]);

/** The samples have none: their PDF is made when somebody opens it. */
export const signedDocuments = kind<SignedDocument>('signedContract', undefined, ['name']);

const daysToSign = 30;

export function statusOf({ status, createTime }: Contract, now: Date): number {
  const hasExpired = status === contractStatus.waiting && DateAddDay(readDate(createTime), daysToSign) <= now;
  return hasExpired ? contractStatus.expired : status;
}

/** Makes the contract of a paid course or package and tells the buyer. An order gets only one contract. */
export function issueContract(call: Call, order: StoredOrder): void {
  const { userOpenid, orderSn } = order;
  if (call.records(contracts).find({ orderSn })) return;
  const courseName = order.orderItemDaoList[0]?.productName ?? '';
  const studentName = call.records(accounts).find({ userOpenid })?.nickName ?? '';
  const createTime = timeText(call.now);
  call.records(contracts).add({
    userOpenid,
    orderSn,
    terms: { courseName, studentName, amount: order.payAmount, weeks: 0, confirmsRules: false },
    createTime,
    status: contractStatus.waiting,
    unsignedFile: randomFileName(),
    signedFile: '',
  });
  notify(call, userOpenid, {
    type: 9,
    msgTitle: '合同签署通知',
    msg: `“${courseName}”的课程服务协议已生成，请查看并签署。`,
  });
}

/** Voids the contract of a refunded order if it is still waiting. A signed or expired contract stays as it is. */
export function withdrawContract(call: Call, { orderSn }: StoredOrder): void {
  const contract = call.records(contracts).find({ orderSn });
  if (contract && statusOf(contract, call.now) === contractStatus.waiting)
    call.records(contracts).change(contract.id, { status: contractStatus.void });
}
