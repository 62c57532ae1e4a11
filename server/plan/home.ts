// The course lists of the home tab, which need no login. The account id in a request is not verified, and serves only
// to mark the enrolled courses and the booked classes.
import { DateAddDay, readDate } from '@/utils/dateUtils';
import { calls, type Call } from '../call';
import { courses, packagesOf } from '../catalogue/courses/courses';
import { liveClassesOf, type LiveClass } from '../catalogue/courses/liveClasses';
import { isEnrolled } from './enrolment';
import { isBooked, withoutPaidCode } from './liveCalendar';

const category = (call: Call) => call.text('largeCategory');

/** -1 on air, -2 over, 0 not booked, 1 booked. */
function appointment(call: Call, live: LiveClass): number {
  if (readDate(live.endTime) <= call.now) return -2;
  if (readDate(live.startTime) <= call.now) return -1;
  return Number(isBooked(call, call.text('userOpenid'), live));
}

/** Running classes come first, then the upcoming ones, and last the newest recording. */
function liveClasses(call: Call, tab: string) {
  const days = [-1, 0, 1].map((later) => DateAddDay(call.now, later));
  const all = days
    .flatMap((day) => liveClassesOf(day, tab, call.now))
    .map(withoutPaidCode)
    .map((live) => ({ ...live, appointment: appointment(call, live) }));
  const ahead = all.filter((live) => live.appointment !== -2);
  const recorded = all.filter((live) => live.courseRoom.sessionId !== '');
  return [...ahead.slice(0, 5), ...recorded.slice(-1)];
}

const withEnrolment = (call: Call, listed: typeof courses) =>
  listed.map((course) => ({ ...course, userEntry: isEnrolled(call, call.text('userOpenid'), course.id) }));

export default calls({
  'GET /api/noToken/teach/getAppRecommendCourse': (call) => {
    const tab = category(call) === '财会证书' ? '财会证书' : '推荐';
    const free = courses.filter((course) => course.price === 0 && course.tab === tab);
    return {
      LiveList: liveClasses(call, tab),
      courseList: withEnrolment(call, free),
      courseMultipleList: packagesOf(category(call)),
    };
  },

  'GET /api/noToken/teach/getAppTabCourse': (call) => ({
    LiveList: liveClasses(call, call.text('tabs')),
    courseList: withEnrolment(
      call,
      courses.filter((course) => course.price > 0 && course.tab === call.text('tabs')),
    ),
  }),
});
