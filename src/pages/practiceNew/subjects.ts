// The exam categories and their subjects: what the tab shows, where it begins, and how the service knows each subject.
import { reexamineSubjects, type ReexamineCategory } from '@/questions/bank/reexamineSubjects';
import { bankSubjects, type BankSubject } from '@/questions/bank/subjects';
import { inChina } from '@/utils/dateUtils';

export const categories = ['考研初试', '考研复试', '初级会计', '中级会计', '税务师'] as const;
export type Category = (typeof categories)[number];

export interface Subject {
  selType: Category;
  /** As the student reads it. */
  name: string;
  /** As the service knows it. */
  subject: string;
  practicePage: string;
  /** Where questions and chapters of the initial exam come from; the other categories have one bank for all. */
  initial?: BankSubject;
}

const subjectsOf = (selType: ReexamineCategory, practicePage: string): Subject[] =>
  reexamineSubjects[selType].map((name) => ({ selType, name, subject: name, practicePage }));

const reexamPage = '/pages/practiceReexamine/answerQue/answerQue';
const certificatePage = '/pages/practiceReexamine/answerQueKz/answerQueKz';

const practicePages = {
  new: '/pages/practice/answerQue/answerQue',
  legacy: '/pages/practice/answerOldQue/answerOldQue',
};

const initialSubject = (initial: BankSubject): Subject => ({
  selType: '考研初试',
  name: initial.name,
  subject: initial.subject,
  practicePage: practicePages[initial.bank],
  initial,
});

const logic = initialSubject(bankSubjects.管综逻辑);

const subjectInfo: Record<Category, Subject[]> = {
  考研初试: [logic, initialSubject(bankSubjects.管综数学), initialSubject(bankSubjects.经综数学)],
  考研复试: subjectsOf('考研复试', reexamPage),
  初级会计: subjectsOf('初级会计', certificatePage),
  中级会计: subjectsOf('中级会计', certificatePage),
  税务师: subjectsOf('税务师', certificatePage),
};

/** What is shown until something else is known, and after the settings have changed. */
export const firstSubject = logic;

export const setSubjectList = (selType: Category): Subject[] => subjectInfo[selType];

export const firstSubjectOf = (selType: Category): Subject => setSubjectList(selType)[0] ?? firstSubject;

/** The initial exam is over at the end of December, the interviews by the end of March. */
function getCurrentExamType(today: Date): Category {
  const { month, day } = inChina(today);
  const date = 100 * month + day;
  return date <= 330 || date === 1231 ? '考研复试' : '考研初试';
}

const certificates: string[] = ['初级会计', '中级会计', '税务师'] satisfies Category[];

/** The category of a student who prepares for this exam. */
export const startingCategory = (specialty: string, today: Date): Category =>
  categories.find((category) => category === specialty && certificates.includes(category)) ??
  getCurrentExamType(today);

/** The subject that a practice names by the service's word for it, which two subjects may share. */
export const practisedSubject = (shown: Subject, practised: unknown): Subject =>
  [shown, ...setSubjectList(shown.selType)].find(({ subject }) => subject === practised) ?? shown;
