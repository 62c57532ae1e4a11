// The three subjects of the first exam, and where the service keeps each. Two are "数学" to it, in different banks.

export type QuestionBank = 'new' | 'legacy';

export interface BankSubject {
  /** As the student reads it. */
  name: '管综逻辑' | '管综数学' | '经综数学';
  /** In calls. */
  subject: string;
  /** In hand-ins and stored practices. */
  recorded: string;
  bank: QuestionBank;
  courseType: string;
  /** The course type under which its chapter tree lies. */
  tree: string;
  /** Where the calls for its questions begin. */
  path: string;
  /** The member of a question that names the level below its chapter. */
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

/** In the order in which the student finds them. */
export const allBankSubjects: readonly BankSubject[] = Object.values(bankSubjects);

/** The subject of a stored practice. */
export const recordedSubject = (recorded: unknown): BankSubject | undefined =>
  allBankSubjects.find((subject) => subject.recorded === recorded);
