// The exam categories of the study statistics with their subjects, in the order in which the student finds them.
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

/** Stands for all subjects of a category. */
export const allSubjects = '全科';

const certificates: readonly StudyClassify[] = ['初级会计', '中级会计', '税务师'];

/** The category to begin with: the one asked for, else that of the certificate the student prepares for. */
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

/** The service knows a subject by its full name, which is too long for a tab. */
export const studySubjectLabel = (subject: string): string =>
  subject === '成本与管理会计' ? '管理会计' : subject;
