// The exam categories of the study statistics and their subjects, in the order of the tabs.
import type { UserRecord } from '@/api/user';

export const STUDY_SUBJECTS = {
  考研初试: ['数学', '逻辑'],
  考研复试: ['财务会计', '财务管理', '审计', '成本与管理会计'],
  初级会计: ['初级实务', '初级经济法'],
  中级会计: ['中级实务', '中级财务管理', '中级经济法'],
  税务师: ['税法一', '税法二', '财务与会计', '涉税服务相关法律'],
} as const satisfies Record<string, readonly string[]>;

export type StudyClassify = keyof typeof STUDY_SUBJECTS;

export const studyClassifies: readonly StudyClassify[] = [
  '考研初试',
  '考研复试',
  '初级会计',
  '中级会计',
  '税务师',
];

/** This name stands for all subjects of a category. */
export const allSubjects = '全科';

const certificates: readonly StudyClassify[] = ['初级会计', '中级会计', '税务师'];

/**
 * Returns the category from the page's argument or, without one, that of the certificate for which the student
 * prepares.
 */
export function initialStudyClassify(
  { enterInfo }: Pick<UserRecord, 'enterInfo'>,
  requested = '',
): StudyClassify {
  return (
    studyClassifies.find((classify) => classify === requested) ??
    certificates.find((classify) => classify === enterInfo?.specialty) ??
    '考研初试'
  );
}

/** Shortens the one name that is too long for a tab. */
export const studySubjectLabel = (subject: string): string =>
  subject === '成本与管理会计' ? '管理会计' : subject;
