// How features ask the back end: one line makes a client, and a call gives the reply's data or throws a `Refusal`.
//
//   const exam = service(examUrl);
//   const papers = list(await exam.get('/api/exam/paper/list', { major }));
//   await exam.post('/api/exam/queFeedback/add', feedback, { owner: userOpenid, accepts: isNewId });
import { toast } from '@/platform/dialogs';
import { storage } from '@/platform/storage';
import { flag, number, record, text } from './read';
import { LOGIN_EXPIRED, loginEndedText, Refusal } from './refusal';
import { Request, Response, type Header } from './request';
import { forgetLogin, hasLoginEnded, isSignedIn, readUser } from './user';

/** What each of the four services answers; `code` 200 is success. */
export interface ApiReply {
  /** The HTTP status. */
  status: number;
  code: number;
  data: unknown;
  msg: string;
  /** False on some failures; true when the reply does not say. */
  success: boolean;
  /** The whole parsed body, for the few calls that answer in another form. */
  body: unknown;
}

export interface CallOptions {
  /** The account that the call is made for: named in the header "userAuth", and never sent under another's login. */
  owner?: string;
  /** Opens the dark "加载中..." box when the reply takes long: for a tap that shows nothing else while it waits. */
  indicator?: boolean;
  /** ms after which the call is given up. */
  timeout?: number;
  /** Further headers. */
  header?: Header;
}

export interface AskOptions extends CallOptions {
  /** For calls that say no with code 200: data that this does not accept is a refusal as well. */
  accepts?: (data: unknown) => boolean;
}

/** A write is confirmed by the id of its record, or by the number of those it changed. */
export const isNewId = (data: unknown): boolean => number(data) > 0;

type Method = 'get' | 'post' | 'put' | 'delete';
type Ask = (path: string, data?: object, options?: AskOptions) => Promise<unknown>;

export interface Service extends Record<Method, Ask> {
  /** The whole reply whatever its code, for a caller that judges it by itself. */
  reply: (method: Method, path: string, data?: object, options?: CallOptions) => Promise<ApiReply>;
}

const methods = { get: 'GET', post: 'POST', put: 'PUT', delete: 'DELETE' } as const;
const openHeader: Header = { 'Content-Type': 'application/json;charset=UTF-8', loginType: 'app' };
/** The request client puts the token of the moment behind "Bearer ". */
const loginHeader: Header = { ...openHeader, Authorization: 'Bearer ' };

/** A client of one service root; `login: false` for calls that need none. */
export function service(host: string, { login = true } = {}): Service {
  const client = new Request({ host });

  const reply: Service['reply'] = (method, url, data = {}, { owner, indicator, timeout, header } = {}) =>
    hear(owner, () =>
      client.request({
        method: methods[method],
        url,
        data,
        header: { ...(login ? loginHeader : openHeader), ...(owner && { userAuth: owner }), ...header },
        showLoading: indicator ? undefined : false,
        timeout,
        brief: false,
      }),
    );

  const ask =
    (method: Method): Ask =>
    async (path, data, options) =>
      dataOf(await reply(method, path, data, options), options?.accepts);

  return { get: ask('get'), post: ask('post'), put: ask('put'), delete: ask('delete'), reply };
}

/** The data of a reply that says yes; any other is thrown as a `Refusal`. */
export function dataOf(reply: ApiReply, accepts?: AskOptions['accepts']): unknown {
  if (reply.code !== 200 || accepts?.(reply.data) === false) throw new Refusal(reply.msg, reply);
  return reply.data;
}

/** Sends a call with `brief` false and reads its reply. Whichever call hears first that the login has ended says so. */
export async function hear(owner: string | undefined, send: () => Promise<unknown>): Promise<ApiReply> {
  if (owner !== undefined && !isSignedIn()) throw new Refusal(noLoginText(), { code: LOGIN_EXPIRED });
  if (owner !== undefined && owner !== readUser().userOpenid) throw new Error('登录账号已变化，请重新进入');

  const token = storage.get('token');
  const reply = readReply(await send());
  if (reply.code !== LOGIN_EXPIRED) return reply;
  // A late reply speaks of the token that it was sent with, not of a newer one.
  if (token && token === storage.get('token')) {
    forgetLogin({ hasEnded: true });
    void toast(loginEndedText, { duration: 4000 });
  }
  return { ...reply, msg: noLoginText() };
}

const noLoginText = () => (hasLoginEnded() ? loginEndedText : '请先登录');

function readReply(reply: unknown): ApiReply {
  const received = reply instanceof Response ? reply : undefined;
  const body = record(received?.content);
  return {
    status: received?.getStatusCode() ?? 0,
    code: number(body.code),
    data: body.data,
    msg: text(body.msg) || text(body.message),
    success: body.success === undefined || flag(body.success),
    body: received?.content,
  };
}
