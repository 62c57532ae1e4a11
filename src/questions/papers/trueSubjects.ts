// The three subjects of the past papers, and the two banks that their questions lie in. The service reads this too.
import { bankSubjects } from '../bank/subjects';

const codes = ['gzLogicActual', 'gzMathActual', 'jzLogicActual'] as const;
export type TrueSubjectCode = (typeof codes)[number];

export const isTrueSubjectCode = (value: unknown): value is TrueSubjectCode =>
  codes.some((code) => code === value);

export type TrueSubject = '数学' | '逻辑';

export const trueSubject = (code: TrueSubjectCode): TrueSubject =>
  code === 'gzMathActual' ? '数学' : '逻辑';

/** Where the service keeps a subject's questions: the start of their calls, and the table that their keys name. */
export const trueBanks = {
  数学: { path: bankSubjects.管综数学.path, table: 'exam_que_select_math' },
  逻辑: { path: bankSubjects.管综逻辑.path, table: 'exam_que_select_logic' },
};
