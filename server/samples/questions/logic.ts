// 管综逻辑
import { questionBank } from './question';

/**
 * The examPoint repeats the key of the knowledge entry, so both change together. String.raw
 * matters for these formulas: in a plain string the start of \rightarrow would become a carriage
 * return and that of \neg a line break.
 */
export const logic = questionBank(
  {
    充分条件与必要条件: {
      chapter: '形式逻辑',
      section: '假言命题',
      frequent: true,
      knowledge: String.raw`<p>“如果 $P$，那么 $Q$”记作 $P\rightarrow Q$：$P$ 是 $Q$ 的充分条件，$Q$ 是 $P$ 的必要条件。</p><p>它与逆否命题 $\neg Q\rightarrow\neg P$ 等价；由 $Q$ 推不出 $P$，由 $\neg P$ 也推不出 $\neg Q$。</p>`,
    },
  },
  [
    {
      examPoint: '充分条件与必要条件',
      question: String.raw`<p>某图书馆规定：只有办理了借阅证的读者，才能把书带出馆外。小秦把一本书合规地带出了馆外。</p><p>根据以上信息，可以得出以下哪项？</p>`,
      options: [
        '小秦经常去图书馆。',
        '小秦办理了借阅证。',
        '没有带书出馆的读者都没有借阅证。',
        '凡是办理了借阅证的读者都会带书出馆。',
        '小秦没有办理借阅证。',
      ],
      answer: 'B',
      analysis: String.raw`<p>“只有办证，才能带出”即：带出 $\rightarrow$ 办证。小秦带出了书，肯定前件，得到他办理了借阅证，选 B。</p><p>C、D 两项把必要条件当成了充分条件。</p>`,
      source: 'Quorvi原创 逻辑基础卷（一）',
      comments: [
        {
          by: '早起背书的小鹿',
          text: '“只有……才……”箭头从后往前画，记住这一点就不会错。',
          replies: [{ by: '许念安', text: '终于分清了，谢谢！' }],
        },
      ],
    },
  ],
);
