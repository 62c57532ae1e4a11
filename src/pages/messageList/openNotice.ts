// Where a tap on a notice leads.
import { isStudent, readUser } from '@/api/user';
import { beginNavigation } from '@/components/actions/beginNavigation';
import { isSignedInOrTold } from '@/components/actions/checkLogin';
import { checkAdmitted, enterCourse, openCourseDetails } from '@/features/lessons/enrolment';
import { toast } from '@/platform/dialogs';
import { push } from '@/shell';
import { readDate } from '@/utils/dateUtils';
import { pageUrl } from '@/utils/pageUrl';
import { noticeType, staffNotices, type Notice } from './messageItems';

const transferRecord = '/pages/systemBg/jobTransferRecord/jobTransferRecord';

/** A notice's `toPage` was written by another user's phone: only these pages open, and none is given arguments. */
const studentPages: PageRoute[] = ['/pages/essayCorrect/lookJobs/lookJobs'];
const staffPages: PageRoute[] = [
  ...studentPages,
  '/pages/systemBg/myCorrect/myCorrect',
  '/pages/systemBg/checkCorrect/checkCorrect',
  transferRecord,
];

async function openEssayPage({ toPage, msgTitle }: Notice): Promise<void> {
  // Only the part before "?" is compared, and what opens is the listed route itself.
  // "/pages/essayCorrect/lookJobs/lookJobs?id=5" thus opens without its argument.
  const route = (isStudent() ? studentPages : staffPages).find((page) => page === toPage.split('?')[0]);
  const key = staffNotices.get(msgTitle)?.key;
  // A title that is not among `staffNotices` has no key and needs no permission.
  if (route && (!key || readUser().appAuth.includes(key))) await push(route);
}

async function enterLive({ createTime, pageParam: { courseId, stuCode, ifFree } }: Notice): Promise<unknown> {
  // A class is open through the day on which its notice was created: one from "2026-03-09
  // 07:00:00" ends after 23:59:59 that day.
  if (new Date() > readDate(`${createTime.slice(0, 10)} 23:59:59`)) return toast('当前直播已结束');
  if (!stuCode || !courseId) return toast('直播房间还未创建！！');
  // Taken before the check is awaited, so that its late result opens nothing once the user has
  // gone elsewhere.
  const isWanted = beginNavigation();
  const admitted = ifFree === 0 || (await checkAdmitted(courseId));
  // Undefined means that the check gave no answer, so nothing is said. False goes on to the
  // message and the course's page.
  if (admitted === undefined || !isWanted()) return undefined;
  // The player's code is large, so it loads only when a room opens.
  if (admitted) return (await import('@/features/lessons/videos')).openRoom(stuCode);
  void toast('您还未报名该课程，请先报名');
  return openCourseDetails(courseId, true);
}

async function follow(notice: Notice): Promise<unknown> {
  switch (notice.type) {
    case noticeType.live:
      return enterLive(notice);
    case noticeType.essay:
      return openEssayPage(notice);
    case noticeType.transfer:
      return !isStudent() && push(pageUrl(transferRecord, { notice: notice.msg }));
    case noticeType.contract:
      return isSignedInOrTold('请先登录') && push('/pages/contract/myContract/myContract');
    // System, report and planner notices lead nowhere; a tap just marks them as read.
    default:
      return undefined;
  }
}

export async function openNotice(notice: Notice, markRead: () => Promise<void>): Promise<void> {
  const { courseId } = notice.pageParam;
  // Here the notice is marked at the same time as it is followed, whether or not a page opens. A
  // course reminder without a course id also goes this way.
  if (notice.type !== noticeType.course || !courseId) await Promise.all([markRead(), follow(notice)]);
  // A reminder stays unread when its course did not open.
  else if (await enterCourse(courseId, true)) await markRead();
}
