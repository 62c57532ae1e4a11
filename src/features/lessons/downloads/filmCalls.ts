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

const quietly = { indicator: false };

const videoCalls = (videoId: string) => ({
  fetchToken: () => videoToken(videoId, quietly),
  download: (token: string, report: Reporter) => downloadVideo(videoId, token, report),
  pause: () => pauseVideo(videoId),
  cancelAndDelete: () => cancelAndDeleteVideo(videoId),
  play: (title: string) => startLocalVideo(videoId, title),
});

const playbackCalls = (roomId: string, sessionId: string): ReturnType<typeof videoCalls> => ({
  fetchToken: () => recordingToken(roomId, sessionId, quietly),
  download: (token, report) => downloadPlayback(roomId, sessionId, token, report),
  pause: () => pausePlayback(roomId, sessionId),
  cancelAndDelete: () => cancelAndDeletePlayback(roomId, sessionId),
  play: (title) => startLocalPlayback(roomId, sessionId, title),
});

export const callsFor = (film: Film) =>
  film.type === 0 ? videoCalls(film.videoId) : playbackCalls(film.roomId, film.sessionId);
