// The chapters of a subject, with the student's progress in each.
import { flag, isRecord, listOf, number, record, shape, text } from '@/api/read';
import type { PracticeParameters } from '@/questions/bank/practiceKit';
import type { QueSet } from './queSet';
import type { Subject } from './subjects';

const progress = {
  /**
   * The number of answered questions (`queNo`) and of all questions (`quenum`). The first can be higher, because
   * questions are withdrawn.
   */
  queNo: number,
  quenum: number,
  /** The mastery from 0 to 5 stars, in halves. */
  rate: number,
};
export type Progress = Record<keyof typeof progress, number>;

const readSection = shape({ section: text, ...progress });
export type Section = ReturnType<typeof readSection>;

const readChapter = shape({
  chapter: text,
  ...progress,
  /** The value is 1 while the chapter's sections are shown. */
  t: number,
  context: listOf(readSection),
});
export type Chapter = ReturnType<typeof readChapter>;

export interface ChapterTree {
  /** The subject of this tree. The student may have chosen another one since it was requested. */
  of: Subject;
  queTypeId: number | string;
  questList: Chapter[];
  /**
   * The chapter in which the student practised last. With `ifNew`, the student has not practised yet, and this is the
   * first chapter.
   */
  newAnswer: (Chapter & { ifNew: boolean }) | null;
}

export function readChapterTree(of: Subject, data: unknown): ChapterTree {
  const { muluList, newAnswer } = record(data);
  const { id, queType } = record(muluList);
  return {
    of,
    queTypeId: typeof id === 'number' ? id : text(id),
    questList: listOf(readChapter)(queType),
    newAnswer: isRecord(newAnswer) ? { ...readChapter(newAnswer), ifNew: flag(newAnswer.ifNew) } : null,
  };
}

export const isFinished = ({ queNo, quenum }: Progress): boolean => queNo >= quenum;

export const progressText = ({ queNo, quenum }: Progress): string => `${Math.min(queNo, quenum)}/${quenum}`;

/** Returns the width of the progress bar. */
export const progressLine = ({ queNo, quenum }: Progress): string =>
  `${(100 * Math.min(queNo, quenum)) / (quenum || 1)}%`;

/** Returns the chapter to continue with, or undefined after the last one. */
export function chapterToContinue({ newAnswer, questList }: ChapterTree): Chapter | undefined {
  if (!newAnswer || !isFinished(newAnswer)) return newAnswer ?? undefined;
  const place = questList.findIndex(({ chapter }) => chapter === newAnswer.chapter);
  return place < 0 ? undefined : questList[place + 1];
}

/** Opens a closed chapter, or closes an open one. */
export const panel = (tree: ChapterTree, toggled: Chapter): ChapterTree => ({
  ...tree,
  questList: tree.questList.map((chapter) =>
    chapter === toggled ? { ...chapter, t: chapter.t === 0 ? 1 : 0 } : chapter,
  ),
});

/** Keeps the chapters open that the student has opened when new figures replace the tree. */
export function withOpened(tree: ChapterTree, before: ChapterTree | undefined): ChapterTree {
  if (before?.of !== tree.of) return tree;
  const opened = new Map(before.questList.map(({ chapter, t }) => [chapter, t]));
  const questList = tree.questList.map((chapter) => ({
    ...chapter,
    t: opened.get(chapter.chapter) ?? chapter.t,
  }));
  return { ...tree, questList };
}

/** Builds the argument of a practice page for a whole chapter or for one section. */
export const queinfoOf = (
  { of: { selType, subject, initial }, queTypeId }: ChapterTree,
  { chapter, section = '' }: { chapter: string; section?: string },
  { type, num }: QueSet,
): PracticeParameters => ({
  ...(initial && { courseType: initial.courseType, brushType: type }),
  subject,
  chapter,
  section,
  queTypeId,
  pageSize: num,
  classify: selType,
});
