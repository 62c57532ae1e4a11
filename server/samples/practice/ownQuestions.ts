// Two questions that the sample student has photographed from a workbook.
import { DateAddDay } from '@/utils/dateUtils';
import type { OwnQuestion } from '../../exam/books/ownQuestionRecords';
import { atTime, timeText } from '../../time';

/**
 * Both questions spread these fields first and then add their own, so a field repeated in a
 * question would win over the one here. The annex object is shared by both records, and a change
 * made to it in place would show in each.
 */
const common = {
  userOpenid: 'qrv100001',
  recordOpenid: 'qrv100001',
  recordPerson: '林知夏',
  courseType: '管理类联考',
  queType: '单选题',
  annex: { questionImg: '', analysisImg: [] },
  existQue: true,
};

/**
 * The creation times are counted back from now, so the questions stay six and three days old. The
 * formulas with commands use String.raw, which keeps the backslashes that a plain string would
 * drop.
 */
export const sampleOwnQuestions = (now: Date): OwnQuestion[] => [
  {
    ...common,
    id: 1,
    subject: '数学',
    score: 3,
    chapter: '数列',
    section: '等差数列与等比数列',
    examPoints: '等差数列',
    question: String.raw`在等差数列 $\{a_n\}$ 中，$a_3+a_9=20$，则它的前 11 项和 $S_{11}$ 为`,
    selectA: '$100$',
    selectB: '$105$',
    selectC: '$110$',
    selectD: '$120$',
    selectE: '$220$',
    rightAnswer: 'C',
    analysis: String.raw`下标和相等，则 $a_1+a_{11}=a_3+a_9=20$，所以 $S_{11}=\dfrac{11\times 20}{2}=110$。`,
    createTime: timeText(atTime(DateAddDay(now, -6), 20, 12)),
  },
  {
    ...common,
    id: 2,
    subject: '逻辑',
    score: 2,
    chapter: '形式逻辑',
    section: '假言命题',
    examPoints: '充分条件与必要条件',
    question: '教练说：“如果明天不下雨，我们就去爬山。”以下哪种情况出现，说明教练的话为假？',
    selectA: '明天下雨，他们没去爬山',
    selectB: '明天下雨，他们去爬山了',
    selectC: '明天没下雨，他们去爬山了',
    selectD: '明天没下雨，他们没去爬山',
    selectE: '无论哪种情况，教练的话都不为假',
    rightAnswer: 'D',
    analysis: '“如果 P，就 Q”只在 P 真而 Q 假时为假，也就是没下雨却没去爬山。',
    createTime: timeText(atTime(DateAddDay(now, -3), 21, 40)),
  },
];
