// The calendar of live classes, and the bookings with which students ask to be reminded of a class.
import { readDate } from '@/utils/dateUtils';
import { calls, refuse, refuseForGood, type Call } from '../call';
import { kind, type Stored } from '../records';
import { liveClassesOf, liveClassIn, type LiveClass } from '../catalogue/courses/liveClasses';

interface Booking extends Stored {
  userOpenid: string;
  videoId: number;
  videoName: string;
  cid: string;
  pushTime: number;
}

const bookings = kind<Booking>('booking');

export const isBooked = (call: Call, userOpenid: string, { id }: LiveClass): boolean =>
  call.records(bookings).find({ userOpenid, videoId: id }) !== undefined;

/** What is sent in place of a paid class's room code. The app asks for the code with `getRoomCode`, as it does for a token. */
export const withheldCode = { stuCode: '******', isCodeWithheld: true };

export function withoutPaidCode(live: LiveClass) {
  if (live.ifFree === 0 || !live.courseRoom.stuCode) return live;
  return { ...live, courseRoom: { ...live.courseRoom, ...withheldCode } };
}

export default calls({
  'GET /api/teach/courseVideo/liveListByUserOpenid': (call) => {
    const userOpenid = call.owner();
    const day = readDate(call.text('dayDate'));
    if (Number.isNaN(day.getTime())) refuse('日期不正确');
    const tabs = call.text('largeCategory') === '财会证书' ? ['财会证书'] : ['推荐', '管英', '复试'];
    return tabs
      .flatMap((tab) => liveClassesOf(day, tab, call.now))
      .map((live) => ({
        ...withoutPaidCode(live),
        endTime: live.endTime.slice(0, -':00'.length),
        appointment: Number(isBooked(call, userOpenid, live)),
      }));
  },

  'POST /api/teach/videoPush/add': (call) => {
    const userOpenid = call.owner();
    const videoId = call.number('videoId');
    const booking = {
      userOpenid,
      videoId,
      videoName: call.text('videoName'),
      cid: call.text('cid'),
      pushTime: call.number('pushTime'),
    };
    const known = call.records(bookings).find({ userOpenid, videoId });
    if (known) return known.id;
    const live = liveClassIn(`room-${videoId}`, call.now);
    if (!live || readDate(live.startTime) <= call.now) refuseForGood('直播已开始或已结束，不能预约');
    return call.records(bookings).add(booking).id;
  },
});
