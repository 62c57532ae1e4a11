// Opens the exercises of a classroom's lessons, and takes over what their pages report.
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
   * An exercise begins with what was saved, so a save that is on its way is awaited first. The exercise pages limit that
   * to a few seconds, in which the student can also do something else.
   */
  async function openExercise(position: LessonPosition) {
    const isWanted = beginNavigation();
    if (saving) await saving.finally(showLoading('正在保存…'));
    const [course, lesson] = [courseOf(), lessonAt(position)];
    if (course && lesson && isWanted()) await push(exerciseUrl(course, lesson, position, currentOwner()));
  }

  /** The page that sends a record shows its own message when the request fails. */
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
