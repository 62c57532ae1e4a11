// The chapters of a subject with the student's progress in them.
import { flag, isRecord, listOf, number, record, shape, text } from '@/api/read';
import type { PracticeParameters } from '@/questions/bank/practiceKit';
import type { QueSet } from './queSet';
import type { Subject } from './subjects';

const progress = {
  /** Answered, of all. It may be more than all: questions are withdrawn. */
  queNo: number,
  quenum: number,
  /** Mastery in stars, up to five, in halves. */
  rate: number,
};
export type Progress = Record<keyof typeof progress, number>;

const readSection = shape({ section: text, ...progress });
export type Section = ReturnType<typeof readSection>;

const readChapter = shape({
  chapter: text,
  ...progress,
  /** 1 while its sections are shown. */
  t: number,
  context: listOf(readSection),
});
export type Chapter = ReturnType<typeof readChapter>;

export interface ChapterTree {
  /** Whose tree it is, whatever is chosen meanwhile. */
  of: Subject;
  queTypeId: number | string;
  questList: Chapter[];
  /** Where the student last practised; `ifNew`: nowhere yet, and this is where to begin. */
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

/** The length of a line that is filled as far as the student has come. */
export const progressLine = ({ queNo, quenum }: Progress): string =>
  `${(100 * Math.min(queNo, quenum)) / (quenum || 1)}%`;

/** The chapter to go on with; none after the last one. */
export function chapterToContinue({ newAnswer, questList }: ChapterTree): Chapter | undefined {
  if (!newAnswer || !isFinished(newAnswer)) return newAnswer ?? undefined;
  const place = questList.findIndex(({ chapter }) => chapter === newAnswer.chapter);
  return place < 0 ? undefined : questList[place + 1];
}

/** Opens a closed chapter and closes an open one. */
export const panel = (tree: ChapterTree, toggled: Chapter): ChapterTree => ({
  ...tree,
  questList: tree.questList.map((chapter) =>
    chapter === toggled ? { ...chapter, t: chapter.t === 0 ? 1 : 0 } : chapter,
  ),
});

/** New figures for the tree on screen leave its chapters as the student has opened them. */
export function withOpened(tree: ChapterTree, before: ChapterTree | undefined): ChapterTree {
  if (before?.of !== tree.of) return tree;
  const opened = new Map(before.questList.map(({ chapter, t }) => [chapter, t]));
  const questList = tree.questList.map((chapter) => ({
    ...chapter,
    t: opened.get(chapter.chapter) ?? chapter.t,
  }));
  return { ...tree, questList };
}

/** What a practice of a whole chapter, or of one section, is told. */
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
