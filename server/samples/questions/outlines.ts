// The subjects whose questions are still to be written: chapters, their sections, and how many questions each has.
import { questionBank, type QuestionBank, type SampleQuestion } from './question';

/**
 * Chapter, then section, then the number of questions in that section.
 */
type Outline = Record<string, Record<string, number>>;

/**
 * The types repeat in this order within each section, starting again at the first. A section of 8
 * questions therefore ends with 单选题 and 多选题, and one of 5 has no 简答题. Listing 单选题 twice makes it
 * more frequent.
 */
const interviewTypes = ['单选题', '多选题', '判断题', '名词解释题', '单选题', '简答题'];
/**
 * The fifth type appears only in sections with at least five questions.
 */
const certificateTypes = ['单选题', '多选题', '单选题', '判断题', '不定项选择题'];

/**
 * Turns the nested counts into the two arguments of questionBank: the exam points by name, and a
 * flat list of questions that refer to them. Each section serves as one exam point.
 */
function outlined(outline: Outline, types: string[]): QuestionBank {
  // The chapters and sections keep the order in which the outline writes them, and the questions
  // below follow that order too. This holds for names that are not whole numbers, since an object
  // lists such keys first.
  const sections = Object.entries(outline).flatMap(([chapter, counts]) =>
    Object.entries(counts).map(([section, count]) => ({ chapter, section, count })),
  );
  // A section's count decides how many questions it yields: the chapter 总论 of 财务会计 gives 6 + 6 + 8
  // = 20. The type depends on the index inside the section, not on the place in the whole bank.
  const questions = sections.flatMap(({ section, count }) =>
    Array.from({ length: count }, (_, index): SampleQuestion => ({
      examPoint: section,
      type: types[index % types.length],
      question: '',
      options: ['', '', '', '', ''],
      answer: 'A',
      analysis: '',
      source: '',
    })),
  );
  // The section name alone is the key, and it equals the examPoint of the questions. Names must
  // therefore be unique within a subject, even across chapters. Of two equal names only the later
  // entry would remain, and the questions of both would point to its chapter.
  const point = ({ chapter, section }: (typeof sections)[number]) =>
    [section, { chapter, section, knowledge: '' }] as const;
  return questionBank(Object.fromEntries(sections.map(point)), questions);
}

/**
 * The two helpers differ only in the cycle of types, so an outline picks its mix by the one it is
 * passed to.
 */
const interview = (outline: Outline) => outlined(outline, interviewTypes);
const certificate = (outline: Outline) => outlined(outline, certificateTypes);

/**
 * The outer key is the examination and the inner one the subject. The banks are built once, when
 * the module loads. Section names may recur in different subjects, because each subject is a bank
 * of its own.
 */
export const outlines: Record<string, Record<string, QuestionBank>> = {
  考研复试: {
    财务会计: interview({
      总论: { 会计假设与会计基础: 6, 会计信息质量要求: 6, 会计要素及其确认: 8 },
      金融资产: { 货币资金: 5, 应收款项: 7, 金融资产的分类与计量: 9 },
      存货与长期资产: { 存货: 8, 固定资产: 9, 无形资产: 6, 长期股权投资: 10 },
      负债与所有者权益: { 流动负债: 6, 应付债券: 6, 所有者权益: 7 },
      收入与利润: { 收入的五步法: 9, 费用与利润: 6 },
      财务报告: { 资产负债表与利润表: 7, 现金流量表: 8 },
    }),
    财务管理: interview({
      财务管理基础: { 财务管理目标: 6, 货币时间价值: 9, 风险与收益: 8 },
      筹资管理: { 筹资方式: 7, 资本成本: 9, 资本结构: 8 },
      投资管理: { 项目现金流量: 8, 投资决策指标: 10, 证券估值: 7 },
      营运资金管理: { 现金与应收账款: 7, 存货控制: 6 },
      股利分配: { 股利理论: 5, 股利政策: 6 },
    }),
    审计: interview({
      审计概述: { 审计目标与要素: 6, 职业道德与独立性: 7 },
      审计计划: { 重要性: 6, 审计风险模型: 8 },
      审计证据: { 审计程序: 8, 函证与监盘: 7, 审计抽样: 6 },
      风险评估与应对: { 了解内部控制: 7, 控制测试: 6, 实质性程序: 7 },
      审计报告: { 审计意见类型: 8, 关键审计事项: 5 },
    }),
    成本与管理会计: interview({
      成本计算: { 要素费用的归集与分配: 8, 完工产品与在产品: 7, 成本计算方法: 9 },
      本量利分析: { 成本性态: 6, 保本与保利: 8 },
      短期经营决策: { 相关成本: 6, 生产与定价决策: 8 },
      预算与控制: { 全面预算: 7, 标准成本差异: 9, 责任会计: 6 },
    }),
  },
  初级会计: {
    初级实务: certificate({
      概述: { 会计职能与目标: 8, 会计科目与借贷记账: 12 },
      流动资产: { 现金与银行存款: 8, 应收及预付款项: 9, 存货核算: 12 },
      非流动资产: { 固定资产折旧: 11, 无形资产摊销: 7 },
      负债: { 应付职工薪酬: 9, 应交税费: 10 },
      收入费用和利润: { 收入确认: 9, 期间费用: 7, 利润结转: 8 },
      财务报告: { 资产负债表: 7, 利润表: 6 },
    }),
    初级经济法: certificate({
      总论: { 法律基础: 8, 法律主体与责任: 8 },
      会计法律制度: { 会计核算与监督: 8, 会计机构和人员: 7 },
      支付结算法律制度: { 银行结算账户: 9, 票据: 12 },
      税收法律制度: { 增值税: 12, 消费税: 8, 企业所得税: 10, 个人所得税: 10 },
      劳动合同与社会保险: { 劳动合同: 10, 社会保险: 7 },
    }),
  },
  中级会计: {
    中级实务: certificate({
      存货与固定资产: { 存货期末计量: 8, 固定资产后续支出: 8 },
      长期股权投资: { 初始计量: 8, 成本法与权益法: 11 },
      资产减值: { 资产组减值: 8, 商誉减值: 6 },
      金融工具: { 金融资产重分类: 8, 金融负债与权益工具: 7 },
      收入: { 识别履约义务: 9, 特定交易: 10 },
      所得税: { 暂时性差异: 9, 递延所得税: 9 },
      合并财务报表: { 合并范围: 6, 内部交易抵销: 11 },
    }),
    中级财务管理: certificate({
      预算管理: { 预算编制方法: 7, 现金预算: 7 },
      筹资管理: { 债务筹资: 8, 资本成本计算: 9, 杠杆效应: 8 },
      投资管理: { 净现值与内含收益率: 11, 证券投资: 8 },
      营运资金管理: { 最佳现金持有量: 7, 信用政策: 7 },
      财务分析与评价: { 基本财务比率: 10, 上市公司分析: 7 },
    }),
    中级经济法: certificate({
      公司法律制度: { 公司设立: 8, 公司治理: 10, 股份发行与转让: 8 },
      合伙企业法律制度: { 普通合伙: 8, 有限合伙: 7 },
      物权法律制度: { 所有权: 8, 担保物权: 10 },
      合同法律制度: { 合同的订立与效力: 9, 违约责任: 7, 典型合同: 10 },
    }),
  },
  税务师: {
    税法一: certificate({
      税法基本原理: { 税法原则: 7, 税收法律关系: 6 },
      增值税: { 征税范围与税率: 10, 进项税额抵扣: 12, 出口退税: 8 },
      消费税: { 应税消费品: 8, 消费税计算: 10 },
      资源税与环境保护税: { 资源税: 7, 环境保护税: 6 },
      土地增值税: { 扣除项目: 8, 清算: 7 },
    }),
    税法二: certificate({
      企业所得税: { 应纳税所得额: 12, 税收优惠: 9, 特别纳税调整: 7 },
      个人所得税: { 综合所得: 11, 经营所得: 8, 其他所得: 7 },
      国际税收: { 税收协定: 7, 境外所得抵免: 7 },
      财产和行为税: { 印花税: 7, 房产税: 7, 契税: 6 },
    }),
    财务与会计: certificate({
      财务管理: { 财务估值: 8, 筹资与投资: 10, 财务分析: 8 },
      资产核算: { 存货与减值: 9, 固定资产与无形资产: 10, 金融资产: 8 },
      负债与权益核算: { 借款费用: 7, 应付债券核算: 7 },
      损益核算: { 收入与费用: 9, 所得税费用: 8 },
      财务报告: { 现金流量表编制: 7, 会计差错更正: 7 },
    }),
    涉税服务相关法律: certificate({
      行政法律制度: { 行政许可: 8, 行政处罚: 8, 行政复议: 9, 行政诉讼: 9 },
      民商法律制度: { 民事法律行为: 8, 物权与债权: 10, 公司与破产: 10 },
      刑事法律制度: { 涉税犯罪: 8, 刑事诉讼: 6 },
    }),
  },
};
