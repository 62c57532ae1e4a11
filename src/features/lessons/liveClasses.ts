// Live classes. A student enters one or its recording, or asks for a reminder of an upcoming one.
import { asSent, flag, list, listOf, number, record, shape, text } from '@/api/read';
import { Refusal, refusalText } from '@/api/refusal';
import { planUrl } from '@/api/roots';
import { isNewId, service } from '@/api/service';
import { readUser } from '@/api/user';
import { toast } from '@/platform/dialogs';
import { storage } from '@/platform/storage';
import { readDate } from '@/utils/dateUtils';
import { beginNavigation } from '@/components/actions/beginNavigation';
import { checkLogin, isSignedInOrTold, tellFailure } from '@/components/actions/checkLogin';
import { useAction } from '@/components/actions/useAction';
import { checkAdmitted, openCourseDetails } from './enrolment';

export const firstPicture = (pictures: unknown) => text(record(list(pictures)[0]).url);

/** The number of viewers that is shown. It is random, from 0.1k to 1.6k. */
function livePeopleNum(): string {
  const drawn = 100 + Math.floor(Math.random() * 1501);
  return `${(Math.floor(drawn / 100) / 10).toFixed(1)}k`;
}

export const readLive = shape({
  id: number,
  courseId: number,
  name: text,
  courseType: text,
  teacher: text,
  videoImg: firstPicture,
  /** "2026-03-09 19:30" */
  startTime: text,
  endTime: text,
  /**
   * -1 while the class is on air, -2 when it is over. Before it starts, 1 if the student has booked a reminder, else 0.
   */
  appointment: number,
  /** 0: open to everyone who is signed in; anything else: for enrolled students. */
  ifFree: asSent,
  /** There is no room until it has a `stuCode`, and no recording until it has a `sessionId`. */
  courseRoom: shape({ roomId: text, sessionId: text, stuCode: text, isCodeWithheld: flag }),
  courseTag: listOf(text),
  peopleNum: livePeopleNum,
});
export type LiveClass = ReturnType<typeof readLive>;

/** From the tab 推荐, a paid class always opens its room. Any other class opens its recording once it has ended. */
async function enter(live: LiveClass, from: 'recommended' | 'tab', showBtn: boolean): Promise<unknown> {
  const { stuCode, roomId, sessionId } = live.courseRoom;
  const paid = live.ifFree !== 0;
  if (!stuCode) return toast('直播房间还未创建！！');
  const isWanted = beginNavigation();
  const admitted = !paid || (await checkAdmitted(live.courseId));
  if (admitted === undefined || !isWanted()) return undefined;
  if (!admitted) {
    void toast('您还未报名该课程，请先报名');
    return openCourseDetails(live.courseId, showBtn);
  }
  // A static import would put the player into the first load.
  const { openLiveRoom, openRecording } = await import('./videos');
  if (!isWanted()) return undefined;
  if ((paid && from === 'recommended') || readDate(live.endTime) > new Date())
    return openLiveRoom(live.courseRoom);
  if (!sessionId) return toast(`${from === 'recommended' ? '直接' : '直播'}已结束,视频回放还在更新中！`);
  const { code = 0 } = (await openRecording(roomId, sessionId)) ?? {};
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

/** Asks for a reminder of a live class. */
async function bookLive(live: LiveClass): Promise<void> {
  const { cid, userOpenid } = readUser();
  const { roomId, stuCode } = live.courseRoom;
  const booking = {
    videoId: live.id,
    courseId: live.courseId,
    roomId,
    stuCode,
    ifFree: live.ifFree,
    videoName: live.name,
    userOpenid,
    // The service stores these placeholders when it has no push id for the account.
    cid: ['', 'null', 'wxnull'].includes(cid) ? (storage.get('clientid') ?? '') : cid,
    pushTime: readDate(`${live.startTime}:00`).getTime(),
  };
  await service(planUrl).post('/api/teach/videoPush/add', booking, { owner: userOpenid, accepts: isNewId });
}

const { run: book } = useAction(
  async (live: LiveClass) => {
    await bookLive(live);
    void toast('预约成功！');
    return true;
  },
  {
    loading: '预约提交中...',
    failed: (failure) =>
      refusalText(failure instanceof Refusal ? '预约失败，请稍后再试！' : '网络异常，请稍后重试')(failure),
  },
);

/** Books a reminder and tells the student the outcome. Resolves with whether the class is booked now. */
export const yyVideo = async (live: LiveClass): Promise<boolean> =>
  isSignedInOrTold() && (await book(live)) === true;
