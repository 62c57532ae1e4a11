// The summaries that the staff's read-only pages show, as the app and the service both use them.
import { finite, listOf, number, shape, text } from '@/api/read';

/** The scores are undefined for a paper without takers. */
export const readPaperStatistics = shape({
  testCount: number,
  maxScore: finite,
  minScore: finite,
  avgScore: finite,
  /** For each choice question, in the paper's order, how many takers answered it correctly. */
  selData: listOf(number),
});
export type PaperStatistics = ReturnType<typeof readPaperStatistics>;

const student = { stuOpenid: text, stuName: text };

export const readNamedStudent = shape(student);
export type NamedStudent = ReturnType<typeof readNamedStudent>;

export const readRecentPaperErrors = shape({
  paperName: text,
  errorQueSelect: listOf(shape({ id: number, subject: text, chapter: text, section: text })),
});
export type RecentPaperErrors = ReturnType<typeof readRecentPaperErrors>;

/** The lists have one entry for each exam, oldest first. The changes compare the last exam with the one before it. */
export const readStudentExamTrend = shape({
  nameList: listOf(text),
  scoreList: listOf(number),
  rankList: listOf(number),
  scoreChange: number,
  /** A positive change means a worse place. */
  rankChange: number,
});
export type StudentExamTrend = ReturnType<typeof readStudentExamTrend>;

/** The longest range, in days, for which the service gives daily counts. */
export const MOST_COUNTED_DAYS = 366;

export const readDailyCounts = shape({ dates: listOf(text), counts: listOf(number) });
export type DailyCounts = ReturnType<typeof readDailyCounts>;

/** `studyTime` is in minutes. */
export const readStudentStudyTime = shape({ ...student, studyTime: number });
export type StudentStudyTime = ReturnType<typeof readStudentStudyTime>;

export const readStudentExerciseCount = shape({
  ...student,
  logicNumber: number,
  math199Number: number,
  math396Number: number,
  /** The questions of all banks, not only of the three above. */
  sumNumber: number,
});
export type StudentExerciseCount = ReturnType<typeof readStudentExerciseCount>;
