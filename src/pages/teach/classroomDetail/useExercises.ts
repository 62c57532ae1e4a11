// The way from the classroom to its lessons' exercises, and what their pages tell it.
import { maybe, record } from '@/api/read';
import { currentOwner } from '@/api/user';
import { getSectionByIndices, readPosition, type LessonPosition } from '@/components/lessons/catalogue';
import { showLoading } from '@/platform/dialogs';
import { pages, push } from '@/shell';
import type { Course } from '../course';
import { exerciseUrl } from '../exercise';

export function useExercises(courseOf: () => Course | undefined) {
  let saving: Promise<unknown> | undefined;

  function lessonAt(position: LessonPosition) {
    const course = courseOf();
    return course && getSectionByIndices(course.catalogue, position)?.lesson;
  }

  /** An exercise opens with the record that is known here: without the one on its way, it would show older answers. */
  async function openExercise(position: LessonPosition) {
    const onTop = pages().at(-1);
    if (saving) await saving.finally(showLoading('正在保存…', { mask: true }));
    const [course, lesson] = [courseOf(), lessonAt(position)];
    if (course && lesson && pages().at(-1) === onTop)
      await push(exerciseUrl(course, lesson, position, currentOwner()));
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
    if (lesson) lesson.exerciseRecord = maybe(record)(record(stored).exerciseRecord);
  }

  return { openExercise, expectExercise, updateExercise };
}
