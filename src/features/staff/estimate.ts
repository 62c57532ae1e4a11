// A student's estimate of their examination score, as the app and the service share it.
import { number, shape, text } from '@/api/read';

export const readEstimate = shape({
  id: number,
  userOpenid: text,
  school: text,
  speciality: text,
  guessScore: number,
  /** The place among the estimates for the same school and major. */
  scoreRank: number,
  /** How often the student has estimated the comprehensive paper and the English paper. */
  multipleNum: number,
  englishNum: number,
  remark: text,
  /** The member of staff who changed the estimate last. */
  handleOpenid: text,
  /** The version of the school, the major and the remark. */
  version: text,
});
export type Estimate = ReturnType<typeof readEstimate>;

export const majors = ['会计', '审计', '图书情报', '工业工程与管理', '物流工程与管理'];
