// The catalogue of a course, with two or three levels. This module finds a lesson, tells how far it was watched, and
// chooses the next one.
import { finite, flag, listOf, maybe, number, record, shape, text, withRest } from '@/api/read';
import { divPrecision, mulPrecision } from '@/utils/decimalUtils';

const readLesson = withRest(
  shape({
    name: text,
    tags: text,
    /** "点播" (a video) or "直播" (a live class). */
    sectionType: text,
    /** A live class has a video id once its recording is published as a video. */
    videoId: text,
    roomId: text,
    /** Identifies the room's recording. The text "0" means its only recording, and the number 0 means none. */
    sessionId: (value) => (value === 0 ? '' : text(value)),
    /** The code to join the room with, or a placeholder while it is withheld; empty until there is a room. */
    stuCode: text,
    isCodeWithheld: flag,
    startTime: text,
    endTime: text,
    /** The second at which the student stopped. `courseTime` is the length of the video in seconds. */
    lookTime: number,
    courseTime: number,
    isFinish: number,
    /** When the student was at that position, in ms. It is 0 for a lesson that was never watched. */
    lookedAt: number,
    /** The questions of the lesson's exercise, and the student's answers. Both are passed on unchanged. */
    exerciseList: maybe(record),
    exerciseRecord: maybe(record),
  }),
);
export type CourseSection = ReturnType<typeof readLesson>;

/** A chapter, or a section of one. */
export interface CatalogueGroup<Child = CourseSection> {
  directory: string;
  /** 1: its lessons may be tried before enrolling. */
  freeView: number;
  /** 1: expanded. */
  isShow: number;
  sectionList: Child[];
}

export type Catalogue =
  | { catalogLevel: 'two'; muluList: CatalogueGroup[] }
  | { catalogLevel: 'three'; muluList: CatalogueGroup<CatalogueGroup>[] };

const groupOf = <Child>(readChild: (value: unknown) => Child) =>
  shape({ directory: text, freeView: number, isShow: number, sectionList: listOf(readChild) });

export function readCatalogue(value: unknown): Catalogue {
  const { catalogLevel, muluList } = record(value);
  return catalogLevel === 'two'
    ? { catalogLevel, muluList: listOf(groupOf(readLesson))(muluList) }
    : { catalogLevel: 'three', muluList: listOf(groupOf(groupOf(readLesson)))(muluList) };
}

/** The indexes of chapter, section and lesson. In a catalogue with two levels they are -1, chapter and lesson. */
export const readPosition = shape({
  oneMulu: (value) => finite(value) ?? -1,
  twoMulu: number,
  threeMulu: number,
});
export type LessonPosition = ReturnType<typeof readPosition>;

export const isSamePosition = (one: LessonPosition, other: LessonPosition): boolean =>
  one.oneMulu === other.oneMulu && one.twoMulu === other.twoMulu && one.threeMulu === other.threeMulu;

/** A lesson's address as records and other pages take it. */
export const lessonAddress = (courseId: number, { oneMulu, twoMulu, threeMulu }: LessonPosition) => ({
  courseId,
  oneMulu,
  twoMulu,
  threeMulu,
  muluNum: oneMulu === -1 ? 2 : 3,
});

const readReached = shape({ lookTime: number, courseTime: number, isFinish: number, lookedAt: number });
/** How far a lesson was watched, and when. */
type Reached = ReturnType<typeof readReached>;
export type Progress = LessonPosition & Reached;

export const readProgress = (value: unknown): Progress => ({ ...readPosition(value), ...readReached(value) });

/** Whether a position says nothing new, because a later one is known. */
export const isOutdated = (progress: Reached, known: Reached | undefined): boolean =>
  known !== undefined && progress.lookedAt < known.lookedAt;

/**
 * Adds a position to what is known of its lesson. Of two positions the later one counts, whichever arrives first. A
 * lesson that was once watched to its end stays finished.
 */
export function reachedWith(progress: Reached, known: Reached | undefined): Reached {
  const { lookTime, courseTime, lookedAt } = known && isOutdated(progress, known) ? known : progress;
  const isOver = progress.isFinish === 1 || progress.lookTime === progress.courseTime;
  return { lookTime, courseTime, lookedAt, isFinish: Number(isOver || known?.isFinish === 1) };
}

export interface PlacedLesson {
  lesson: CourseSection;
  position: LessonPosition;
  /** The chapter or section that directly contains the lesson. */
  group: CatalogueGroup;
}

export const lessonsOf = (group: CatalogueGroup, oneMulu: number, twoMulu: number): PlacedLesson[] =>
  group.sectionList.map((lesson, threeMulu) => ({
    lesson,
    group,
    position: { oneMulu, twoMulu, threeMulu },
  }));

/** Every lesson, in the order of the catalogue. */
export const flatSections = ({ catalogLevel, muluList }: Catalogue): PlacedLesson[] =>
  catalogLevel === 'two'
    ? muluList.flatMap((chapter, twoMulu) => lessonsOf(chapter, -1, twoMulu))
    : muluList.flatMap((chapter, oneMulu) =>
        chapter.sectionList.flatMap((section, twoMulu) => lessonsOf(section, oneMulu, twoMulu)),
      );

const indexOf = (lessons: PlacedLesson[], wanted: LessonPosition) =>
  lessons.findIndex(({ position }) => isSamePosition(position, wanted));

export function getSectionByIndices(
  catalogue: Catalogue,
  position: LessonPosition,
): PlacedLesson | undefined {
  const lessons = flatSections(catalogue);
  return lessons[indexOf(lessons, position)];
}

/** Expands the chapter and the section that hold a lesson. */
export function expandTo(catalogue: Catalogue, position: LessonPosition): void {
  const around = [catalogue.muluList[position.oneMulu], getSectionByIndices(catalogue, position)?.group];
  for (const group of around) if (group) group.isShow = 1;
}

/** Returns the next lesson with a video. If the catalogue has no lesson at `after`, that is the first one of all. */
export function nextVideo(catalogue: Catalogue, after?: LessonPosition): PlacedLesson | undefined {
  const lessons = flatSections(catalogue);
  return lessons.slice(after ? indexOf(lessons, after) + 1 : 0).find(({ lesson }) => lesson.videoId);
}

type Watched = Pick<Progress, 'lookTime' | 'courseTime'>;

/** A lesson counts as watched once the student has reached 95 % of it. */
export const isNearlyOver = ({ lookTime, courseTime }: Watched) =>
  courseTime > 0 && lookTime * 100 >= courseTime * 95;

export const shouldShowLessonTagSuccess = (lesson: CourseSection): boolean =>
  isNearlyOver(lesson) || (lesson.courseTime !== 0 && lesson.isFinish === 1);

/** Returns `part` ÷ `whole` × `steps`, rounded half up. */
const inSteps = (part: number, whole: number, steps: number) =>
  Math.round(divPrecision(mulPrecision(part, steps), whole));

/** How much was watched, in per cent. */
export const bfbFormat = ({ lookTime, courseTime }: Watched): string =>
  lookTime && courseTime ? (inSteps(lookTime, courseTime, 1000) / 10).toFixed(1) : '0';

/** How far into the course a lesson lies, from 0 to 1. */
export function scheduleOf(catalogue: Catalogue, position: LessonPosition): number {
  const lessons = flatSections(catalogue);
  return inSteps(indexOf(lessons, position) + 1, lessons.length, 100) / 100;
}

/** A finished lesson plays from its beginning. */
export const startSecond = ({ lookTime, isFinish }: CourseSection): number => (isFinish === 1 ? 0 : lookTime);

/** Writes a saved position into its lesson. */
export function updateLookTime(catalogue: Catalogue, progress: Progress): void {
  const { lesson } = getSectionByIndices(catalogue, progress) ?? {};
  if (lesson) Object.assign(lesson, reachedWith(progress, lesson));
}

/** Returns the lesson with which the student continues, or the message that says why there is none. */
export function goListenCourse(catalogue: Catalogue, latest?: Progress): PlacedLesson | string {
  if (!latest) return nextVideo(catalogue) ?? '暂无课程可播放';
  const last = getSectionByIndices(catalogue, latest);
  if (!isNearlyOver(latest)) return last?.lesson.videoId ? last : '当前章节不可播放';
  return (last && nextVideo(catalogue, latest)) ?? '本节已完成，暂无新视频内容可播放';
}
