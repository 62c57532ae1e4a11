// The ways from a card into a course. `showBtn` is the purchase mode that the course pages are told: true for prices and
// buttons of our own, false for Apple's store.
import { checkLogin } from '@/components/actions/checkLogin';
import { claimCourse, openClassroom, openCourseDetails } from '@/features/lessons/enrolment';
import type { Course } from './homeRecords';

/** A card knows whether the student is enrolled. */
export async function goCourseDetail({ id, userEntry }: Course, showBtn: boolean): Promise<void> {
  if (!userEntry) await openCourseDetails(id, showBtn);
  else if (checkLogin()) await openClassroom(id);
}

/** Enrols the student in a free course; gives whether they are enrolled now. */
export const freeUpload = async (course: Course): Promise<boolean> =>
  checkLogin() && (await claimCourse(course)) === true;
