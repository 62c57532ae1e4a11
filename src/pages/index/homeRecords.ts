// What the service tells the home tab, read into what its screen needs.
import { flag, from, listOf, maybe, number, shape, text } from '@/api/read';
import { firstPicture, readLive } from '@/features/lessons/liveClasses';

const readTeacher = shape({ tchName: text, tchImg: firstPicture });

/** A course or a package of courses. */
export const readCourse = shape({
  id: number,
  name: text,
  courseType: text,
  courseImg: firstPicture,
  courseTag: listOf(text),
  /** Absent when the service does not tell. */
  teacherInfo: (teachers) => (Array.isArray(teachers) ? teachers.map(readTeacher) : undefined),
  price: text,
  /** The price in Apple's store. */
  marketPrice: text,
  peopleNum: number,
  /** The student is enrolled. */
  userEntry: flag,
});
export type Course = ReturnType<typeof readCourse>;

export const readLists = shape({
  live: from('LiveList', listOf(readLive)),
  courses: from('courseList', listOf(readCourse)),
  packages: from('courseMultipleList', listOf(readCourse)),
});
export type Lists = ReturnType<typeof readLists>;

export const readBanner = shape({
  imgUrl: text,
  /** What the picture announces, for those who cannot see it. */
  name: text,
  goType: text,
  path: text,
  ghId: text,
  courseId: text,
});
export type Banner = ReturnType<typeof readBanner>;

/** Where a picture leads; see targets.ts. */
export type Target = Omit<Banner, 'imgUrl' | 'name'>;

const readNamedPopUp = shape({
  id: number,
  popImgUrl: text,
  goType: text,
  goPath: text,
  /** On how many days it shows; 0: on every day. */
  showNum: number,
  /** The storage key of its showings. */
  popSign: text,
});
export const readPopUp = maybe(readNamedPopUp);
export type PopUp = ReturnType<typeof readNamedPopUp>;
