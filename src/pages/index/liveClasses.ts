// Entering a live class or its recording, and asking for a reminder of one to come.
import { Refusal } from '@/api/refusal';
import { isSignedIn } from '@/api/user';
import { beginWay } from '@/components/beginWay';
import { checkLogin, tellFailure } from '@/components/checkLogin';
import { checkAdmitted, openCourseDetails } from '@/components/lessons/enrolment';
import { showLoading, toast } from '@/platform/dialogs';
import { readDate } from '@/utils/dateUtils';
import { bookLive } from './homeApi';
import type { LiveClass } from './homeRecords';

/** Both tabs lead the same way, but a recommended class that was paid for always opens its room. */
async function enter(live: LiveClass, from: 'recommended' | 'tab', showBtn: boolean): Promise<unknown> {
  const { stuCode, roomId, sessionId } = live.courseRoom;
  const paid = live.ifFree !== 0;
  if (!stuCode) return toast('直播房间还未创建！！');
  const isWanted = beginWay();
  const admitted = !paid || (await checkAdmitted(live.courseId));
  if (admitted === undefined || !isWanted()) return undefined;
  if (!admitted) {
    void toast('您还未报名该课程，请先报名');
    return openCourseDetails(live.courseId, showBtn);
  }
  // The player is no part of the first load.
  const { openRecording, openRoom } = await import('@/components/lessons/videos');
  if (!isWanted()) return undefined;
  if ((paid && from === 'recommended') || readDate(live.endTime) > new Date()) return openRoom(stuCode);
  if (!sessionId) return toast(`${from === 'recommended' ? '直接' : '直播'}已结束,视频回放还在更新中！`);
  const { code } = await openRecording(roomId, sessionId);
  return code === 0 ? undefined : toast(code === 1 ? '回放教室不存在或已删除' : '课堂打开失败，请稍后再试');
}

export async function enterLive(
  live: LiveClass,
  from: 'recommended' | 'tab',
  showBtn: boolean,
): Promise<void> {
  if (!checkLogin()) return;
  try {
    await enter(live, from, showBtn);
  } catch (failure) {
    tellFailure(
      failure,
      failure instanceof Refusal ? '课堂信息加载失败，请稍后再试' : '网络异常，请稍后重试',
    );
  }
}

/** Gives whether the class is booked now; the student has been told. */
export async function yyVideo(live: LiveClass): Promise<boolean> {
  if (!isSignedIn()) {
    void toast('请先登陆哦~');
    return false;
  }
  const hideLoading = showLoading('预约提交中...', { mask: true });
  try {
    await bookLive(live);
    void toast('预约成功！');
    return true;
  } catch (failure) {
    tellFailure(failure, failure instanceof Refusal ? '预约失败，请稍后再试！' : '网络异常，请稍后重试');
    return false;
  } finally {
    hideLoading();
  }
}
