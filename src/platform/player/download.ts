// A stand-in for the video vendor's download module. It requests a film in parts and stores each part as it arrives. So
// a download can be paused, and continues after the last stored part, even after a restart of the app.
import { diskOnFirstUse, isFull } from '../disk';
import { PlatformFailure } from '../failure';
import { readFile, removeFile } from '../files';
import { download } from '../http';
import { sampleFilm } from './film';

/** A video, or the recording of a live class. */
export type Film = { type: 0; videoId: string } | { type: 1; roomId: string; sessionId: string };

interface Lengths {
  downloadedLength: number;
  totalLength: number;
}

export const FINISHED = 4;
const UNFINISHED = 1;

type DownloadInfo = Film & Lengths & { status: typeof FINISHED | typeof UNFINISHED };

export type DownloadReport =
  ({ event: 'onProgress' | 'onFinish' } & Lengths) | { event: 'onError'; isDiskFull: boolean };

export type Reporter = (report: DownloadReport) => void;

/** The size of a part in bytes. It is so small that even the short sample film has several parts. */
const PART = 8192;

const infos = diskOnFirstUse<DownloadInfo>('quorvi-downloads');
const parts = diskOnFirstUse<ArrayBuffer>('quorvi-download-parts');

export const filmId = (film: Film): string =>
  film.type === 0 ? film.videoId : `${film.roomId}_${film.sessionId}`;

const keyOf = (film: Film) => `${film.type}/${filmId(film)}`;
const partKey = (film: Film, from: number) => `${keyOf(film)}/${from}`;

/** Without a length there may still be a first part, because that is stored before the film's length. */
const partKeys = (film: Film, totalLength = 0) =>
  Array.from({ length: Math.ceil(totalLength / PART) || 1 }, (_, index) => partKey(film, index * PART));

async function note(film: Film, downloadedLength: number, totalLength: number): Promise<DownloadInfo> {
  const status = downloadedLength === totalLength ? FINISHED : UNFINISHED;
  const info: DownloadInfo = { ...film, status, downloadedLength, totalLength };
  await (await infos()).write(keyOf(film), info, 'strict');
  return info;
}

const running = new Map<string, { stop: AbortController; ended: Promise<unknown> }>();

/** Stops the film's current download or deletion, and starts `work` once that has ended. */
function takeOver(film: Film, work: (signal: AbortSignal) => Promise<void>): Promise<void> {
  const before = running.get(keyOf(film));
  before?.stop.abort();
  const stop = new AbortController();
  const done = Promise.resolve(before?.ended).then(() => work(stop.signal));
  running.set(keyOf(film), { stop, ended: done.catch(() => undefined) });
  return done;
}

async function fetchPart(from: number, signal: AbortSignal) {
  signal.throwIfAborted();
  const { task, reply } = download({
    url: sampleFilm,
    header: { Range: `bytes=${from}-${from + PART - 1}` },
  });
  const abort = () => task.abort();
  signal.addEventListener('abort', abort);
  const { header, tempFilePath } = await reply.finally(() => signal.removeEventListener('abort', abort));
  const content = await (await readFile(tempFilePath)).arrayBuffer();
  await removeFile(tempFilePath);
  const totalLength = Number(
    new RegExp(`^bytes ${from}-\\d+/(\\d+)$`).exec(header['content-range'] ?? '')?.[1],
  );
  if (content.byteLength !== Math.min(PART, totalLength - from))
    throw new PlatformFailure('download:fail not the part that was asked for');
  return { content, totalLength };
}

async function addPart(film: Film, known: Lengths | undefined, signal: AbortSignal): Promise<DownloadInfo> {
  const from = known?.downloadedLength ?? 0;
  const { content, totalLength } = await fetchPart(from, signal);
  // Another length means that the film has been replaced. The stored parts do not fit any more, so it starts again.
  if (from > 0 && totalLength !== known?.totalLength) return note(film, 0, totalLength);
  await (await parts()).write(partKey(film, from), content, 'strict');
  return note(film, from + content.byteLength, totalLength);
}

/** Starts or resumes a download. `report` is called after every part and at the end, but not for a pause. */
function downloadFilm(film: Film, token: string, report: Reporter): void {
  void takeOver(film, async (signal) => {
    try {
      if (!token) throw new PlatformFailure('download:fail no token');
      let info = await (await infos()).read(keyOf(film));
      while (info?.status !== FINISHED) {
        info = await addPart(film, info, signal);
        report({ event: 'onProgress', ...info });
      }
      report({ event: 'onFinish', ...info });
    } catch (error) {
      if (!signal.aborted) report({ event: 'onError', isDiskFull: isFull(error) });
    }
  });
}

const pauseFilm = (film: Film): void => running.get(keyOf(film))?.stop.abort();

const cancelAndDeleteFilm = (film: Film): Promise<void> =>
  takeOver(film, async () => {
    const [infoDisk, partDisk] = await Promise.all([infos(), parts()]);
    const info = await infoDisk.read(keyOf(film));
    // The record of the download is deleted first. If this is interrupted, a film with missing parts never counts as
    // downloaded.
    await infoDisk.write(keyOf(film), undefined, 'strict');
    await Promise.all(
      partKeys(film, info?.totalLength).map((key) => partDisk.write(key, undefined, 'relaxed')),
    );
  });

export const video = (videoId: string): Film => ({ type: 0, videoId });
export const playback = (roomId: string, sessionId: string): Film => ({ type: 1, roomId, sessionId });

export const downloadVideo = (videoId: string, token: string, report: Reporter) =>
  downloadFilm(video(videoId), token, report);
export const pauseVideo = (videoId: string) => pauseFilm(video(videoId));
export const cancelAndDeleteVideo = (videoId: string) => cancelAndDeleteFilm(video(videoId));

export const downloadPlayback = (roomId: string, sessionId: string, token: string, report: Reporter) =>
  downloadFilm(playback(roomId, sessionId), token, report);
export const pausePlayback = (roomId: string, sessionId: string) => pauseFilm(playback(roomId, sessionId));
export const cancelAndDeletePlayback = (roomId: string, sessionId: string) =>
  cancelAndDeleteFilm(playback(roomId, sessionId));

export const getAllDownloadInfo = async (): Promise<DownloadInfo[]> => [
  ...(await (await infos()).readAll()).values(),
];

/** Joins the parts of a finished download into one file. */
export async function readFilm(film: Film): Promise<Blob> {
  const [infoDisk, partDisk] = await Promise.all([infos(), parts()]);
  const info = await infoDisk.read(keyOf(film));
  const read = await Promise.all(partKeys(film, info?.totalLength).map((key) => partDisk.read(key)));
  const whole = new Blob(
    read.flatMap((part) => part ?? []),
    { type: 'video/mp4' },
  );
  if (whole.size !== info?.totalLength) throw new PlatformFailure('readFilm:fail not downloaded');
  return whole;
}
