// Fetches the tokens for videos and recordings, and opens the video vendor's screens with them.
import { finite, record, text } from '@/api/read';
import { planUrl } from '@/api/roots';
import { service } from '@/api/service';
import { readUser } from '@/api/user';
import { toast } from '@/platform/dialogs';
import { startLiveEETemplateWithCode, startPlayback, startVideo } from '@/platform/player/vendor';
import { parseJson } from '@/utils/json';
import { beginNavigation } from '@/components/actions/beginNavigation';
import type { LiveClass } from './liveClasses';

/** `code` 0: the token can be used; 1: the content is not ready; any other: `msg` tells why not. */
export interface VendorAnswer {
  code: number;
  msg: string;
  token: string;
}

const plan = service(planUrl);

/** A refusal of the service throws; the vendor's own answer travels inside the reply, as JSON text. */
async function askVendor(call: string, asked: object, { indicator = true } = {}): Promise<VendorAnswer> {
  const reply = await plan.get(`/api/teach/courseVideo/${call}`, asked, { indicator });
  const answer = record(parseJson(text(reply)));
  const code = finite(answer.code);
  if (code === undefined) throw new Error('课堂信息加载失败，请稍后再试');
  return { code, msg: text(answer.msg), token: text(record(answer.data).token) };
}

export const videoToken = (videoId: string, options?: { indicator: boolean }) =>
  askVendor('getBjyOnDemandToken', { videoId }, options);

export const recordingToken = (roomId: string, sessionId: string, options?: { indicator: boolean }) =>
  askVendor('getBjyPlayBackToken', { roomId, sessionId }, options);

/** The vendor's screens report their own errors, except a failure to open, for which this shows a toast. */
async function orTell(opening: Promise<void>): Promise<void> {
  try {
    await opening;
  } catch (error) {
    console.info('课堂未能打开', error);
    void toast('课堂打开失败，请稍后再试');
  }
}

/** Opens nothing when the student has gone elsewhere while the token was on its way. */
async function openWith(asking: Promise<VendorAnswer>, open: (token: string) => Promise<void>) {
  const isWanted = beginNavigation();
  const answer = await asking;
  if (answer.code === 0 && isWanted()) await orTell(open(answer.token));
  return answer;
}

export function openVideo(videoId: string): Promise<VendorAnswer> {
  const { userOpenid: userId, nickName: userName } = readUser();
  const options = { userId, userName, supportLooping: true, supportBreakPointPlay: true, isLandscape: true };
  return openWith(videoToken(videoId), (token) => startVideo(videoId, token, options));
}

export function openRecording(roomId: string, sessionId: string): Promise<VendorAnswer> {
  // The vendor counts a room's recordings from 0, and takes the first without its number.
  const options = sessionId === '0' ? {} : { session_id: sessionId };
  return openWith(recordingToken(roomId, sessionId), (token) => startPlayback(roomId, token, options));
}

export const openRoom = (stuCode: string): Promise<void> =>
  orTell(
    startLiveEETemplateWithCode(stuCode, readUser().nickName, { screenShot: true, screenRecording: false }),
  );

/** Anybody can read the lists, so a service may keep a paid room's code until a student who is signed in asks for it. */
export async function openListedRoom({
  roomId,
  stuCode,
  isCodeWithheld,
}: LiveClass['courseRoom']): Promise<void> {
  if (!isCodeWithheld) return openRoom(stuCode);
  const isWanted = beginNavigation();
  const code = await plan.get('/api/teach/courseVideo/getRoomCode', { roomId }, { indicator: true });
  if (isWanted()) await openRoom(text(code));
}
