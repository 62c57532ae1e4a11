// The answers that the local stand-in for the AI gives, as markdown with TeX formulas.

/** Every answer begins with this, so that nobody takes it for the work of a real model. */
export const sampleNotice = '> 这是本地示例解答，没有连接真实的AI。\n\n';

export interface Solution {
  text: string;
  /** The follow-up questions that are suggested after an answer about mathematics. */
  suggestions: string[];
}

/** One solution for each question of the sample sheet, in the sheet's order. */
export const sheetSolutions: Solution[] = [
  {
    text: String.raw`### 工程问题：先设总量

把工程总量设为 $12$ 与 $18$ 的最小公倍数 $36$，效率就都是整数。

1. **求效率：**甲每天做 $36\div12=3$，乙每天做 $36\div18=2$。
2. **合作 4 天：**完成 $(3+2)\times4=20$，还剩 $36-20=16$。
3. **乙单独做完：**

$$t=\frac{16}{2}=8$$

还需要 **8 天**，选 **C**。`,
    suggestions: ['为什么总量要设成最小公倍数？', '把总量设为 $1$ 该怎么算？'],
  },
  {
    text: String.raw`### 韦达定理：不必解方程

\(a\)、\(b\) 是方程 \(x^2-5x+3=0\) 的两个根，所以

\[a+b=5,\qquad ab=3\]

把所求的式子配成**两根之和**与**两根之积**：

\[a^2+b^2=(a+b)^2-2ab=25-6=19\]

选 **C**。`,
    suggestions: ['$a^3+b^3$ 该怎么求？', '用韦达定理前要先验证判别式吗？'],
  },
  {
    text: String.raw`### 假言命题：只有……才……

“只有 $P$，才 $Q$”写成推理式是 $Q\to P$，所以题干说的是：**参加复试 → 通过初试**。

| 选项 | 判断 |
| --- | --- |
| B | 肯定前件，可以推出 |
| C、D | 把推理方向弄反了 |
| A、E | 题干没有提到 |

小林参加了复试，所以小林通过了初试，选 **B**。`,
    suggestions: [],
  },
];

/** The answer to every other question. */
export const generalSolution: Solution = {
  text: String.raw`### 例题：用均值不等式求最小值

已知 $x>1$，求 $x+\dfrac{4}{x-1}$ 的最小值。

1. **凑出定积：**把 $x$ 写成 $(x-1)+1$。
2. **用不等式：**两项都是正数，所以

$$(x-1)+\frac{4}{x-1}\ge2\sqrt{4}=4$$

当 $x=3$ 时取等号，再加上 $1$，最小值是 **5**。`,
  suggestions: ['等号成立的条件怎么验证？', '如果 $x<1$，结论会怎样？'],
};

/** The AI marks each suggestion at the end of its text. */
export const withSuggestions = ({ text, suggestions }: Solution): string =>
  text + suggestions.map((question) => `\n@question: ${question}<br>`).join('');
