// The past papers of five years. Each year takes the next questions of a shuffled bank. The papers are shorter than
// those of the real examination, so that no two years of a subject share a question.
import type { TrueSubjectCode } from '@/questions/papers/trueSubjects';
import { sum } from '@/utils/lists';
import { logicBank, mathBank, writingBank, type Question } from '../../exam/banks/banks';
import { choicePoints } from '../../exam/papers/mockMarking';
import { chance } from '../../chance';
import { asked, asksForConditions, some, type PaperQuestion } from './papers';

export interface TruePaper {
  name: string;
  subject: TrueSubjectCode;
  questions: PaperQuestion[];
  totalScore: number;
  /** The number of other candidates, and their mean score in the choice questions. */
  others: { count: number; mean: number };
}

const years = [2026, 2025, 2024, 2023, 2022];

function dealt(pool: Question[], count: number, year: number, shuffle: number): Question[] {
  const shuffled = some(pool, pool.length, shuffle);
  const first = (year * count) % pool.length;
  return [...shuffled.slice(first), ...shuffled.slice(0, first)].slice(0, count);
}

function math(year: number) {
  const solving = mathBank.questions.filter((question) => !asksForConditions(question));
  const judging = mathBank.questions.filter(asksForConditions);
  return asked([...dealt(solving, 12, year, 1), ...dealt(judging, 3, year, 1)], 'exam_que_select_math', 3);
}

const logic = (year: number, shuffle: number) =>
  asked(dealt(logicBank.questions, 14, year, shuffle), 'exam_que_select_logic', 2);

/** The keys of the writing tasks name the table of the paper's subject, not their own. */
function writing(year: number) {
  const tasks = ['论证有效性分析', '论说文'].flatMap((kind) =>
    dealt(
      writingBank.questions.filter(({ section }) => section === kind),
      1,
      year,
      1,
    ),
  );
  return asked(tasks, 'exam_que_select_logic', 20);
}

/** `share` is the mean score of the other candidates as a fraction of the full score in the choice questions. */
function paper(name: string, subject: TrueSubjectCode, questions: PaperQuestion[], share = 0.6): TruePaper {
  const totalScore = sum(questions.map(({ score }) => score));
  const count = 300 + Math.floor(900 * chance(totalScore, Math.round(1000 * share)));
  const ofPaper = questions.map((question) => ({ ...question, timuType: name }));
  return {
    name,
    subject,
    questions: ofPaper,
    totalScore,
    others: { count, mean: share * choicePoints(questions) },
  };
}

/** The newest paper comes first. */
export const truePapers: TruePaper[] = years.flatMap((year, age) => [
  paper(`${year}年管综逻辑真题`, 'gzLogicActual', logic(year, 30), [0.563, 0.641, 0.702, 0.618, 0.667][age]),
  paper(`${year}年管综数学真题`, 'gzMathActual', math(year), [0.612, 0.548, 0.655, 0.694, 0.571][age]),
  age < 2
    ? paper(
        `${year}年经综逻辑与写作真题`,
        'jzLogicActual',
        [...logic(year, 20), ...writing(year)],
        [0.594, 0.566][age],
      )
    : paper(`${year}年经综逻辑真题`, 'jzLogicActual', logic(year, 20), [0.715, 0.633, 0.688][age - 2]),
]);

export const truePaperNamed = (name: string) => truePapers.find((one) => one.name === name);
