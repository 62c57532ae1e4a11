// 管综数学
import { questionBank, sufficiency } from './question';

/**
 * Condition (2) fails because the difference stays open: the sum is 2 * (6 + d), which is 12 for d
 * = 0 and 16 for d = 2. The options are the shared sufficiency list, so the answer letter depends
 * on its order.
 */
export const math = questionBank(
  {
    等差数列: {
      chapter: '数列',
      section: '等差数列与等比数列',
      frequent: true,
      knowledge: String.raw`<p>通项 $a_n=a_1+(n-1)d$，前 $n$ 项和 $S_n=\dfrac{n(a_1+a_n)}{2}$。</p><p>若 $m+n=p+q$，则 $a_m+a_n=a_p+a_q$。</p>`,
    },
  },
  [
    {
      examPoint: '等差数列',
      question: String.raw`<p>已知 $\{a_n\}$ 为等差数列。则 $a_1+a_9=16$。</p><p>（1）$a_5=8$；</p><p>（2）$a_4=6$。</p>`,
      options: sufficiency,
      answer: 'A',
      analysis: String.raw`<p>由等差中项，$a_1+a_9=2a_5$。条件（1）给出 $2a_5=16$，充分；条件（2）只给出一项，公差不定，$a_5$ 不能确定，不充分。选 A。</p>`,
      source: 'Quorvi原创 数学基础卷（一）',
      comments: [{ by: '上岸选手阿泽', text: '看到下标之和相等，先想等差中项。' }],
    },
  ],
);
