// What the service tells the home tab, read into what its screen needs.
import { flag, isRecord, list, number, record, text } from '@/api/read';

export interface LiveClass {
  id: number;
  courseId: number;
  name: string;
  teacher: string;
  /** The first picture. */
  videoImg: string;
  /** "2026-03-09 19:30" */
  startTime: string;
  endTime: string;
  /** -1 on air, -2 over, 0 not booked, 1 booked. */
  appointment: number;
  /** 0: open to everyone who is signed in; anything else: for enrolled students. */
  ifFree: unknown;
  /** Without a `stuCode` there is no room yet, without a `sessionId` no recording. */
  courseRoom: { roomId: string; sessionId: string; stuCode: string };
  courseTag: string[];
  peopleNum: string;
}

export interface Teacher {
  tchName: string;
  tchImg: string;
}

/** A course or a package of courses. */
export interface Course {
  id: number;
  name: string;
  courseType: string;
  courseImg: string;
  courseTag: string[];
  /** Absent when the service does not tell. */
  teacherInfo: Teacher[] | undefined;
  price: string;
  /** The price in Apple's store. */
  marketPrice: string;
  peopleNum: number;
  /** The student is enrolled. */
  userEntry: boolean;
}

export interface Lists {
  live: LiveClass[];
  courses: Course[];
  packages: Course[];
}

/** Where a picture leads; see targets.ts. */
export interface Target {
  goType: string;
  path: string;
  ghId: string;
  courseId: string;
}

export interface Banner extends Target {
  imgUrl: string;
}

export interface PopUp {
  id: number;
  popImgUrl: string;
  goType: string;
  goPath: string;
  /** On how many days it shows; 0: on every day. */
  showNum: number;
  /** The storage key of its showings. */
  popSign: string;
}

const firstPicture = (pictures: unknown) => text(record(list(pictures)[0]).url);

/** A display count, drawn anew each time: from 0.1k to 1.6k. */
function livePeopleNum(): string {
  const drawn = 100 + Math.floor(Math.random() * 1501);
  return `${(Math.floor(drawn / 100) / 10).toFixed(1)}k`;
}

export function readLive(value: unknown): LiveClass {
  const live = record(value);
  const room = record(live.courseRoom);
  return {
    id: number(live.id),
    courseId: number(live.courseId),
    name: text(live.name),
    teacher: text(live.teacher),
    videoImg: firstPicture(live.videoImg),
    startTime: text(live.startTime),
    endTime: text(live.endTime),
    appointment: number(live.appointment),
    ifFree: live.ifFree,
    courseRoom: { roomId: text(room.roomId), sessionId: text(room.sessionId), stuCode: text(room.stuCode) },
    courseTag: list(live.courseTag).map(text),
    peopleNum: livePeopleNum(),
  };
}

function readTeacher(value: unknown): Teacher {
  const teacher = record(value);
  return { tchName: text(teacher.tchName), tchImg: firstPicture(teacher.tchImg) };
}

export function readCourse(value: unknown): Course {
  const course = record(value);
  return {
    id: number(course.id),
    name: text(course.name),
    courseType: text(course.courseType),
    courseImg: firstPicture(course.courseImg),
    courseTag: list(course.courseTag).map(text),
    teacherInfo: Array.isArray(course.teacherInfo) ? course.teacherInfo.map(readTeacher) : undefined,
    price: text(course.price),
    marketPrice: text(course.marketPrice),
    peopleNum: number(course.peopleNum),
    userEntry: flag(course.userEntry),
  };
}

export function readBanner(value: unknown): Banner {
  const banner = record(value);
  return {
    imgUrl: text(banner.imgUrl),
    goType: text(banner.goType),
    path: text(banner.path),
    ghId: text(banner.ghId),
    courseId: text(banner.courseId),
  };
}

export function readLists(data: unknown): Lists {
  const { LiveList, courseList, courseMultipleList } = record(data);
  return {
    live: list(LiveList).map(readLive),
    courses: list(courseList).map(readCourse),
    packages: list(courseMultipleList).map(readCourse),
  };
}

export function readPopUp(value: unknown): PopUp | undefined {
  if (!isRecord(value)) return undefined;
  return {
    id: number(value.id),
    popImgUrl: text(value.popImgUrl),
    goType: text(value.goType),
    goPath: text(value.goPath),
    showNum: number(value.showNum),
    popSign: text(value.popSign),
  };
}
