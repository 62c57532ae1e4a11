// The sample student's contracts. They cover all four states and fill more than one page of the list.
import { contractStatus } from '@/features/contracts/contract';
import type { Terms } from '../../system/contracts/contractDocument';
import type { Contract } from '../../system/contracts/contractRecords';
import { timeText } from '../../time';

type Sample = [
  hoursAgo: number,
  courseName: string,
  amount: number,
  status: number,
  more?: Partial<Terms> & { lacksFile?: boolean },
];

const { waiting, signed, void: voided } = contractStatus;

const samples: Sample[] = [
  [8000, '管综入门导学营', 99, signed],
  [7000, '英语二词汇打卡营', 129, signed],
  [6100, '逻辑形式推理专项', 199, voided],
  [5200, '写作素材积累营', 159, signed],
  // A contract that has waited for more than 30 days is shown as expired.
  [4300, '数学应用题专项', 199, waiting],
  [3400, '择校规划一对一', 499, signed],
  [2500, '暑期强化集训营', 1280, voided],
  [1700, '英语二阅读精讲', 299, signed],
  [900, '论说文提分训练营', 399, waiting],
  [600, '历年真题精讲班', 599, signed],
  // The sample notice names this contract.
  [338, '管综数学基础班', 599, waiting],
  [120, '考前模考点评班', 199, signed, { lacksFile: true }],
  [50, '全年督学计划', 2980, waiting, { weeks: 28, confirmsRules: true }],
  [5, '复试模拟面试', 1680, waiting, { confirmsRules: true }],
];

export const sampleContracts = (now: Date, newFileName: () => string): Contract[] =>
  samples.map(([hoursAgo, courseName, amount, status, { lacksFile, ...terms } = {}], index) => ({
    id: index + 1,
    userOpenid: 'qrv100001',
    orderSn: `sample-${index + 1}`,
    terms: { courseName, studentName: '林知夏', amount, weeks: 0, confirmsRules: false, ...terms },
    createTime: timeText(new Date(now.getTime() - hoursAgo * 3_600_000)),
    status,
    unsignedFile: newFileName(),
    signedFile: status === signed && !lacksFile ? newFileName() : '',
  }));
