// The test that a new member of the study supervisor takes: a few questions of each subject.

interface Question {
  question: string;
  selectA: string;
  selectB: string;
  selectC: string;
  selectD: string;
  selectE: string;
  /**
   * The letter of the right option, from A to E, not its text.
   */
  rightAnswer: string;
  examPoints: string;
}

/**
 * The exam point and the answer come first, so that the long texts stand last in each call.
 */
function choice(examPoints: string, rightAnswer: string, question: string, options: string): Question {
  // The separator includes its spaces, so no option may contain " | " itself. With fewer than five
  // parts the remaining options become empty strings, and a sixth part is dropped without an
  // error.
  const [selectA = '', selectB = '', selectC = '', selectD = '', selectE = ''] = options.split(' | ');
  return { question, selectA, selectB, selectC, selectD, selectE, rightAnswer, examPoints };
}

/**
 * These are ordinary string literals, unlike the `String.raw` texts of the question banks, so each
 * TeX backslash is doubled: "\\dfrac" becomes \dfrac. The answer letter depends on the order of
 * the options, so both must change together. In the first question 1.2 × 0.8 = 0.96, and 96% is
 * the third option, hence C. In the second, 3² − 2 = 7 is the second option, hence B.
 */
export const placementTest = {
  mathQue: [
    choice(
      '比与比例',
      'C',
      '某商品先提价 20%，再降价 20%，现价是原价的（　）',
      '92% | 94% | 96% | 98% | 100%',
    ),
    choice(
      '因式定理',
      'B',
      '已知 $x+\\dfrac{1}{x}=3$，则 $x^2+\\dfrac{1}{x^2}=$（　）',
      '6 | 7 | 8 | 9 | 11',
    ),
    choice(
      '等差数列',
      'D',
      '等差数列 $\\{a_n\\}$ 中，$a_3+a_7=20$，则前 9 项和 $S_9=$（　）',
      '60 | 70 | 80 | 90 | 100',
    ),
    choice(
      '直线与圆',
      'B',
      '直线 $3x+4y=10$ 与圆 $x^2+y^2=r^2$（$r>0$）相切，则 $r=$（　）',
      '1 | 2 | 3 | 4 | 5',
    ),
    choice(
      '古典概率',
      'D',
      '袋中有 3 个红球和 2 个白球，任取 2 个，恰好一红一白的概率为（　）',
      '$\\dfrac{1}{5}$ | $\\dfrac{2}{5}$ | $\\dfrac{1}{2}$ | $\\dfrac{3}{5}$ | $\\dfrac{4}{5}$',
    ),
    choice(
      '工程问题',
      'A',
      '一项工程，甲单独做需 12 天，乙单独做需 24 天，两人合作需（　）',
      '8 天 | 9 天 | 10 天 | 12 天 | 18 天',
    ),
  ],
  logicQue: [
    choice(
      '三段论',
      'A',
      '所有报名冲刺班的同学都参加了本周的模考，小林没有参加本周的模考。由此可以推出（　）',
      '小林没有报名冲刺班 | 小林报名了冲刺班 | 参加模考的都报名了冲刺班 | 没有报名冲刺班的都没参加模考 | 小林下周会参加模考',
    ),
    choice(
      '充分条件与必要条件',
      'C',
      '只有坚持每日复盘，才能稳定提分。小周稳定提分了。由此可以推出（　）',
      '小周偶尔复盘 | 坚持复盘的人都稳定提分 | 小周坚持每日复盘 | 没有稳定提分的人都没复盘 | 小周做题比别人多',
    ),
    choice(
      '削弱因果关系',
      'D',
      '某自习室调查发现，早起学习的同学平均成绩更高，于是认为早起能够提高成绩。以下哪项最能削弱这一结论？（　）',
      '有些早起的同学成绩一般 | 自习室早上更安静 | 晚上学习的同学也不少 | 成绩好的同学本来就更愿意早起学习 | 早起需要早睡',
    ),
    choice(
      '论证的假设',
      'B',
      '学校延长了图书馆的开放时间，因此同学们的自习时间会增加。上述论证的假设是（　）',
      '图书馆的座位比教室多 | 有同学愿意在延长的时间里去自习 | 图书馆的藏书足够丰富 | 同学们都喜欢图书馆 | 教室晚上不开放',
    ),
    choice(
      '排序',
      'C',
      '甲、乙、丙、丁四人的成绩各不相同：甲高于乙，乙高于丁，丙低于丁。成绩最低的是（　）',
      '甲 | 乙 | 丙 | 丁 | 无法确定',
    ),
    choice(
      '真话与假话',
      'C',
      '甲、乙、丙三人中只有一人得了满分。甲说：“是乙。”乙说：“不是我。”丙说：“不是我。”三句话只有一句为真，得满分的是（　）',
      '甲 | 乙 | 丙 | 甲或乙 | 无法确定',
    ),
  ],
};
