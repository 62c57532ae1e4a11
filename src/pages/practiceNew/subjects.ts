// The exam categories with their subjects, and the category in which the practice tab starts.
import { reexamineSubjects, type ReexamineCategory } from '@/questions/bank/reexamineSubjects';
import { bankSubjects, type BankSubject } from '@/questions/bank/subjects';
import { inChina } from '@/utils/dateUtils';

export const categories = ['考研初试', '考研复试', '初级会计', '中级会计', '税务师'] as const;
export type Category = (typeof categories)[number];

export interface Subject {
  selType: Category;
  /** The name that the student sees. */
  name: string;
  /** The name that the service uses. */
  subject: string;
  practicePage: PageRoute;
  /** The question bank of a first-exam subject. The other categories share one bank. */
  initial?: BankSubject;
}

const subjectsOf = (selType: ReexamineCategory, practicePage: PageRoute): Subject[] =>
  reexamineSubjects[selType].map((name) => ({ selType, name, subject: name, practicePage }));

const reexamPage = '/pages/practiceReexamine/answerQue/answerQue';
const certificatePage = '/pages/practiceReexamine/answerQueKz/answerQueKz';

const practicePages: Record<BankSubject['bank'], PageRoute> = {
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

/** The subject that is shown at first, and after the settings have changed. */
export const firstSubject = logic;

export const setSubjectList = (selType: Category): Subject[] => subjectInfo[selType];

export const firstSubjectOf = (selType: Category): Subject => setSubjectList(selType)[0] ?? firstSubject;

/**
 * Returns the exam that comes next. The first exam takes place at the end of December, and the interviews end in
 * March.
 */
function getCurrentExamType(today: Date): Category {
  const { month, day } = inChina(today);
  const date = 100 * month + day;
  return date <= 330 || date === 1231 ? '考研复试' : '考研初试';
}

const certificates: string[] = ['初级会计', '中级会计', '税务师'] satisfies Category[];

/** Returns the category for a student who is preparing for this exam. */
export const startingCategory = (specialty: string, today: Date): Category =>
  categories.find((category) => category === specialty && certificates.includes(category)) ??
  getCurrentExamType(today);

/**
 * Finds the subject of a practice by the service's name. If two subjects share that name, the one on screen is
 * preferred.
 */
export const practisedSubject = (shown: Subject, practised: unknown): Subject =>
  [shown, ...setSubjectList(shown.selType)].find(({ subject }) => subject === practised) ?? shown;
