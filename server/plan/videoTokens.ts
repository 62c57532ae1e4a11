// Issues tokens for the video vendor's player, and the codes of live rooms, to those who may watch. The vendor's response is
// passed on as JSON text.
import { randomBytes } from 'node:crypto';
import { calls, refuse, type Call } from '../call';
import { courseIdIn, lessonsOf } from '../catalogue/courses/catalogues';
import { courseById } from '../catalogue/courses/courses';
import { liveClassIn } from '../catalogue/courses/liveClasses';
import { mustStudy, noteUse } from './enrolment';

/** Refuses a caller who may not study the course. */
function openPaidFilm(call: Call, film: Film): void {
  mustStudy(call, film.courseId);
  noteUse(call, film);
}

interface Film {
  courseId: number;
  name: string;
  /** Whether every signed-in user may watch it. */
  isOpen: boolean;
  sessionId?: string;
  /** The code to join a live room with. */
  stuCode?: string;
}

function lessonWith(call: Call, key: 'videoId' | 'roomId'): Film | undefined {
  const id = call.text(key);
  const course = courseById(courseIdIn(id));
  const found = course && lessonsOf(course, call.now).find(({ lesson }) => lesson[key] === id);
  if (!found) return undefined;
  const { name, sessionId, stuCode } = found.lesson;
  return { courseId: course.id, name, isOpen: found.isTrial, sessionId, stuCode };
}

function timetabled(call: Call): Film | undefined {
  const live = liveClassIn(call.text('roomId'), call.now);
  return live && { ...live.courseRoom, courseId: live.courseId, name: live.name, isOpen: live.ifFree === 0 };
}

/** A live class of a course, or one of the timetable. */
const liveRoom = (call: Call) => lessonWith(call, 'roomId') ?? timetabled(call);

function vendorAnswer(call: Call, film: Film | undefined, missing: string): string {
  if (!film) return JSON.stringify({ code: 1, msg: missing, data: null });
  if (!film.isOpen) openPaidFilm(call, film);
  return JSON.stringify({ code: 0, msg: '', data: { token: randomBytes(16).toString('hex') } });
}

export default calls({
  'GET /api/teach/courseVideo/getRoomCode': (call) => {
    const room = liveRoom(call);
    if (!room?.stuCode) return refuse('直播房间还未创建！！', 404);
    if (!room.isOpen) openPaidFilm(call, room);
    return room.stuCode;
  },

  'GET /api/teach/courseVideo/getBjyPlayBackToken': (call) => {
    const room = liveRoom(call);
    return vendorAnswer(call, room?.sessionId ? room : undefined, '回放不存在');
  },

  'GET /api/teach/courseVideo/getBjyOnDemandToken': (call) =>
    vendorAnswer(call, lessonWith(call, 'videoId'), '视频不存在或还在转码'),
});
