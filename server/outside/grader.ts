// Stands in for the language model that grades essays. It checks the signature and the request, and streams a
// description of the essay. An essay that begins with "出错" gets an error frame halfway, one with "断线" a silent close
// halfway, and one with "很慢" its first piece after ten seconds.
// With GRADING_ORIGIN, _APP_ID, _KEY and _SECRET in its environment it relays to the real model instead, whose keys then
// never reach a browser.
import { isDeepStrictEqual } from 'node:util';
import { WebSocket } from 'ws';
import { list, record, text } from '@/api/read';
import { LOGIN_EXPIRED } from '@/api/refusal';
import {
  authorizationFor,
  getWebSocketUrl,
  gradingPath,
  readReply,
  replyStatus,
  requestFrame,
} from '@/features/essays/gradingProtocol';
import { settings } from '@/settings';
import type { Call } from '../call';
import { sampleAssessment } from './assessment';
import { hearing, streamTo, type Line } from '../sockets';

const day = 86_400_000;

function sendPiece(line: Line, status: number, content: string): void {
  line.send(JSON.stringify({ header: { code: 0, status }, payload: { choices: { text: [{ content }] } } }));
}

function endWithError(line: Line, code: number, message: string): void {
  line.send(JSON.stringify({ header: { code, message, status: replyStatus.final } }));
  line.close();
}

function essayOf(call: Call): string {
  const [, asked] = list(record(call.record('payload').message).text);
  return text(record(asked).content);
}

/** The first part of the request that differs from what the app would send. */
function wrongPart(call: Call, essay: string): string | undefined {
  const account = settings.gradingAccount;
  const date = call.text('date');
  const { app_id: appId, uid } = call.record('header');
  if (!(Math.abs(Date.parse(date) - call.now.getTime()) < day)) return 'date';
  if (call.text('authorization') !== authorizationFor(call.text('host'), date, account))
    return 'authorization';
  if (appId !== account.appId) return 'app_id';
  return essay && isDeepStrictEqual(call.body, requestFrame(appId, text(uid), essay)) ? undefined : 'frame';
}

function demonstrate(line: Line, essay: string): void {
  let status = replyStatus.first;
  function send(piece: string): void {
    sendPiece(line, status, piece);
    status = replyStatus.middle;
  }

  const fails = essay.startsWith('出错');
  const breaksOff = fails || essay.startsWith('断线');
  function onEnd(): void {
    if (fails) endWithError(line, 500, '演示出错');
    else if (breaksOff) line.close();
    else sendPiece(line, replyStatus.final, '');
  }

  const delay = essay.startsWith('很慢') ? 10_000 : undefined;
  streamTo({ ...line, send }, sampleAssessment(essay), { delay, duration: 2500, breaksOff, onEnd });
}

/** No text of an upstream error is logged or passed on, because it may quote the signed address or the account. */
function relay(call: Call, line: Line, origin: string, essay: string): void {
  const { GRADING_APP_ID: appId = '', GRADING_KEY: key = '', GRADING_SECRET: secret = '' } = process.env;
  const request = JSON.stringify(requestFrame(appId, call.account.userOpenid, essay));
  let isOver = false;

  function fail(code = 502): void {
    if (isOver || line.ended.aborted) return;
    isOver = true;
    console.info(`A grading failed upstream with the code ${code}.`);
    endWithError(line, code, '批改服务出错');
  }

  function pass(frame: Buffer): void {
    const reply = readReply(frame.toString());
    if (!reply || isOver) return;
    if (reply.code !== 0) return fail(reply.code);
    isOver = reply.status === replyStatus.final;
    sendPiece(line, reply.status, reply.piece);
  }

  try {
    const upstream = new WebSocket(getWebSocketUrl(origin, { appId, key, secret }, call.now));
    upstream.on('open', () => upstream.send(request));
    upstream.on('message', pass);
    upstream.on('error', () => fail());
    upstream.on('close', () => (isOver ? line.close() : fail()));
    line.ended.addEventListener('abort', () => upstream.close());
  } catch {
    fail();
  }
}

/** A connection carries one request. Further frames on it are ignored. */
const usedLines = new WeakSet<Line>();

export const sockets = hearing({
  [gradingPath]: (call, _, line) => {
    if (usedLines.has(line)) return;
    usedLines.add(line);
    const essay = essayOf(call);
    const wrong = wrongPart(call, essay);
    if (wrong) return endWithError(line, 400, `${wrong}有误`);
    const origin = process.env.GRADING_ORIGIN;
    if (!origin) return demonstrate(line, essay);
    // The real model is paid for, and anybody can read the app's own signature off its code.
    if (!call.caller) return endWithError(line, LOGIN_EXPIRED, '请先登录');
    if (!call.holds('vtCorrect')) return endWithError(line, 403, '没有权限');
    relay(call, line, origin, essay);
  },
});
