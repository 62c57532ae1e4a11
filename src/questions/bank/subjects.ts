// The three first-exam subjects and how the service stores them. It calls two of them "数学", which belong to different
// banks.

export type QuestionBank = 'new' | 'legacy';

export interface BankSubject {
  /** The name that the student sees. */
  name: '管综逻辑' | '管综数学' | '经综数学';
  /** The name in requests. */
  subject: string;
  /** The name in hand-ins and stored practices. */
  recorded: string;
  bank: QuestionBank;
  courseType: string;
  /** The course type of the subject's chapter tree. */
  tree: string;
  /** The beginning of the paths that request its questions. */
  path: string;
  /** The question's field that names the level below the chapter. */
  secondLevel: 'section' | 'examPoints';
}

export const bankSubjects = {
  管综逻辑: {
    name: '管综逻辑',
    subject: '逻辑',
    recorded: '逻辑',
    bank: 'new',
    courseType: '管理类联考',
    tree: '刷题考点目录',
    path: '/api/exam/queSelectLogic',
    secondLevel: 'examPoints',
  },
  管综数学: {
    name: '管综数学',
    subject: '数学',
    recorded: '数学',
    bank: 'new',
    courseType: '管理类联考',
    tree: '刷题目录',
    path: '/api/exam/queSelectMath',
    secondLevel: 'section',
  },
  经综数学: {
    name: '经综数学',
    subject: '数学',
    recorded: '经综数学',
    bank: 'legacy',
    courseType: '396经济类联考',
    tree: '396经济类联考',
    path: '/api/exam/queSelect',
    secondLevel: 'section',
  },
} as const satisfies Record<BankSubject['name'], BankSubject>;

/** The subjects in the order of the tabs. */
export const allBankSubjects: readonly BankSubject[] = Object.values(bankSubjects);

/** Finds a subject by its name in a stored practice. */
export const recordedSubject = (recorded: unknown): BankSubject | undefined =>
  allBankSubjects.find((subject) => subject.recorded === recorded);
