// The past papers of five years. They are shorter than those of the real examination, so that no two years of a subject
// share a question. Each lists its questions, so that it stays the same when the banks change.
import type { TrueSubjectCode } from '@/questions/papers/trueSubjects';
import { sum } from '@/utils/lists';
import {
  logicBank,
  mathBank,
  questionById,
  questionIdOf,
  writingBank,
  type Bank,
} from '../../exam/banks/banks';
import { choicePoints } from '../../exam/papers/mockMarking';
import { chance } from '../../chance';
import type { PaperQuestion } from './papers';

export interface TruePaper {
  name: string;
  subject: TrueSubjectCode;
  questions: PaperQuestion[];
  totalScore: number;
  /** The number of other candidates, and their mean score in the choice questions. */
  others: { count: number; mean: number };
}

/** The questions with these numbers, in this order. */
const numbered = (bank: Bank, numbers: string, score: number) =>
  numbers
    .split(' ')
    .flatMap((no) => questionById(questionIdOf(bank, Number(no))) ?? [])
    .map((question) => ({ ...question, score }));

/**
 * `share` is the mean score of the other candidates as a fraction of the full score in the choice questions. The choice
 * questions and the writing tasks are named by their numbers in the bank.
 */
function paper(
  name: string,
  subject: TrueSubjectCode,
  share: number,
  choices: string,
  tasks = '',
): TruePaper {
  const isMath = subject === 'gzMathActual';
  // The keys of the writing tasks name the table of the paper's subject, not their own.
  const table = isMath ? 'exam_que_select_math' : 'exam_que_select_logic';
  const questions = [
    ...numbered(isMath ? mathBank : logicBank, choices, isMath ? 3 : 2),
    ...numbered(writingBank, tasks, 20),
  ].map((question) => ({ ...question, timuType: name, key: `${table}:${question.id}` }));
  const totalScore = sum(questions.map(({ score }) => score));
  const count = 300 + Math.floor(900 * chance(totalScore, Math.round(1000 * share)));
  return { name, subject, questions, totalScore, others: { count, mean: share * choicePoints(questions) } };
}

/** The newest paper comes first. */
export const truePapers: TruePaper[] = [
  paper('2026年管综逻辑真题', 'gzLogicActual', 0.563, '2 44 33 49 19 31 32 40 60 34 4 8 61 30'),
  paper('2026年管综数学真题', 'gzMathActual', 0.612, '34 23 42 51 62 54 43 31 38 61 59 63 44 7 58'),
  paper('2026年经综逻辑与写作真题', 'jzLogicActual', 0.594, '38 54 12 39 44 52 42 15 6 25 9 31 14 53', '2 4'),
  paper('2025年管综逻辑真题', 'gzLogicActual', 0.641, '56 24 15 66 50 6 17 36 52 21 46 23 12 71'),
  paper('2025年管综数学真题', 'gzMathActual', 0.548, '55 22 30 25 6 56 71 10 12 2 47 67 41 24 35'),
  paper(
    '2025年经综逻辑与写作真题',
    'jzLogicActual',
    0.566,
    '46 23 66 11 71 40 48 47 45 70 43 37 7 29',
    '3 6',
  ),
  paper('2024年管综逻辑真题', 'gzLogicActual', 0.702, '62 26 43 41 39 27 64 67 5 28 54 48 59 47'),
  paper('2024年管综数学真题', 'gzMathActual', 0.655, '20 76 19 5 74 9 18 68 36 33 52 15 73 14 28'),
  paper('2024年经综逻辑真题', 'jzLogicActual', 0.715, '27 69 60 4 65 5 59 34 24 21 35 16 49 62'),
  paper('2023年管综逻辑真题', 'gzLogicActual', 0.618, '53 10 29 20 68 16 3 51 58 35 57 38 55 1'),
  paper('2023年管综数学真题', 'gzMathActual', 0.694, '8 21 70 75 45 40 53 13 72 26 48 37 27 17 60'),
  paper('2023年经综逻辑真题', 'jzLogicActual', 0.633, '63 1 56 57 51 30 64 20 58 68 67 2 41 22'),
  paper('2022年管综逻辑真题', 'gzLogicActual', 0.667, '7 25 11 9 18 63 42 37 45 70 65 69 14 13'),
  paper('2022年管综数学真题', 'gzMathActual', 0.571, '57 3 39 11 65 46 49 16 66 69 29 64 4 1 50'),
  paper('2022年经综逻辑真题', 'jzLogicActual', 0.688, '55 8 19 26 28 13 50 32 33 61 3 18 17 10'),
];

export const truePaperNamed = (name: string) => truePapers.find((one) => one.name === name);
