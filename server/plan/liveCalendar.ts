// The live classes of one day, for the calendar.
import { readDate } from '@/utils/dateUtils';
import { calls, refuse } from '../call';
import { liveClassesOf } from '../samples/liveClasses';
import { bookings, withoutPaidCode } from './enrolment';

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
        appointment: call.records(bookings).find({ userOpenid, videoId: live.id }) ? 1 : 0,
      }));
  },
});
