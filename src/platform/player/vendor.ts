// A stand-in for the video vendor's modules: the player, live rooms and their recordings. Each opens a screen of its
// own. A call resolves when its screen has opened, and rejects when that fails.
import { h } from 'vue';
import { openScreen } from '../dialogs';
import { PlatformFailure } from '../failure';
import { device, recordCall } from '../simulated/device';
import { storage } from '../storage';
import { filmId, playback, readFilm, video, type Film } from './download';
import VendorScreen from './VendorScreen.vue';

export interface VideoConfig {
  videoId: string;
  token: string;
  isLandscape: boolean;
  autoplay: boolean;
  /** The address of a downloaded film, which is played without a token. */
  localFilm?: string;
  userId?: string;
  userName?: string;
  supportBackgroundAudio?: boolean;
  screenShot?: boolean;
  screenRecording?: boolean;
}

export type PlayerStatus = 'STATE_PREPARED' | 'STATE_PLAYBACK_COMPLETED';

/** The content of one of the vendor's screens. */
export interface VendorShow {
  title: string;
  note?: string;
  leaveText: string;
  videoConfig: VideoConfig;
  live?: boolean;
  loop?: boolean;
  /** The second at which the film starts. */
  from?: number;
}

/**
 * The second at which each viewer has left each video. The player reports 0 before it has moved to that second, so 0 is
 * never stored.
 */
const breakPoints = {
  get: (viewing: string) => storage.get(`qrv:break-point:${viewing}`),
  set(viewing: string, seconds: number): void {
    if (seconds > 0 && seconds !== this.get(viewing)) storage.set(`qrv:break-point:${viewing}`, seconds);
  },
};

const showScreen = (show: VendorShow, onMoved?: (seconds: number) => void) =>
  openScreen(`课堂 ${show.title}`, (answer) => h(VendorScreen, { show, onMoved, onLeave: () => answer() }));

function openModule(call: string, show: VendorShow, onMoved?: (seconds: number) => void): Promise<void> {
  if (device().video === 'failing') return Promise.reject(new PlatformFailure(`${call}:fail`));
  if (!show.videoConfig.token) return Promise.reject(new PlatformFailure(`${call}:fail no token`));
  void showScreen(show, onMoved);
  return Promise.resolve();
}

const upright = (videoId: string, token: string) => ({ videoId, token, isLandscape: false, autoplay: true });

export function startVideo(
  videoId: string,
  token: string,
  options: {
    userId: string;
    userName: string;
    supportLooping: boolean;
    supportBreakPointPlay: boolean;
    isLandscape: boolean;
  },
): Promise<void> {
  recordCall('startVideo', { videoId, options });
  const viewing = `${options.userId} ${videoId}`;
  const show = {
    title: '课程视频',
    leaveText: '关闭视频',
    videoConfig: { ...upright(videoId, token), isLandscape: options.isLandscape },
    loop: options.supportLooping,
    from: options.supportBreakPointPlay ? breakPoints.get(viewing) : 0,
  };
  return openModule('startVideo', show, (seconds) => breakPoints.set(viewing, seconds));
}

/** Plays the recording of a live class. A room with only one recording needs no `session_id`. */
export function startPlayback(
  roomId: string | number,
  token: string,
  options: { session_id?: string | number },
): Promise<void> {
  recordCall('startPlayback', { roomId, options });
  const videoConfig = upright(String(roomId), token);
  return openModule('startPlayback', { title: '课程回放', leaveText: '关闭回放', videoConfig });
}

/** Plays a downloaded film. A video plays in landscape and in a loop, and starts where the student left it. */
async function startLocalFilm(film: Film, title: string): Promise<void> {
  const isVideo = film.type === 0;
  recordCall(isVideo ? 'startLocalVideo' : 'startLocalPlayback', film);
  const localFilm = URL.createObjectURL(await readFilm(film));
  const viewing = `local ${filmId(film)}`;
  const show = {
    title,
    leaveText: isVideo ? '关闭视频' : '关闭回放',
    videoConfig: { ...upright(filmId(film), ''), isLandscape: isVideo, localFilm },
    loop: isVideo,
    from: isVideo ? breakPoints.get(viewing) : 0,
  };
  void showScreen(show, (seconds) => breakPoints.set(viewing, seconds)).then(() =>
    URL.revokeObjectURL(localFilm),
  );
}

export const startLocalVideo = (videoId: string, title: string) => startLocalFilm(video(videoId), title);

export const startLocalPlayback = (roomId: string, sessionId: string, title: string) =>
  startLocalFilm(playback(roomId, sessionId), title);

/** Enters a live room with the student's join code. */
export function startLiveEETemplateWithCode(
  stuCode: string,
  nickName: string,
  options: { screenShot: boolean; screenRecording: boolean },
): Promise<void> {
  recordCall('startLiveEETemplateWithCode', { stuCode, nickName, options });
  return openModule('startLiveEETemplateWithCode', {
    title: '直播教室',
    note: `${nickName} 已进入教室`,
    leaveText: '离开教室',
    videoConfig: upright('live', stuCode),
    live: true,
    loop: true,
  });
}
