// Reads and checks the study statistics. A single wrong value becomes 0 or unknown. A response that lacks whole parts,
// or that belongs to another category or subject, is refused.
import { finite, flag, isRecord, list, listOf, maybe, record, shape, text } from '@/api/read';
import { recordedSubject } from '@/questions/bank/subjects';
import { studyCount, studyRate } from './studyFigures';
import type { StudyClassify } from './studySubjects';

export interface StudyQuery {
  classify: StudyClassify;
  /** One subject of the category, or "全科" for all of them. */
  subject: string;
  /** The number of months that the trend of the mock exams covers. */
  months: number;
}

export type StudyOverview = ReturnType<typeof readOverview>;
/** The figures of one chapter. */
export type StudyRow = ReturnType<typeof readRow>;
export type StudyDay = ReturnType<typeof readDay>;
export type StudyExam = ReturnType<typeof readExam>;
export type StudyRecent = ReturnType<typeof readRecent>;
export type StudyChapter = ReturnType<typeof readChapter>;

export function normalizeStudyData(
  overview: unknown,
  { classify, subject }: Pick<StudyQuery, 'classify' | 'subject'>,
): StudyOverview {
  const given = record(overview);
  const isAsked =
    finite(given.schemaVersion) === 1 && given.classify === classify && given.subject === subject;
  const isWhole = isRecord(given.summary) && Array.isArray(given.daily) && Array.isArray(given.modules);
  if (!isAsked || !isWhole) throw new Error('学习数据格式异常，请重试');

  const hasTexts = (row: unknown, ...names: string[]) =>
    names.every((name) => typeof record(row)[name] === 'string');
  const { latest } = record(given.exam);
  const isDetailed =
    list(given.modules).every((row) => hasTexts(row, 'key', 'chapter', 'subject')) &&
    list(given.coverage).every((row) => hasTexts(row, 'key', 'subject')) &&
    (!latest || !!record(latest).id);
  if (!isDetailed) throw new Error('学习数据明细不完整，请重试');
  return readOverview(given);
}

const readSummary = shape({
  practiced: studyCount,
  totalQuestions: studyCount,
  objectivePracticed: studyCount,
  subjectivePracticed: studyCount,
  mastered: studyCount,
  totalPoints: studyCount,
  /** The share of objective questions that were answered fully right, in percent. */
  fullCorrectRate: studyRate,
  /** The share of the possible points that were earned, in percent. A partly right answer earns a part. */
  creditRate: studyRate,
});

const readMastery = shape({
  subject: text,
  mastered: studyCount,
  totalPoints: studyCount,
  rate: studyRate,
});

const readDay = shape({
  date: text,
  math: studyCount,
  logic: studyCount,
  objective: studyCount,
  subjective: studyCount,
  count: studyCount,
});

const readRow = shape({
  key: text,
  subject: text,
  chapter: text,
  practiced: studyCount,
  totalQuestions: studyCount,
  /** The numbers of exam points that are mastered, that need consolidation, that were not practised, and of all. */
  mastered: studyCount,
  pending: studyCount,
  unpracticed: studyCount,
  totalPoints: studyCount,
  rightRate: studyRate,
  /** The mean rate of all candidates. */
  averageRate: studyRate,
});

const readPoint = shape({
  key: text,
  name: text,
  /** The mastery: 0 is "not practised", 1 is "needs consolidation" and 2 is "mastered". */
  state: studyCount,
  rightRate: studyRate,
});

const readSection = shape({
  key: text,
  section: text,
  points: listOf(readPoint),
});

const readChapter = shape({
  key: text,
  chapter: text,
  sections: listOf(readSection),
});

const readSubject = shape({
  subject: text,
  objectivePracticed: studyCount,
  subjectivePracticed: studyCount,
  rightRate: studyRate,
});

const readQuestionType = shape({
  type: text,
  rightRate: studyRate,
});

const readRecent = shape({
  id: text,
  /**
   * The kind is "exam" for a paper and "reexamine" for the interview round and the certificates. Any other kind is a
   * chapter practice.
   */
  kind: text,
  title: (title) => text(title) || '练习记录',
  date: text,
  rightRate: studyRate,
});

const readLatest = shape({
  id: text,
  title: text,
  date: text,
  /** The value is false until the written answers are marked. */
  reviewed: flag,
  score: (score) => finite(score) ?? null,
  rank: studyCount,
  participants: studyCount,
});

const readTrend = shape({
  title: text,
  score: (score) => finite(score) ?? null,
  /** The percentage of candidates with a lower rank. */
  percentile: studyRate,
});

const readExam = shape({
  latest: maybe(readLatest),
  trend: listOf(readTrend),
});

const readOverview = shape({
  /** The mathematics bank to which the chapters belong. The daily figures count both banks. */
  mathBank: (recorded) => recordedSubject(recorded)?.name,
  summary: readSummary,
  mastery: listOf(readMastery),
  daily: listOf(readDay),
  modules: listOf(readRow),
  coverage: listOf(readRow),
  weakChapters: listOf(readRow),
  tree: listOf(readChapter),
  subjectsStats: listOf(readSubject),
  questionTypes: listOf(readQuestionType),
  recent: listOf(readRecent),
  exam: readExam,
  advice: (advice) => (typeof advice === 'string' ? advice : ''),
});
