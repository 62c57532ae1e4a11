// Entering a live class or its recording, and asking for a reminder of one to come.
import { Refusal } from '@/api/refusal';
import { isSignedIn, readUser } from '@/api/user';
import { checkLogin, tellFailure } from '@/components/checkLogin';
import { showLoading, toast } from '@/platform/dialogs';
import { startLiveEETemplateWithCode, startPlayback } from '@/platform/video';
import { readDate } from '@/utils/dateUtils';
import { beginWay } from './beginWay';
import { checkAdmitted, openCourseDetails } from './courses';
import { bookLive, getBjyPlayBackToken } from './homeApi';
import type { LiveClass } from './homeRecords';

/** The vendor's screens say themselves what goes wrong in them, but not that they did not open. */
async function orTell(opening: Promise<void>): Promise<void> {
  try {
    await opening;
  } catch (error) {
    console.info('课堂未能打开', error);
    await toast('课堂打开失败，请稍后再试');
  }
}

const openRoom = ({ courseRoom: { stuCode } }: LiveClass) =>
  orTell(
    startLiveEETemplateWithCode(stuCode, readUser().nickName, { screenShot: true, screenRecording: false }),
  );

async function playRecording(live: LiveClass): Promise<void> {
  const { roomId, sessionId } = live.courseRoom;
  const isWanted = beginWay();
  const { code, token } = await getBjyPlayBackToken(live);
  if (!isWanted()) return;
  if (code === 1) return toast('回放教室不存在或已删除');
  // The vendor counts a room's recordings from 0, and takes the first without its number.
  await orTell(startPlayback(roomId, token, sessionId === '0' ? {} : { session_id: sessionId }));
}

/** Both tabs lead the same way, but a recommended class that was paid for always opens its room. */
async function enter(live: LiveClass, from: 'recommended' | 'tab', showBtn: boolean): Promise<unknown> {
  const { stuCode, sessionId } = live.courseRoom;
  const paid = live.ifFree !== 0;
  if (!stuCode) return toast('直播房间还未创建！！');
  const isWanted = beginWay();
  const admitted = !paid || (await checkAdmitted(live.courseId));
  if (admitted === undefined || !isWanted()) return undefined;
  if (!admitted) {
    void toast('您还未报名该课程，请先报名');
    return openCourseDetails(live.courseId, showBtn);
  }
  if (paid && from === 'recommended') return openRoom(live);
  if (readDate(live.endTime) > new Date()) return openRoom(live);
  if (sessionId) return playRecording(live);
  return toast(`${from === 'recommended' ? '直接' : '直播'}已结束,视频回放还在更新中！`);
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
