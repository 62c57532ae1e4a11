// The exercises of the lessons. Each consists of the bank's questions about the exam points that its lesson teaches.
import { banks, economicsBank, writingBank, type Question } from '../../exam/banks/banks';

/**
 * The exam points of each course's lessons, separated by "|". An entry such as "论说文 2" stands for only the second
 * question about that point.
 */
export const examPoints: Record<number, Record<string, string>> = {
  102: {
    绝对值三角不等式: '绝对值',
    韦达定理: '一元二次方程',
    等差数列: '等差数列',
    等比数列: '等比数列',
    古典概型: '古典概率',
  },
  103: {
    并且与或者: '联言与选言推理',
    '如果……那么': '充分条件与必要条件',
    所有与有些: '直言命题的真假关系',
    怎样削弱: '削弱论证',
    怎样支持: '加强论证',
    隐含的假设: '论证的假设',
  },
  104: {
    以偏概全: '常见谬误|论证有效性分析 1',
    强加因果: '削弱因果关系|论证有效性分析 2',
    范文精讲: '论证有效性分析 3',
  },
  201: {
    整除与余数: '整数与余数',
    比与比例: '比与比例',
    绝对值的几何意义: '绝对值',
    乘法公式与因式分解: '因式定理',
    一元二次方程: '一元二次方程',
    一元二次不等式: '不等式',
    等差数列: '等差数列',
    等比数列: '等比数列',
    三角形: '三角形',
    四边形与圆: '四边形与圆',
    '长方体、柱体与球': '立体图形',
    直线与圆的位置关系: '直线与圆',
    排列与组合: '排列组合',
    古典概型: '古典概率',
    独立事件: '独立事件',
    平均值与方差: '平均数与方差',
  },
  202: { 工程与行程问题: '工程问题|行程问题', 浓度与利润问题: '浓度与利润', 数列真题: '递推与求和' },
  203: { 假言命题: '假言连锁推理', 三段论: '三段论', 模态命题: '模态命题', 否定代入法: '论证的假设' },
  204: { 真话假话: '真话与假话', 排序题: '排序', 分组题: '分组', 多维匹配题: '对应匹配' },
  205: { 选出四个要点: '常见谬误|论证有效性分析 1', 审题与立意: '论说文 1', 例证与说理: '论说文 2' },
  301: {
    存货: '存货的计量|谨慎性与实质重于形式|可靠性与相关性',
    固定资产: '固定资产折旧',
    收入确认五步法: '收入的确认|权责发生制',
    成本性态: '固定成本与变动成本',
    本量利分析: '盈亏平衡分析',
    业绩评价: '成本差异分析',
  },
  401: {
    会计要素: '会计职能',
    借贷记账法: '借贷记账法',
    货币资金: '货币资金',
    存货: '发出存货的计价',
    应付职工薪酬: '职工薪酬',
  },
  402: { 票据: '支票', 劳动合同: '劳动合同的订立' },
  405: { 购入原材料: '借贷记账法', 领用材料: '发出存货的计价' },
};

const questions = [...banks.filter((bank) => bank !== economicsBank), writingBank].flatMap(
  (bank) => bank.questions,
);

function questionsOn(point: string): Question[] {
  const [name, place] = point.split(' ');
  const all = questions.filter((question) => question.examPoints === name);
  return place ? all.slice(Number(place) - 1, Number(place)) : all;
}

const lessonPoints = Object.values(examPoints).flatMap((lessons) => Object.values(lessons));
let inExercises: Set<number> | undefined;

/** Whether the question belongs to a lesson's exercise. */
export function isInExercise(queId: number): boolean {
  inExercises ??= new Set(
    lessonPoints.flatMap((points) => points.split('|').flatMap(questionsOn)).map(({ id }) => id),
  );
  return inExercises.has(queId);
}

/** Returns the questions of a lesson's exercise. The list is empty if the lesson has none. */
export const exerciseOf = (courseId: number, lessonName: string): Question[] =>
  examPoints[courseId]?.[lessonName]?.split('|').flatMap(questionsOn) ?? [];
