// The document of a course contract: its wording, the places of its fields, and the PDF before and after signing.
import type { ContractField } from '@/features/contracts/contract';
import { refundTerms } from '@/features/orders/courseItem';
import { pdf, type Paragraph, type Placed } from '../../files/pdf';

/** What differs from one contract's document to the next. */
export interface Terms {
  courseName: string;
  studentName: string;
  /** The amount that was paid, in yuan. */
  amount: number;
  /** The number of weekly timetables that are attached. Each takes one page. */
  weeks: number;
  /** Whether the student also signs on the first page, to confirm that she has read the rules on refunds. */
  confirmsRules: boolean;
}

export const partyA = 'Quorvi考研';

export const titleOf = ({ courseName }: Terms) => `${courseName}课程服务协议`;

const sampleNote: Paragraph = {
  text: [{ text: '本文件为演示样本，不具有法律效力。', colour: [207, 46, 46] }],
  gap: 4,
};

const clause = (title: string, ...texts: string[]): Paragraph[] => [
  { text: title, size: 13, gap: 14 },
  ...texts.map((text) => ({ text, size: 11, gap: 2 })),
];

const firstPage = (terms: Terms): Paragraph[] => [
  { text: '课程服务协议', size: 22 },
  sampleNote,
  { text: `甲方（服务方）：${partyA}`, size: 11, gap: 14 },
  { text: `乙方（学员）：${terms.studentName}`, size: 11 },
  ...clause(
    '第一条　服务内容',
    `甲方向乙方提供《${terms.courseName}》在线课程，包括录播、直播、讲义和课后练习。`,
  ),
  ...clause('第二条　费用', `乙方已支付课程费用人民币 ${terms.amount.toFixed(2)} 元，甲方不再另行收费。`),
  ...clause(
    '第三条　双方的责任',
    '甲方按课程安排授课；安排有变时，甲方提前通知乙方，并提供回放。',
    '课程仅供乙方本人学习。乙方不得转让账号，不得录制或传播课程内容。',
  ),
  ...clause(
    '第四条　退费',
    `乙方${refundTerms}退款成功后，课程随即关闭。`,
    '通过苹果内购付款的，由乙方向 Apple 申请退款。',
  ),
  ...clause('第五条　个人信息', '甲方仅为提供课程服务而使用乙方的个人信息和学习记录。'),
];

const weekdays = ['周一', '周二', '周三', '周四', '周五', '周六', '周日'];
const activities = [
  '观看本周课程',
  '完成课后练习',
  '整理笔记',
  '专题训练',
  '订正错题',
  '限时测验',
  '复盘本周所学',
];

const timetable = (week: number): Paragraph[] => [
  { text: `附件 ${week}　第 ${week} 周学习安排`, size: 16, onNewPage: true },
  ...weekdays.flatMap((weekday, index) => clause(weekday, `${activities[index] ?? ''}，约两小时。`)),
];

const lastPage = (terms: Terms): Paragraph[] => [
  { text: '签署页', size: 16, onNewPage: true },
  sampleNote,
  {
    text: `双方已阅读并同意《${titleOf(terms)}》的全部条款。本协议自乙方签名之日起生效。`,
    size: 11,
    gap: 14,
  },
];

type Line = [page: number, y: number, label: string, type: string];

function linesOf({ weeks, confirmsRules }: Terms): Line[] {
  const last = weeks + 2;
  const confirmation: Line[] = [
    [1, 0.74, '已读退费规则：', 'signature'],
    [1, 0.82, '确认日期：', 'date'],
  ];
  return [
    ...(confirmsRules ? confirmation : []),
    [last, 0.24, '甲方（签章）：', 'signatureAuto'],
    [last, 0.33, '乙方（签名）：', 'signature'],
    [last, 0.42, '签署日期：', 'date'],
  ];
}

/** The boxes have about the proportions of the signature pad, so that a signature is hardly distorted. */
const boxOf = ([page, y]: Line) => ({ page, x: 0.25, y, width: 0.36, height: 0.09 });

export const fieldsOf = (terms: Terms): ContractField[] =>
  linesOf(terms).map((line, index) => ({ id: index + 1, ...boxOf(line), type: line[3], value: '' }));

/** Makes the PDF. Without `entries`, the fields stay empty. */
export function printContract(terms: Terms, entries: Placed[] = []): Uint8Array<ArrayBuffer> {
  const timetables = Array.from({ length: terms.weeks }, (_, index) => timetable(index + 1));
  const labels = linesOf(terms).map((line) => ({ ...boxOf(line), x: 0.094, text: line[2] }));
  return pdf([...firstPage(terms), ...timetables.flat(), ...lastPage(terms)], [...labels, ...entries]);
}
