// 经综数学
import { questionBank } from './question';

/**
 * The question's examPoint repeats the key of the entry above it. At x = 1 the derivative is 2 /
 * (1 + 1) = 1, the third option, hence the answer C.
 */
export const economics = questionBank(
  {
    导数的计算: {
      chapter: '一元函数微分学',
      section: '导数与微分',
      frequent: true,
      knowledge: String.raw`<p>链式法则：若 $y=f(u)$，$u=g(x)$ 都可导，则 $\dfrac{\mathrm{d}y}{\mathrm{d}x}=f'(u)\,g'(x)$。</p>`,
    },
  },
  [
    {
      examPoint: '导数的计算',
      question: String.raw`<p>设 $f(x)=\ln(1+x^2)$，则 $f'(1)=$（　）</p>`,
      options: ['$0$', String.raw`$\dfrac{1}{2}$`, '$1$', String.raw`$\ln 2$`, '$2$'],
      answer: 'C',
      analysis: String.raw`<p>$f'(x)=\dfrac{2x}{1+x^2}$，所以 $f'(1)=1$，选 C。</p>`,
      source: 'Quorvi原创 经综数学基础卷（一）',
    },
  ],
);
