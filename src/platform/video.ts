// The video vendor's modules: live classrooms and their recordings, each a screen of its own.
import { PlatformFailure } from './failure';
import { device, recordCall } from './simulated/device';
import { goOutside } from './simulated/outside';

async function openModule(call: string, title: string, details: string[], leaveText: string): Promise<void> {
  if (device().video === 'failing') return Promise.reject(new PlatformFailure(`${call}:fail`));
  void goOutside({ owner: '课堂', title, details, leaveText });
  return Promise.resolve();
}

/** Enters the live classroom with the student's join code; settles when it has opened, or could not be. */
export function startLiveEETemplateWithCode(
  stuCode: string,
  nickName: string,
  options: { screenShot: boolean; screenRecording: boolean },
): Promise<void> {
  recordCall('startLiveEETemplateWithCode', { stuCode, nickName, options });
  return openModule('startLiveEETemplateWithCode', '直播教室', [`参加码 ${stuCode}`, nickName], '离开教室');
}

/** Plays the recording of a live class; without `session_id` the room's only one. */
export function startPlayback(
  roomId: string | number,
  token: string,
  options: { session_id?: string | number },
): Promise<void> {
  recordCall('startPlayback', { roomId, options });
  const details = [`教室 ${roomId}`, ...(options.session_id ? [`第 ${options.session_id} 场`] : [])];
  if (!token) return Promise.reject(new PlatformFailure('startPlayback:fail no token'));
  return openModule('startPlayback', '课程回放', details, '关闭回放');
}
