// The knowledge graph and the weekly reviews, as the app and the service share them.
import { finite, listOf, number, shape, text } from '@/api/read';

/** The levels are listed from the lowest to the highest. */
export const masteryLevels = ['未掌握', '基础理解', '熟练应用', '已掌握'] as const;
export type MasteryLevel = (typeof masteryLevels)[number];

const readPoint = shape({
  name: text,
  /** The point's mastery level. */
  tag: text,
  /** A percentage, or undefined as long as nothing has been answered. */
  accuracy: finite,
  /** The number of questions that the member has answered. */
  count: number,
});

const readSection = shape({
  title: text,
  /** The lesson's mastery level. */
  status: text,
  accuracy: finite,
  doneCount: number,
  totalCount: number,
  items: listOf(readPoint),
});
/** One lesson of the graph. */
export type KnowGraphSection = ReturnType<typeof readSection>;

const readChapter = shape({
  directory: text,
  /** In the graph a chapter with 0 is open. The classroom uses the opposite meaning. */
  isShow: number,
  sectionList: listOf(shape({})),
});

export const readKnowGraph = shape({
  masteredCount: number,
  totalCount: number,
  /** The list has one record for each lesson of the catalogue, in the catalogue's order. */
  sections: listOf(readSection),
  course: shape({
    catalogLevel: text,
    courseArrangement: listOf(readChapter),
    courseCatalog: listOf(shape({ sectionList: listOf(readChapter) })),
  }),
});
export type KnowGraph = ReturnType<typeof readKnowGraph>;

export const readWeekFinishInfo = shape({
  historyReviewCount: number,
  totalActualDurationMin: number,
  /** A percentage. */
  avgCorrectRate: finite,
  dayStats: listOf(shape({ liveTaskNames: text })),
});
export type WeekFinishInfo = ReturnType<typeof readWeekFinishInfo>;

export const readKnowReview = shape({
  id: number,
  subject: text,
  knowledgePoint: text,
  /** A date such as "2026-03-09". */
  weekDate: text,
  reviewContent: text,
});
export type KnowReviewRecord = ReturnType<typeof readKnowReview>;
