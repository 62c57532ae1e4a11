// What a teacher earns for corrections, the requests to be paid, and the teachers' rankings.
import { finite, listOf, number, record, shape, text } from '@/api/read';
import { addPrecision, mulPrecision } from '@/utils/decimalUtils';

/** The values of `isSettlement`, for what a teacher has earned with an essay. */
export const settlements = { open: 1, underWay: 2, settled: 3 };

/** The corrected essays that have not been paid for. `english_two` is the sum of the long and the short English essays. */
export const readSettleWorkNums = shape({
  simple_chinese: number,
  other_chinese: number,
  english_two_big: number,
  english_two_small: number,
  english_two: number,
});
export type SettleWorkNums = ReturnType<typeof readSettleWorkNums>;

/** What is due to a teacher. `frozen_price` is the part that cannot be withdrawn while withdrawals are limited. */
export const readDue = (data: unknown) => ({
  ...readSettleWorkNums(data),
  frozen_price: number(record(data).frozen_price),
});
export type Due = ReturnType<typeof readDue>;

export const payRates = [
  { count: 'simple_chinese', name: '简批作业', yuan: 5 },
  { count: 'other_chinese', name: '中文作业', yuan: 20 },
  { count: 'english_two_big', name: '英语大作文', yuan: 16 },
  { count: 'english_two_small', name: '英语小作文', yuan: 12 },
] as const;

export const priceOf = (counts: SettleWorkNums): number =>
  payRates.reduce((sum, { count, yuan }) => addPrecision(sum, mulPrecision(counts[count], yuan)), 0);

/** The counts and the amount, under the names that a pay request gives them. */
export const claimFor = (counts: SettleWorkNums) => ({
  chineseNum: counts.other_chinese,
  simpleNum: counts.simple_chinese,
  englishNum: counts.english_two,
  englishBigNum: counts.english_two_big,
  englishSmallNum: counts.english_two_small,
  price: priceOf(counts),
});
export type Claim = ReturnType<typeof claimFor>;

/** While withdrawals are limited, this many fine jobs of each teacher are not paid out. */
export const FROZEN_JOBS = 2;

export interface Payee {
  alipayName: string;
  alipayAccount: string;
}

interface PayRequestFacts extends Payee {
  counts: SettleWorkNums;
  isLimited: boolean;
  isUnderReview: boolean;
}

/** The first reason why a pay request cannot be made, or undefined if it can. */
export function payRefusal({ counts, isLimited, isUnderReview, ...payee }: PayRequestFacts) {
  if (priceOf(counts) === 0) return '没有金额可以提现的';
  if (isLimited && counts.other_chinese + counts.english_two <= FROZEN_JOBS && counts.simple_chinese === 0)
    return '精批作业篇数超过3篇可以提现，其中2篇不能提现，要等考研批改服务结束后统一解除冻结';
  if (isUnderReview) return '还有提现审核中,请审核过后再提交';
  if (!payee.alipayName) return '请输入你的真实姓名';
  return payee.alipayAccount ? undefined : '请输入支付宝账号';
}

/** The values of a pay request's `ifChecked`. */
export const payStates = { underReview: 1, refused: 2, paid: 3 };

export const readPayRecord = shape({
  id: number,
  nickName: text,
  createTime: text,
  price: number,
  ifChecked: number,
});
export type PayRecord = ReturnType<typeof readPayRecord>;

/** A teacher without a corrected job has no place. */
const readOwnRank = shape({ corNum: finite, rank: finite, rankPerStr: text });

const readRankRow = shape({
  rank: number,
  tchName: text,
  corNum: number,
  /** The number of bad ratings. */
  badNUm: number,
  /** 1 in the row of the teacher who asked. */
  ifTchSelf: number,
});
export type RankRow = ReturnType<typeof readRankRow>;

export const readRankInfo = shape({
  simpleOne: readOwnRank,
  fineOne: readOwnRank,
  simpleList: listOf(readRankRow),
  fineList: listOf(readRankRow),
});
export type TeacherRankInfo = ReturnType<typeof readRankInfo>;
