// Fetches the tokens for videos and recordings and the codes of live rooms, and opens the video vendor's screens with them.
import { finite, record, text } from '@/api/read';
import { readUser } from '@/api/user';
import { toast } from '@/platform/dialogs';
import { startLiveEETemplateWithCode, startPlayback, startVideo } from '@/platform/player/vendor';
import { parseJson } from '@/utils/json';
import { beginNavigation } from '@/components/actions/beginNavigation';
import { requestUse, type UseOptions } from './requestUse';

/** `code` 0: the token can be used; 1: the content is not ready; any other: `msg` tells why not. */
export interface VendorAnswer {
  code: number;
  msg: string;
  token: string;
}

/** Undefined if the student no longer wants the lesson. Nothing opens then, and nothing needs to be said. */
export type WantedAnswer = VendorAnswer | undefined;

/** A refusal of the service throws; the vendor's own answer travels inside the reply, as JSON text. */
async function askVendor(call: string, asked: object, options?: UseOptions): Promise<WantedAnswer> {
  const reply = await requestUse(call, asked, options);
  if (!reply) return undefined;
  const answer = record(parseJson(text(reply.data)));
  const code = finite(answer.code);
  if (code === undefined) throw new Error('课堂信息加载失败，请稍后再试');
  return { code, msg: text(answer.msg), token: text(record(answer.data).token) };
}

export const videoToken = (videoId: string, options?: UseOptions) =>
  askVendor('getBjyOnDemandToken', { videoId }, options);

export const recordingToken = (roomId: string, sessionId: string, options?: UseOptions) =>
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
async function openWith(
  asking: Promise<WantedAnswer>,
  open: (token: string) => Promise<void>,
): Promise<WantedAnswer> {
  const isWanted = beginNavigation();
  const answer = await asking;
  if (!isWanted()) return undefined;
  if (answer?.code === 0) await orTell(open(answer.token));
  return answer;
}

export function openVideo(videoId: string): Promise<WantedAnswer> {
  const { userOpenid: userId, nickName: userName } = readUser();
  const options = { userId, userName, supportLooping: true, supportBreakPointPlay: true, isLandscape: true };
  return openWith(videoToken(videoId), (token) => startVideo(videoId, token, options));
}

export function openRecording(roomId: string, sessionId: string): Promise<WantedAnswer> {
  // The vendor counts a room's recordings from 0, and takes the first without its number.
  const options = sessionId === '0' ? {} : { session_id: sessionId };
  return openWith(recordingToken(roomId, sessionId), (token) => startPlayback(roomId, token, options));
}

const joinRoom = (stuCode: string) =>
  startLiveEETemplateWithCode(stuCode, readUser().nickName, { screenShot: true, screenRecording: false });

export const openRoom = (stuCode: string): Promise<void> => orTell(joinRoom(stuCode));

async function roomCode(roomId: string): Promise<WantedAnswer> {
  const reply = await requestUse('getRoomCode', { roomId });
  return reply && { code: 0, msg: '', token: text(reply.data) };
}

/** A running live class. The service may withhold the code of a paid one until an enrolled student wants to enter. */
export interface LiveRoom {
  roomId: string;
  stuCode: string;
  isCodeWithheld?: boolean;
}

export function openLiveRoom({ roomId, stuCode, isCodeWithheld }: LiveRoom): Promise<WantedAnswer> {
  const code = isCodeWithheld ? roomCode(roomId) : Promise.resolve({ code: 0, msg: '', token: stuCode });
  return openWith(code, joinRoom);
}
