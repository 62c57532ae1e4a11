// The subjects of the interview round and the certificates, for the app and for the service's lists.

export const reexamineSubjects = {
  考研复试: ['财务会计', '财务管理', '审计', '成本与管理会计'],
  初级会计: ['初级实务', '初级经济法'],
  中级会计: ['中级实务', '中级财务管理', '中级经济法'],
  税务师: ['税法一', '税法二', '财务与会计', '涉税服务相关法律'],
} as const;

export type ReexamineCategory = keyof typeof reexamineSubjects;

const isCategory = (name: string): name is ReexamineCategory => Object.hasOwn(reexamineSubjects, name);

/** An unknown name stands for the interview round. */
export const reexamineCategory = (name = ''): ReexamineCategory => (isCategory(name) ? name : '考研复试');

/** The chapters in a catalogue are not named by subject. They are found by the subject's position in these lists. */
export const chapterCatalogues = {
  25: ['财务会计', '财务管理', '成本与管理会计', '审计'],
  28: [...reexamineSubjects.中级会计, ...reexamineSubjects.初级会计, ...reexamineSubjects.税务师],
};

/** The type with which the list of school papers is requested. The missing 3 is that of mock exams. */
export const schoolExamTypes: Record<ReexamineCategory, number> = {
  考研复试: 0,
  初级会计: 1,
  中级会计: 2,
  税务师: 4,
};
