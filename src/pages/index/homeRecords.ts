// What the service tells the home tab, read into what its screen needs.
import { asSent, flag, from, list, listOf, maybe, number, record, shape, text } from '@/api/read';

const firstPicture = (pictures: unknown) => text(record(list(pictures)[0]).url);

/** A display count, drawn anew each time: from 0.1k to 1.6k. */
function livePeopleNum(): string {
  const drawn = 100 + Math.floor(Math.random() * 1501);
  return `${(Math.floor(drawn / 100) / 10).toFixed(1)}k`;
}

export const readLive = shape({
  id: number,
  courseId: number,
  name: text,
  teacher: text,
  videoImg: firstPicture,
  /** "2026-03-09 19:30" */
  startTime: text,
  endTime: text,
  /** -1 on air, -2 over, 0 not booked, 1 booked. */
  appointment: number,
  /** 0: open to everyone who is signed in; anything else: for enrolled students. */
  ifFree: asSent,
  /** Without a `stuCode` there is no room yet, without a `sessionId` no recording. */
  courseRoom: shape({ roomId: text, sessionId: text, stuCode: text }),
  courseTag: listOf(text),
  peopleNum: livePeopleNum,
});
export type LiveClass = ReturnType<typeof readLive>;

const readTeacher = shape({ tchName: text, tchImg: firstPicture });
export type Teacher = ReturnType<typeof readTeacher>;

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

export const readBanner = shape({ imgUrl: text, goType: text, path: text, ghId: text, courseId: text });
export type Banner = ReturnType<typeof readBanner>;

/** Where a picture leads; see targets.ts. */
export type Target = Omit<Banner, 'imgUrl'>;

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
