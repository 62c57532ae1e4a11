// The sample essays with their corrections. In a correction, [a|b] strikes "a" out and writes "b" in red.
import { textToMarkup } from '@/features/essays/markup';

/**
 * Keeps each essay as one marked-up source and derives both versions from it, so the student's
 * text and the correction cannot drift apart. `essay` takes the original side of each edit for the
 * handed-in text, and shows both sides in the corrected one. An empty side produces no element at
 * all.
 */
const red = (text: string) => text && `<span style="color: #cf2e2e">${text}</span>`;
/**
 * The first group is the old text and the second the new. Either may be empty: an edit that opens
 * with the bar only inserts. Neither side may contain a closing bracket.
 */
const edit = /\[(.*?)\|(.*?)\]/g;

/**
 * An empty line still becomes a paragraph, which keeps the blank lines of the letter.
 */
const paragraphs = (lines: string[]) => lines.map((line) => `<p>${line}</p>`).join('');

function essay(apprType: string, sysType: string, apprScore: number, lines: string[], review: string[]) {
  // The edits are replaced after `textToMarkup`, so the tags added here do not pass through it.
  // This relies on brackets and bars coming out of it unchanged.
  const withEdits = (line: string) =>
    textToMarkup(line).replace(
      edit,
      (_, old: string, added: string) => (old && `<s>${old}</s>`) + red(added),
    );
  // From "[raised|rose]" `apprContext` keeps "raised", while `updatedContext` strikes it out and
  // adds "rose" in red. In the review, a label of two characters and a full-width colon at the
  // start of a line becomes bold; other lines stay plain.
  return {
    apprType,
    sysType,
    apprScore,
    apprContext: textToMarkup(lines.join('\n').replace(edit, '$1')),
    updatedContext: paragraphs(lines.map(withEdits)),
    apprReview: paragraphs(review.map((line) => line.replace(/^.{2}：/, '<strong>$&</strong>'))),
  };
}

/**
 * Taken from the result of `essay`, so a field added there reaches the sample jobs without a
 * second declaration.
 */
export type SampleEssay = ReturnType<typeof essay>;

export const essays = {
  prepared: essay(
    '199北京',
    '论说文',
    26,
    [
      '早一步，稳一步',
      '　　事情的成败，常常在开始之前就已经有了眉目。准备得早，遇到变化才有余地；准备得稳，走到中途才不慌张。[所以准备很重要。|因此，无论个人还是企业，都应当未雨绸缪。]',
      '　　及早准备，能够降低决策的成本。信息的收集需要时间，方案的比较也需要时间。[很多企业都是这样成功的。|一家提前布局第二供应商的工厂，在原料断供时只需切换订单，而仓促应对的同行却只能高价抢货。]',
      '　　有人说，计划赶不上变化，何必早做打算？[这种想法是完全错误的。|这种看法混淆了准备与预测。]准备并不是断定未来只有一种可能，而是为几种可能都留出退路。变化越快，退路就越可贵。',
      '　　当然，准备不等于迟迟不动。把目标拆成步骤，定期检查，及时修正，才能让准备[发挥出作用|落到实处]。早一步，稳一步，方能行稳致远。',
    ],
    [
      '立意：紧扣材料，中心明确，属于二类卷上。',
      '结构：提出观点、正面论证、回应质疑、给出做法，层次完整。',
      '不足：第二段只有断言，没有论据；反驳时应指出对方错在哪里。',
      '建议：每个分论点配一个具体情境，写完后检查论据能否推出论点。',
    ],
  ),
  bookshop: essay(
    '199北京',
    '论证有效性分析',
    22,
    [
      '实体书店必将消失吗',
      '　　材料通过一系列推理得出“实体书店必将消失”的结论，[我觉得不对|其论证存在多处缺陷，分析如下]。',
      '　　首先，某市三家书店关门，[不能说明|未必能说明]整个行业都在衰落。这三家书店可能恰好选址不当，样本缺乏代表性。',
      '　　其次，网上购书更便宜，并不意味着读者不再需要书店。[|价格只是影响选择的因素之一，]现场翻阅和文化活动同样能够吸引读者。',
      '　　最后，电子书销量增长与纸质书销量下降同时发生，二者[没有|未必存在]因果关系。',
      '　　综上，材料的论据不足以支持其结论。',
    ],
    [
      '找点：找到三处缺陷，均成立；漏掉了“阅读”与“购书”的概念混淆。',
      '表达：质疑要留有余地，多用“未必”，不要写成相反的断言。',
      '建议：按“引用、指错、说理”三步写满四个点。',
    ],
  ),
  chart: essay(
    '英语二',
    '大作文',
    11,
    [
      'The chart shows how students in a university spent their money on books. From 2020 to 2025, the monthly amount [raised|rose] from $5 to $10, while the share of e-books [was doubled|doubled].',
      'There are two reasons for this change. First, online reading is [more and more|increasingly] convenient. Second, students [pay more attention on|pay more attention to] learning outside class.',
      'In my view, the trend will continue, and libraries should offer more digital [resource|resources].',
    ],
    [
      '内容：数据描述准确，三段结构清楚。',
      '语言：注意 rise 与 raise 的区别，以及固定搭配。',
      '建议：第二段每个原因再展开一句。',
    ],
  ),
  letter: essay(
    '英语二',
    '小作文',
    8,
    [
      'Dear Professor Smith,',
      '',
      '    I am writing to [invite you attend|invite you to attend] our reading festival, which will be held in the library at 3 p.m. next Friday. We would be [very happy|honored] if you could give a short talk and join the Q&A session.',
      '    I look forward to [hear|hearing] from you.',
      '',
      'Yours sincerely,',
      'Li Ming',
    ],
    ['格式：称呼、落款完整，语气得体。', '语言：invite sb. to do 和 look forward to doing 需要记牢。'],
  ),
};
