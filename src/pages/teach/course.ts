// The readers for courses and enrolments.
import { finite, flag, listOf, maybe, number, shape, text } from '@/api/read';
import { readCatalogue, readProgress } from '@/features/lessons/catalogue';
import { firstPicture } from '@/features/lessons/liveClasses';

const readTeachers = listOf(shape({ tchName: text, tchImg: firstPicture }));

/** The fields that a course and a package of courses have in common. */
export const offerFields = {
  id: number,
  name: text,
  /** The subject of the course, or the exam for which it prepares. */
  courseType: text,
  courseImg: firstPicture,
  courseTag: listOf(text),
  teacherInfo: readTeachers,
  /** The price in yuan. A free course costs 0. */
  price: finite,
  /** The price of the in-app purchase. */
  marketPrice: finite,
  peopleNum: number,
  courseHour: number,
  startTime: text,
  endTime: text,
  /** The description as HTML. */
  courseDetail: text,
};

export type Offer = { [Name in keyof typeof offerFields]: ReturnType<(typeof offerFields)[Name]> };

export const readListedCourse = shape({
  ...offerFields,
  userEntry: flag,
  /** A search also finds packages. Only they have `courseIds`. */
  isPackage: (_, { courseIds }) => Array.isArray(courseIds),
});
export type ListedCourse = ReturnType<typeof readListedCourse>;

export const readCourse = shape({
  ...offerFields,
  catalogue: (_, { catalogLevel, courseArrangement, courseCatalog }) =>
    readCatalogue({ catalogLevel, muluList: catalogLevel === 'two' ? courseArrangement : courseCatalog }),
  courseMaterial: listOf(shape({ name: text, materialUrl: text })),
  bookAnswer: text,
  /** Whether its lessons may be downloaded. */
  showDown: (value) => finite(value) !== 0,
});
export type Course = ReturnType<typeof readCourse>;

export const readClassroom = shape({
  course: (_, { teachCourseDetails }) => readCourse(teachCourseDetails),
  /** The lesson that was watched last. */
  userNewLookRecord: maybe(readProgress),
});
export type Classroom = ReturnType<typeof readClassroom>;

export const readEnrolment = shape({
  id: number,
  courseId: number,
  courseName: text,
  checkStatus: text,
  teacherInfo: readTeachers,
  createTime: text,
});
export type Enrolment = ReturnType<typeof readEnrolment>;

/** The addresses of the teachers' pictures. A course without teachers gets `standIns` empty ones. */
export const facesOf = ({ teacherInfo }: Pick<Offer, 'teacherInfo'>, standIns: number): string[] =>
  teacherInfo.length > 0 ? teacherInfo.map(({ tchImg }) => tchImg) : Array<string>(standIns).fill('');

export const teachersOf = ({ teacherInfo }: Offer): string =>
  teacherInfo.map(({ tchName }) => tchName).join('、');
