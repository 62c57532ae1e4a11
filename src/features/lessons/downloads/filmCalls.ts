// The vendor has every call twice, for a video and for the recording of a live class. This chooses between them.
import {
  cancelAndDeletePlayback,
  cancelAndDeleteVideo,
  downloadPlayback,
  downloadVideo,
  pausePlayback,
  pauseVideo,
  type Film,
  type Reporter,
} from '@/platform/player/download';
import { startLocalPlayback, startLocalVideo } from '@/platform/player/vendor';
import { recordingToken, videoToken } from '../videos';

/**
 * The calls hold only the id, so a fresh set can be made for a film whenever one is needed.
 */
const videoCalls = (videoId: string) => ({
  // `mayAsk` is false by default here, although `requestUse` defaults to true. A caller has to
  // pass true when a tap stands behind the request.
  fetchToken: ({ mayAsk = false } = {}) => videoToken(videoId, { indicator: false, mayAsk }),
  download: (token: string, report: Reporter) => downloadVideo(videoId, token, report),
  pause: () => pauseVideo(videoId),
  cancelAndDelete: () => cancelAndDeleteVideo(videoId),
  play: (title: string) => startLocalVideo(videoId, title),
});

/**
 * The return type is taken from `videoCalls`. It types the parameters below, and a call that is
 * added there fails to compile until it exists here too.
 */
const playbackCalls = (roomId: string, sessionId: string): ReturnType<typeof videoCalls> => ({
  fetchToken: ({ mayAsk = false } = {}) => recordingToken(roomId, sessionId, { indicator: false, mayAsk }),
  download: (token, report) => downloadPlayback(roomId, sessionId, token, report),
  pause: () => pausePlayback(roomId, sessionId),
  cancelAndDelete: () => cancelAndDeletePlayback(roomId, sessionId),
  play: (title) => startLocalPlayback(roomId, sessionId, title),
});

/**
 * The test of `type` also narrows the union, which is what makes `roomId` and `sessionId` readable
 * in the other branch.
 */
export const callsFor = (film: Film) =>
  film.type === 0 ? videoCalls(film.videoId) : playbackCalls(film.roomId, film.sessionId);
