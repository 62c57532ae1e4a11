// Courses and enrolments as the course pages read them.
import { finite, flag, listOf, maybe, number, shape, text } from '@/api/read';
import { readCatalogue, readProgress } from '@/features/lessons/catalogue';
import { firstPicture } from '@/features/lessons/liveClasses';

const readTeachers = listOf(shape({ tchName: text, tchImg: firstPicture }));

/** What a course shares with a package of courses. */
export const offerFields = {
  id: number,
  name: text,
  /** The subject, or the exam that it serves. */
  courseType: text,
  courseImg: firstPicture,
  courseTag: listOf(text),
  teacherInfo: readTeachers,
  /** 0: free. */
  price: finite,
  /** The price in Apple's store. */
  marketPrice: finite,
  peopleNum: number,
  courseHour: number,
  startTime: text,
  endTime: text,
  /** HTML. */
  courseDetail: text,
};

export type Offer = { [Name in keyof typeof offerFields]: ReturnType<(typeof offerFields)[Name]> };

export const readListedCourse = shape({
  ...offerFields,
  userEntry: flag,
  /** A search also finds packages, which name their courses. */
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
  /** The order that paid for the course. Free courses and those that staff have opened have none. */
  orderSn: text,
  teacherInfo: readTeachers,
  createTime: text,
});
export type Enrolment = ReturnType<typeof readEnrolment>;

/** Their portraits; without teachers, so many stand-ins. */
export const facesOf = ({ teacherInfo }: Pick<Offer, 'teacherInfo'>, standIns: number): string[] =>
  teacherInfo.length > 0 ? teacherInfo.map(({ tchImg }) => tchImg) : Array<string>(standIns).fill('');

export const teachersOf = ({ teacherInfo }: Offer): string =>
  teacherInfo.map(({ tchName }) => tchName).join('、');
