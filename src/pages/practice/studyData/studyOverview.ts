// What the service has worked out from the student's answers, checked and cleaned: a wrong value becomes 0 or unknown,
// but a reply that lacks its parts, or is about something else, is refused.
import { finite, flag, isRecord, list, record, text, type Json } from '@/api/read';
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

const rows = <Row>(value: unknown, read: (row: Json) => Row): Row[] =>
  list(value).map((row) => read(record(row)));

const readOverview = (overview: Json) => ({
  summary: readSummary(record(overview.summary)),
  mastery: rows(overview.mastery, readMastery),
  daily: rows(overview.daily, readDay),
  modules: rows(overview.modules, readRow),
  coverage: rows(overview.coverage, readRow),
  weakChapters: rows(overview.weakChapters, readRow),
  tree: rows(overview.tree, readChapter),
  subjectsStats: rows(overview.subjectsStats, readSubject),
  questionTypes: rows(overview.questionTypes, readQuestionType),
  recent: rows(overview.recent, readRecent),
  exam: readExam(record(overview.exam)),
  advice: typeof overview.advice === 'string' ? overview.advice : '',
});

const readSummary = (summary: Json) => ({
  practiced: studyCount(summary.practiced),
  totalQuestions: studyCount(summary.totalQuestions),
  objectivePracticed: studyCount(summary.objectivePracticed),
  subjectivePracticed: studyCount(summary.subjectivePracticed),
  mastered: studyCount(summary.mastered),
  totalPoints: studyCount(summary.totalPoints),
  /** Of the objective questions, those answered fully right. */
  fullCorrectRate: studyRate(summary.fullCorrectRate),
  /** Of the possible points, those earned: an answer that is right in part counts in part. */
  creditRate: studyRate(summary.creditRate),
});

const readMastery = ({ subject, mastered, totalPoints, rate }: Json) => ({
  subject: text(subject),
  mastered: studyCount(mastered),
  totalPoints: studyCount(totalPoints),
  rate: studyRate(rate),
});

const readDay = ({ date, math, logic, objective, subjective, count }: Json) => ({
  date: text(date),
  math: studyCount(math),
  logic: studyCount(logic),
  objective: studyCount(objective),
  subjective: studyCount(subjective),
  count: studyCount(count),
});

const readRow = (row: Json) => ({
  key: text(row.key),
  subject: text(row.subject),
  chapter: text(row.chapter),
  practiced: studyCount(row.practiced),
  totalQuestions: studyCount(row.totalQuestions),
  /** Knowledge points: those that are known, to consolidate and not yet practised, and all of them. */
  mastered: studyCount(row.mastered),
  pending: studyCount(row.pending),
  unpracticed: studyCount(row.unpracticed),
  totalPoints: studyCount(row.totalPoints),
  rightRate: studyRate(row.rightRate),
  /** Of all candidates. */
  averageRate: studyRate(row.averageRate),
});

const readChapter = ({ key, chapter, sections }: Json) => ({
  key: text(key),
  chapter: text(chapter),
  sections: rows(sections, readSection),
});

const readSection = ({ key, section, points }: Json) => ({
  key: text(key),
  section: text(section),
  points: rows(points, readPoint),
});

const readPoint = ({ key, name, state, rightRate }: Json) => ({
  key: text(key),
  name: text(name),
  /** 0 not practised, 1 to consolidate, 2 mastered. */
  state: studyCount(state),
  rightRate: studyRate(rightRate),
});

const readSubject = ({ subject, objectivePracticed, subjectivePracticed, rightRate }: Json) => ({
  subject: text(subject),
  objectivePracticed: studyCount(objectivePracticed),
  subjectivePracticed: studyCount(subjectivePracticed),
  rightRate: studyRate(rightRate),
});

const readQuestionType = ({ type, rightRate }: Json) => ({
  type: text(type),
  rightRate: studyRate(rightRate),
});

const readRecent = ({ id, kind, title, date, rightRate }: Json) => ({
  id: text(id),
  /** "exam" for a mock exam, "reexamine" for the interviews and certificates, else a chapter practice. */
  kind: text(kind),
  title: text(title) || '练习记录',
  date: text(date),
  rightRate: studyRate(rightRate),
});

const readExam = ({ latest, trend }: Json) => ({
  latest: latest ? readLatest(record(latest)) : null,
  trend: rows(trend, readTrend),
});

const readLatest = ({ id, title, date, reviewed, score, rank, participants }: Json) => ({
  id: text(id),
  title: text(title),
  date: text(date),
  /** False until the paper has been graded. */
  reviewed: flag(reviewed),
  score: finite(score) ?? null,
  rank: studyCount(rank),
  participants: studyCount(participants),
});

const readTrend = ({ title, score, percentile }: Json) => ({
  title: text(title),
  score: finite(score) ?? null,
  /** How many of all candidates were beaten, in percent. */
  percentile: studyRate(percentile),
});
