// The shop's products. Their pictures are drawn in public/static/sample/goods.
import type { StoreProduct } from '@/features/orders/product';
import type { CreditCounts } from '@/features/essays/credits';
import type { StoredProduct } from '../../store/goods';

/**
 * Keeps the order of the names, and no names give an empty list. `pictures('math', 'pages')` gives
 * two entries, the first with the url `/static/sample/goods/math.svg`.
 */
const pictures = (...names: string[]) => names.map((name) => ({ url: `/static/sample/goods/${name}.svg` }));

/**
 * The fee stands both in the shown name and in `postage`, so change the two together. Several
 * drafts share each of these objects.
 */
const byCourier = { templateName: '快递 ¥8', remark: '付款后 48 小时内发货，节假日顺延', postage: 8 };
const smallParcel = { templateName: '快递 ¥6', remark: '付款后 48 小时内发货，硬纸板加固包装', postage: 6 };
/**
 * Free postage is still an object with `postage: 0`. Goods with it count as physical, because only
 * a missing `deliveryDao` makes a product virtual.
 */
const postFree = { templateName: '全国包邮', remark: '工作日 16:00 前付款，当天发货', postage: 0 };

/**
 * Joins the three parts into one HTML string. The texts go in as they are, so a `<` or `&` in them
 * is read as markup. The facts appear in the order in which they are written, except that keys
 * that are whole numbers would come first.
 */
const details = (introduction: string, facts: Record<string, string>, advice: string) =>
  `<p>${introduction}</p><ul>${Object.entries(facts)
    .map(([name, fact]) => `<li><strong>${name}：</strong>${fact}</li>`)
    .join('')}</ul><p>${advice}</p>`;

/**
 * A tuple is read by position, so a variant with credits but no group price needs `undefined` in
 * the fourth place, as in `['简批 5 次', 65, 9999, undefined, { favourableNum: 5 }]`.
 */
type Variant = [
  name: string,
  price: number,
  stock: number,
  groupPrice?: number,
  essayCredits?: Partial<CreditCounts>,
];

/**
 * Holds what is written by hand. The id, category, type, lowest price and group fields are derived
 * from it in `sampleProducts`.
 */
interface Draft extends Pick<StoreProduct, 'productName' | 'sales' | 'description' | 'deliveryDao'> {
  /**
   * The first name also serves as the picture of each variant. An empty list leaves both the
   * product and its variants without one.
   */
  pictures: string[];
  /**
   * Needs at least one entry, since the lowest price of an empty list would be Infinity.
   */
  variants: Variant[];
  /**
   * How many buyers make a group. Leave it out for goods that are not sold to groups.
   */
  groupOf?: number;
}

/**
 * The position decides the id: the essay credits are seventh and get id 7. Add new goods at the
 * end, or the ids of those that follow will shift.
 */
const drafts: Draft[] = [
  {
    productName: '管综数学考点精讲',
    sales: 2386,
    pictures: ['math', 'pages'],
    variants: [
      ['数学精讲 单册', 59.8, 320],
      ['数学精讲 + 习题册', 89, 150],
    ],
    deliveryDao: byCourier,
    description: details(
      '按考试大纲把算术、代数、几何和数据分析拆成 86 个考点。每个考点先讲清概念，再用三道由易到难的例题带你走一遍。',
      { 规格: '16 开，368 页，双色印刷', 装订: '锁线胶装，可 180° 平摊', 习题册: '620 题，答案单独成册' },
      '适合第一轮复习。建议每天两个考点，六周过完一遍。',
    ),
  },
  {
    productName: '逻辑历年真题分类详解',
    sales: 1742,
    pictures: ['logic', 'pages'],
    variants: [
      ['逻辑真题 平装版', 49, 0],
      ['逻辑真题 活页版', 56, 85],
    ],
    deliveryDao: byCourier,
    description: details(
      '近十五年真题按形式推理、论证推理和综合推理重新编排。每道题都写明正确选项为什么对，其余四项错在哪里。',
      { 规格: '16 开，412 页', 题量: '450 道真题，附题型索引', 活页版: '26 孔，含活页夹，可按专题拆分携带' },
      '建议学完基础知识后使用，先按专题做，再按年份限时做。',
    ),
  },
  {
    productName: '考研英语（二）核心词汇卡',
    sales: 3105,
    pictures: ['cards'],
    variants: [
      ['高频 800 词卡', 39.9, 260, 29.9],
      ['全套 2000 词卡', 79.9, 120, 59.9],
    ],
    groupOf: 2,
    deliveryDao: postFree,
    description: details(
      '按真题中出现的次数排序。正面是单词和音标，背面是常考词义和一句真题原句，通勤路上也能背。',
      { 尺寸: '90 × 55 毫米，圆角', 纸张: '250 克哑光卡纸，可书写', 附件: '开合卡环 4 个，收纳盒 1 个' },
      '两人成团即享拼团价，成团后发货。',
    ),
  },
  {
    productName: '管综冲刺模拟 6 套卷',
    sales: 968,
    pictures: ['papers', 'pages'],
    variants: [
      ['模拟 6 套卷', 45, 200, 35],
      ['模拟 6 套卷 + 答题卡', 55, 140, 42],
    ],
    groupOf: 3,
    deliveryDao: smallParcel,
    description: details(
      '题量、分值和版式都与正式试卷一致。前三套贴近真题难度，后三套略难，用来练习取舍和时间分配。',
      { 内容: '试卷 6 套，解析 1 册', 写作: '每题附范文和评分要点', 答题卡: 'A3 双面，12 张' },
      '建议考前六周开始，每周一套，上午 8:30 准时开做。三人成团即享拼团价。',
    ),
  },
  {
    productName: '备考静音计时器',
    sales: 514,
    pictures: ['timer'],
    variants: [['暖黄色计时器', 36, 1]],
    deliveryDao: smallParcel,
    description: details(
      '按键无声，到时只闪灯，在图书馆和自习室都能用。可以正计时、倒计时，也能显示距离考试还有多少天。',
      { 计时: '最长 199 分 59 秒', 电源: '7 号电池 2 节（已附）', 保修: '一年内非人为损坏免费换新' },
      '正式考场不能携带计时器，请仅在平时练习时使用。',
    ),
  },
  {
    productName: '百日学习计划本',
    sales: 1290,
    pictures: ['planner', 'pages'],
    variants: [
      ['计划本 1 本', 19.9, 500],
      ['计划本 3 本装', 49.9, 180],
    ],
    deliveryDao: postFree,
    description: details(
      '一天一页：左边列任务，右边记下实际用时和错题。每七天有一页周复盘，看看时间都花在了哪里。',
      { 规格: 'A5，128 页', 纸张: '100 克米色纸，中性笔不透', 日期: '自行填写，哪天开始都可以' },
      '随本附赠一张百日打卡表和一页科目贴纸。',
    ),
  },
  {
    productName: '作文批改次数',
    sales: 4621,
    pictures: ['essay'],
    variants: [
      ['简批 1 次', 15, 9999, undefined, { favourableNum: 1 }],
      ['简批 5 次', 65, 9999, undefined, { favourableNum: 5 }],
      ['中文精批 1 次', 39, 9999, undefined, { chineseNum: 1 }],
      ['英文精批 1 次', 39, 9999, undefined, { englishNum: 1 }],
    ],
    deliveryDao: undefined,
    description: details(
      '由写作老师人工批改，适用于论证有效性分析、论说文和英语作文。',
      { 简批: '评分、总评和主要问题', 精批: '逐段批注，给出修改示范', 有效期: '长期有效' },
      '本商品为虚拟商品，不寄送实物。付款后次数立即到账，可在“写作批改”页提交作文。',
    ),
  },
  {
    productName: '管综写作答题纸',
    sales: 207,
    pictures: [],
    variants: [['答题纸 50 张', 12.5, 400]],
    deliveryDao: smallParcel,
    description: details(
      '格子大小和行数与正式答题卡相同，每 100 字有一个标记，方便练习控制篇幅。',
      { 规格: 'A3 双面，50 张', 纸张: '100 克双胶纸' },
      '一张可写一篇论证有效性分析和一篇论说文。',
    ),
  },
];

/**
 * `productPrice` is the lowest ordinary price and ignores group prices: the word cards show 39.9,
 * not 29.9. A variant without a group price takes its own price as `discountPrice`, also where
 * `undefined` is written, so five short reviews stay at 65. `isPt` is the text 'true' or 'false',
 * not a boolean, and `ptCount` is 0 without a group. The draft's `pictures` is renamed to `names`
 * because it would otherwise hide the function of that name.
 */
export const sampleProducts = drafts.map(
  ({ pictures: names, variants, groupOf, ...rest }, index): StoredProduct => ({
    ...rest,
    id: index + 1,
    categoryId: rest.deliveryDao ? 1 : 2,
    productType: rest.deliveryDao ? '实物商品' : '虚拟商品',
    productPrice: Math.min(...variants.map(([, price]) => price)),
    productImage: pictures(...names),
    isPt: String(groupOf !== undefined),
    ptCount: groupOf ?? 0,
    attrList: variants.map(
      ([attrName, productPrice, productStock, discountPrice = productPrice, essayCredits]) => ({
        essayCredits,
        attrName,
        attrImage: pictures(...names.slice(0, 1)),
        productPrice,
        discountPrice,
        productStock,
      }),
    ),
    companyAddDao: rest.deliveryDao && { addressName: '武汉仓' },
  }),
);
