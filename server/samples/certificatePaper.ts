// A short certificate paper, and what the sample student made of it.
import { DateAddDay } from '@/utils/dateUtils';
import { sum } from '../exam/mockMarking';
import type { CertificateAnswer, PaperRecord } from '../exam/paperRecords';
import { grouped } from '../grouped';
import { atTime, durationText, timeText } from '../time';

/**
 * The unit that is marked: either a whole question or one part of a question with several.
 */
interface Asked {
  question: string;
  /**
   * The letters in the answers stand for positions here: A is the first option, so C in the first
   * question means 103. Reordering the options changes which one is right.
   */
  options?: string[];
  /** Absent where the answer is words; the analysis is its reference then. */
  rightAnswer?: string;
  analysis: string;
  /** What the sample student answered. */
  given: string;
}

/**
 * The score covers the whole question, parts included. Whether subproblem is present tells the two
 * shapes apart, and a question with parts has no answer of its own.
 */
type Written = { queType: string; examPoints: string; score: number } & (
  Asked | { question: string; subproblem: Asked[] }
);

/**
 * The order is fixed by the answers: A means 正确 and B means 错误.
 */
const trueOrFalse = ['正确', '错误'];

/**
 * The scores add up to 60. Letters of a multiple answer stand in alphabetical order, in
 * rightAnswer and in given, because they are compared as one text.
 */
const questions: Written[] = [
  {
    queType: '单选题',
    examPoints: '存货的初始计量',
    score: 4,
    question:
      '一般纳税人购入原材料，价款100万元，可抵扣增值税13万元，不含税运费2万元，入库前挑选整理费1万元。材料的入账成本为（　）万元。',
    options: ['100', '102', '103', '116'],
    rightAnswer: 'C',
    given: 'C',
    analysis: '成本＝100＋2＋1＝103（万元），可抵扣的增值税不计入成本。',
  },
  {
    queType: '单选题',
    examPoints: '固定资产折旧',
    score: 4,
    question:
      '设备原价50万元，预计使用5年，预计净残值2万元，按双倍余额递减法计提折旧。第二个折旧年度的折旧额为（　）万元。',
    options: ['9.6', '11.52', '12', '20'],
    rightAnswer: 'C',
    given: 'B',
    analysis: '年折旧率为40%，前期不考虑净残值：(50－20)×40%＝12（万元）。',
  },
  {
    queType: '单选题',
    examPoints: '会计信息质量要求',
    score: 4,
    question: '对发生减值的资产计提减值准备，体现的会计信息质量要求是（　）。',
    options: ['谨慎性', '及时性', '可比性', '重要性'],
    rightAnswer: 'A',
    given: 'A',
    analysis: '谨慎性要求不高估资产或收益，不低估负债或费用。',
  },
  {
    queType: '单选题',
    examPoints: '现金清查',
    score: 4,
    question: '无法查明原因的现金短缺，经批准后应计入（　）。',
    options: ['营业外支出', '管理费用', '财务费用', '其他应收款'],
    rightAnswer: 'B',
    given: 'B',
    analysis: '无法查明原因的短缺计入管理费用，溢余计入营业外收入。',
  },
  {
    queType: '多选题',
    examPoints: '留存收益',
    score: 6,
    question: '下列各项中，属于留存收益的有（　）。',
    options: ['法定盈余公积', '任意盈余公积', '资本公积', '未分配利润'],
    rightAnswer: 'ABD',
    given: 'ABD',
    analysis: '留存收益包括盈余公积和未分配利润。',
  },
  {
    queType: '多选题',
    examPoints: '营业利润的构成',
    score: 6,
    question: '下列各项中，影响营业利润的有（　）。',
    options: ['投资收益', '所得税费用', '信用减值损失', '公益性捐赠支出'],
    rightAnswer: 'AC',
    given: 'ACD',
    analysis: '捐赠支出计入营业外支出，影响利润总额；所得税费用只影响净利润。',
  },
  {
    queType: '判断题',
    examPoints: '无形资产摊销',
    score: 3,
    question: '使用寿命不确定的无形资产不摊销，但至少应于每年年末进行减值测试。',
    options: trueOrFalse,
    rightAnswer: 'A',
    given: 'A',
    analysis: '无论是否存在减值迹象，这类无形资产每年都要进行减值测试。',
  },
  {
    queType: '判断题',
    examPoints: '银行存款清查',
    score: 3,
    question: '银行存款余额调节表可以作为调整账面记录的原始凭证。',
    options: trueOrFalse,
    rightAnswer: 'B',
    given: 'B',
    analysis: '调节表只用于核对账目，未达账项要等结算凭证到达后才入账。',
  },
  {
    queType: '不定项选择题',
    examPoints: '交易性金融资产',
    score: 12,
    question:
      '甲公司以200万元购入股票，另付交易费用1万元，作为交易性金融资产核算。年末公允价值为230万元，次年以245万元全部售出。不考虑税费。',
    subproblem: [
      {
        question: '初始入账金额为（　）万元。',
        options: ['199', '200', '201', '230'],
        rightAnswer: 'B',
        given: 'B',
        analysis: '交易费用冲减投资收益，不计入成本。',
      },
      {
        question: '年末的处理正确的有（　）。',
        options: ['资产增加30万元', '确认投资收益30万元', '确认公允价值变动收益30万元', '不作处理'],
        rightAnswer: 'AC',
        given: 'AC',
        analysis: '公允价值上升30万元，调增资产并计入公允价值变动损益。',
      },
      {
        question: '从购入到售出，累计增加利润总额（　）万元。',
        options: ['15', '30', '44', '45'],
        rightAnswer: 'C',
        given: 'D',
        analysis: '－1＋30＋15＝44（万元）。',
      },
    ],
  },
  {
    queType: '计算分析题',
    examPoints: '存货的期末计量',
    score: 14,
    question: '乙公司年末库存商品成本80万元，估计售价75万元，估计销售税费3万元，此前未计提存货跌价准备。',
    subproblem: [
      {
        question: '计算该商品的可变现净值。',
        given: '75－3＝72（万元）',
        analysis: '可变现净值＝75－3＝72（万元）。',
      },
      {
        question: '编制计提存货跌价准备的分录。',
        given: '',
        analysis: '借：资产减值损失 8万元；贷：存货跌价准备 8万元。',
      },
    ],
  },
];

/**
 * The ids follow the order of the list, 9000001 to 9000010, so a question inserted in the middle
 * shifts the ids of those after it.
 */
const certificatePaper = {
  id: 900_005,
  name: '中级会计实务基础摸底卷',
  questions: questions.map((question, index) => ({ ...question, id: 9_000_001 + index })),
};

/**
 * An answer in words gets no isRight at all, which differs from a 0 for a wrong one. Choices must
 * match in full: ACD against AC gives 0, with no credit for the two correct letters.
 */
const verdict = ({ rightAnswer, given }: Asked): Pick<CertificateAnswer, 'isRight'> =>
  rightAnswer === undefined ? {} : { isRight: given === rightAnswer ? 1 : 0 };

/**
 * Treats a question without parts as its own only part, so that the counting below needs no second
 * case.
 */
const partsOf = (question: Written): Asked[] => ('subproblem' in question ? question.subproblem : [question]);
const rightParts = (question: Written) => partsOf(question).filter((part) => verdict(part).isRight === 1);
/**
 * One part answered in words is enough to make the whole question subjective.
 */
const isObjective = (question: Written) => partsOf(question).every(({ rightAnswer }) => rightAnswer);
/**
 * Holds only if every part is right. The case question, with two of three, counts as wrong here
 * although it still earns points.
 */
const isRight = (question: Written) => rightParts(question).length === partsOf(question).length;
/**
 * The score is shared equally among the parts: 12 × 2 / 3 = 8 for the case question. Parts in
 * words earn nothing, so the last question adds 0 of its 14.
 */
const earned = (question: Written) =>
  (question.score * rightParts(question).length) / partsOf(question).length;

function answerTo(question: Written & { id: number }): CertificateAnswer {
  const named = { queId: question.id, queType: question.queType };
  // Without parts, userAnswer is the plain text and the verdict stands beside it.
  if (!('subproblem' in question)) return { ...named, userAnswer: question.given, ...verdict(question) };
  // With parts, userAnswer is a list in the order of the parts, each with its own verdict, and the
  // question itself carries none.
  const userAnswer = question.subproblem.map((part) => ({
    answerText: part.given,
    answerImage: '',
    ...verdict(part),
  }));
  return { ...named, userAnswer };
}

/**
 * The answers are the same whichever student is passed; only the openid and the nickname vary. The
 * caller assigns the id.
 */
export function satCertificatePaper(
  student: { userOpenid: string; nickName: string },
  now: Date,
): Omit<PaperRecord, 'id'> {
  // Nine of the ten questions. They are the base of the rate, of selData and of errorKnows, so the
  // calculation question affects none of these.
  const objective = questions.filter(isObjective);
  // Six of the nine, which makes rightRate 6 / 9, about 0.67.
  const rightNum = objective.filter(isRight).length;
  // 1600 seconds. The record holds them both as a number and as text, and taking both from here
  // keeps them equal.
  const elapsedSeconds = 26 * 60 + 40;
  return {
    userOpenid: student.userOpenid,
    userNickName: student.nickName,
    paperId: certificatePaper.id,
    paperName: certificatePaper.name,
    examType: 4,
    examTag: 1,
    isCorrect: 1,
    overallIsUp: 0,
    paperScore: sum(questions.map(earned)),
    examRank: 0,
    examUserNums: 0,
    userAns: [],
    selData: objective.map((question) => Number(isRight(question))),
    certificate: {
      userAns: certificatePaper.questions.map(answerTo),
      answerDataList: grouped(questions, ({ queType }) => queType).map(([queType, those]) => ({
        queType,
        rightNum: those.filter(isRight).length,
        total: those.length,
        score: sum(those.map(earned)),
        fullScore: sum(those.map(({ score }) => score)),
      })),
      errorKnows: objective.filter((question) => !isRight(question)).map(({ examPoints }) => examPoints),
    },
    answerResult: {
      allQueNum: questions.length,
      objectiveNum: objective.length,
      subjectiveNum: questions.length - objective.length,
      answeredNum: questions.length,
      rightNum,
      rightRate: rightNum / objective.length,
      useTime: durationText(elapsedSeconds),
      elapsedSeconds,
    },
    createTime: timeText(atTime(DateAddDay(now, -3), 20, 15)),
  };
}
