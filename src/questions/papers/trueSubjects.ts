// The three subjects of the past papers and their two banks. The service uses this module, too.
import { bankSubjects } from '../bank/subjects';

const codes = ['gzLogicActual', 'gzMathActual', 'jzLogicActual'] as const;
export type TrueSubjectCode = (typeof codes)[number];

export const isTrueSubjectCode = (value: unknown): value is TrueSubjectCode =>
  codes.some((code) => code === value);

export type TrueSubject = '数学' | '逻辑';

export const trueSubject = (code: TrueSubjectCode): TrueSubject =>
  code === 'gzMathActual' ? '数学' : '逻辑';

/** The beginning of the paths that request a subject's questions, and the table name in the questions' keys. */
export const trueBanks = {
  数学: { path: bankSubjects.管综数学.path, table: 'exam_que_select_math' },
  逻辑: { path: bankSubjects.管综逻辑.path, table: 'exam_que_select_logic' },
};
