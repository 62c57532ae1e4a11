// Issues tokens for the video vendor's player to those who may watch. The vendor's response is passed on as JSON text.
import { randomBytes } from 'node:crypto';
import { calls, refuse, type Call } from '../call';
import { courseIdIn, lessonsOf } from '../catalogue/courses/catalogues';
import { courseById } from '../catalogue/courses/courses';
import { liveClassIn } from '../catalogue/courses/liveClasses';
import { mustStudy, noteUse } from './enrolment';

/** Refuses a caller who may not study the course. */
function openPaidFilm(call: Call, courseId: number): void {
  mustStudy(call, courseId);
  noteUse(call, courseId);
}

interface Film {
  courseId: number;
  /** Whether every signed-in user may watch it. */
  isOpen: boolean;
  sessionId?: string;
}

function lessonWith(call: Call, key: 'videoId' | 'roomId'): Film | undefined {
  const id = call.text(key);
  const course = courseById(courseIdIn(id));
  const found = course && lessonsOf(course, call.now).find(({ lesson }) => lesson[key] === id);
  return found && { courseId: course.id, isOpen: found.isTrial, sessionId: found.lesson.sessionId };
}

function timetabled(call: Call): Film | undefined {
  const live = liveClassIn(call.text('roomId'), call.now);
  return live && { courseId: live.courseId, isOpen: live.ifFree === 0, sessionId: live.courseRoom.sessionId };
}

function vendorAnswer(call: Call, film: Film | undefined, missing: string): string {
  if (!film) return JSON.stringify({ code: 1, msg: missing, data: null });
  if (!film.isOpen) openPaidFilm(call, film.courseId);
  return JSON.stringify({ code: 0, msg: '', data: { token: randomBytes(16).toString('hex') } });
}

export default calls({
  'GET /api/teach/courseVideo/getRoomCode': (call) => {
    const live = liveClassIn(call.text('roomId'), call.now);
    if (!live?.courseRoom.stuCode) return refuse('直播房间还未创建！！', 404);
    if (live.ifFree !== 0) openPaidFilm(call, live.courseId);
    return live.courseRoom.stuCode;
  },

  'GET /api/teach/courseVideo/getBjyPlayBackToken': (call) => {
    const room = lessonWith(call, 'roomId') ?? timetabled(call);
    return vendorAnswer(call, room?.sessionId ? room : undefined, '回放不存在');
  },

  'GET /api/teach/courseVideo/getBjyOnDemandToken': (call) =>
    vendorAnswer(call, lessonWith(call, 'videoId'), '视频不存在或还在转码'),
});
