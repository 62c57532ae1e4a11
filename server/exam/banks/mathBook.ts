// The made-up book that the mathematics bank was taken from. A question's entry in the book follows from its place in
// the bank.
import { sufficiencyForm, type ProofQuestion } from '@/features/staff/proofreading';
import { formatNumber } from '@/utils/dateUtils';
import { mathBank, type Question } from './banks';

/**
 * Chapters keep the order in which the bank first names them; that position picks a question's
 * series and code letter.
 */
const chapters = [...new Set(mathBank.all.map(({ chapter }) => chapter))];
const series = ['第一篇 算术与应用', '第二篇 代数与数列', '第三篇 几何与数据'];
/**
 * The id modulo 12 picks the notation, so an id with remainder 1 gets '45%' and one with remainder
 * 11 gets none. Adding or removing a value shifts the others.
 */
const difficulties = [
  3,
  '45%',
  '★★☆',
  67,
  '⭐️',
  '4.0',
  '★★★☆☆',
  '84％',
  2,
  '未标注（原书无星级）',
  '中等',
  undefined,
];

/**
 * The place counts from 0 with two questions to a page from page 3, so places 0 and 1 share page 3
 * and place 2 opens page 4. Chapter index 2 gives the letter C and the second series.
 */
function inBook(question: Question, place: number): Omit<ProofQuestion, 'oneCheck' | 'oneRemark'> {
  const { id, chapter, examPoints } = question;
  const ofChapter = mathBank.all.filter((other) => other.chapter === chapter);
  const points = [...new Set(ofChapter.map((other) => other.examPoints))];
  const ofPoint = ofChapter.filter((other) => other.examPoints === examPoints);
  const chapterIndex = chapters.indexOf(chapter);
  return {
    ...question,
    bookSeries: series[Math.floor(chapterIndex / 2)] ?? '',
    pointCode: 'ABCDEFGH'.charAt(chapterIndex) + formatNumber(points.indexOf(examPoints) + 1),
    bookQueNo: `例${ofPoint.indexOf(question) + 1}`,
    bookPage: 3 + Math.floor(place / 2),
    queForm: /（1）.*（2）/s.test(question.question) ? sufficiencyForm : '问题求解',
    difficulty: difficulties[id % difficulties.length],
    figureHandleType: /<img|如图|裁图/.test(question.question) ? '含图（重新绘制）' : '无图',
    remark: mathBank.questions.includes(question) ? '' : '录入不完整，暂不向学生出题',
  };
}

/** The questions are ordered by id. */
export const mathBook = mathBank.all.map(inBook).sort((one, other) => one.id - other.id);
