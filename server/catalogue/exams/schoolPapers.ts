// The past papers of the interview round and the certificates. The schools are invented. A question that is withdrawn from
// its bank stays in its paper, because somebody may have begun it.
import { reexamineTypes } from '@/questions/reexamine/question';
import { banks, type Question } from '../../exam/banks/banks';

export interface SchoolPaper {
  id: number;
  school: string;
  year: number;
  paperName: string;
  classify: string;
  questions: Question[];
}

const questionsOf = (category: string) =>
  banks.filter(({ classify }) => classify === category).flatMap(({ all }) => all);

/** Returns a paper with the questions whose `schoolYearInfo` names it. */
const interviewPaper = (school: string, year: number, subject: string) => ({
  school,
  year,
  paperName: `${school}${year}年复试真题（${subject}）`,
  classify: '考研复试',
  questions: questionsOf('考研复试').filter(({ schoolYearInfo }) =>
    schoolYearInfo?.some((paper) => paper.school === school && paper.year === year),
  ),
});

/** A certificate's paper takes the questions with the lowest ids, so it stays the same when its bank grows. */
function paperPartOf(subject: string, questions: Question[]): Question[] {
  const length = { 初级实务: 9, 中级实务: 6 }[subject] ?? 5;
  return questions.toSorted((one, other) => one.id - other.id).slice(0, length);
}

/** Certificate papers do not come from a school, so the name of the subject takes its place. */
const certificatePapers = banks
  .filter(({ classify }) => !classify.startsWith('考研'))
  .map(({ name, classify, all }) => ({
    school: name,
    year: 2025,
    paperName: `2025年${classify}《${name}》真题精选`,
    classify,
    questions: paperPartOf(name, all),
  }));

const placeOfType = ({ queType }: Question) => reexamineTypes.findIndex(({ title }) => title === queType);

/** A paper's id is its position in this list, so add new papers at the end. */
export const schoolPapers: SchoolPaper[] = [
  interviewPaper('江澜财经大学', 2025, '财务会计'),
  interviewPaper('北原大学', 2025, '审计'),
  interviewPaper('西岭理工大学', 2025, '成本与管理会计'),
  interviewPaper('江澜财经大学', 2024, '财务管理'),
  interviewPaper('北原大学', 2024, '财务会计'),
  interviewPaper('东湖工商大学', 2024, '财务会计'),
  interviewPaper('西岭理工大学', 2023, '专业综合'),
  ...certificatePapers,
].map((paper, place) => ({
  ...paper,
  id: place + 1,
  questions: paper.questions.toSorted((one, other) => placeOfType(one) - placeOfType(other)),
}));
