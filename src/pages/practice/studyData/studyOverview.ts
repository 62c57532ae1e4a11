// What the service has worked out from the student's answers, checked and cleaned: a wrong value becomes 0 or unknown,
// but a reply that lacks its parts, or is about something else, is refused.
import { finite, flag, isRecord, list, listOf, maybe, record, shape, text } from '@/api/read';
import { recordedSubject } from '@/questions/bank/subjects';
import { studyCount, studyRate } from './studyFigures';
import type { StudyClassify } from './studySubjects';

export interface StudyQuery {
  classify: StudyClassify;
  /** One subject of the category, or all of them. */
  subject: string;
  /** How far back the trend of the mock exams reaches. */
  months: number;
}

export type StudyOverview = ReturnType<typeof readOverview>;
/** A chapter with its questions and knowledge points. */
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
  /** Of the objective questions, those answered fully right. */
  fullCorrectRate: studyRate,
  /** Of the possible points, those earned: an answer that is right in part counts in part. */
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
  /** Knowledge points: those that are known, to consolidate and not yet practised, and all of them. */
  mastered: studyCount,
  pending: studyCount,
  unpracticed: studyCount,
  totalPoints: studyCount,
  rightRate: studyRate,
  /** Of all candidates. */
  averageRate: studyRate,
});

const readPoint = shape({
  key: text,
  name: text,
  /** 0 not practised, 1 to consolidate, 2 mastered. */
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
  /** "exam" for a mock exam, "reexamine" for the interviews and certificates, else a chapter practice. */
  kind: text,
  title: (title) => text(title) || '练习记录',
  date: text,
  rightRate: studyRate,
});

const readLatest = shape({
  id: text,
  title: text,
  date: text,
  /** False until the paper has been graded. */
  reviewed: flag,
  score: (score) => finite(score) ?? null,
  rank: studyCount,
  participants: studyCount,
});

const readTrend = shape({
  title: text,
  score: (score) => finite(score) ?? null,
  /** How many of all candidates were beaten, in percent. */
  percentile: studyRate,
});

const readExam = shape({
  latest: maybe(readLatest),
  trend: listOf(readTrend),
});

const readOverview = shape({
  /** Of the two kinds of mathematics, the one whose chapters these are; the days count both. */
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
