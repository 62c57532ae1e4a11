// The way from the classroom to its lessons' exercises, and what their pages tell it.
import { maybe, record } from '@/api/read';
import { currentOwner } from '@/api/user';
import { beginNavigation } from '@/components/actions/beginNavigation';
import { getSectionByIndices, readPosition, type LessonPosition } from '@/features/lessons/catalogue';
import { showLoading } from '@/platform/dialogs';
import { push } from '@/shell';
import type { Course } from '../course';
import { exerciseUrl } from '../exercise';

export function useExercises(courseOf: () => Course | undefined) {
  let saving: Promise<unknown> | undefined;

  function lessonAt(position: LessonPosition) {
    const course = courseOf();
    return course && getSectionByIndices(course.catalogue, position)?.lesson;
  }

  /**
   * A record that is on its way could arrive after that of the next visit, and put older answers in its place. On a dead
   * line it is on its way for a minute, and the student can do something else meanwhile.
   */
  async function openExercise(position: LessonPosition) {
    const isWanted = beginNavigation();
    if (saving) await saving.finally(showLoading('正在保存…'));
    const [course, lesson] = [courseOf(), lessonAt(position)];
    if (course && lesson && isWanted()) await push(exerciseUrl(course, lesson, position, currentOwner()));
  }

  /** The page that sends a record says itself when that fails. */
  function expectExercise(stored: Promise<unknown>) {
    const all = Promise.allSettled([saving, stored]).then(() => {
      if (saving === all) saving = undefined;
    });
    saving = all;
  }

  function updateExercise(stored: unknown) {
    const lesson = lessonAt(readPosition(stored));
    if (!lesson) return;
    const { exerciseList = lesson.exerciseList, exerciseRecord } = record(stored);
    lesson.exerciseList = maybe(record)(exerciseList);
    lesson.exerciseRecord = maybe(record)(exerciseRecord);
  }

  return { openExercise, expectExercise, updateExercise };
}
