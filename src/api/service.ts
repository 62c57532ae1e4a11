// How features call the back end: one line makes a client, and every call answers with the read reply.
//
//   const exam = service(examUrl);
//   const { code, data, msg } = await exam.post('/api/exam/queCollect/add', { queId });
import { flag, number, record, text } from './read';
import { Request, Response, type Header, type RequestOptions } from './request';
import { readUser } from './user';

/** What each of the four services answers. Callers judge `code`; 200 is success. */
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

/** The `code` of a login that has expired. */
export const LOGIN_EXPIRED = 28004;

type Call = (path: string, data?: object, options?: RequestOptions) => Promise<ApiReply>;

export interface Service {
  get: Call;
  post: Call;
  put: Call;
  delete: Call;
}

export const openHeader: Header = { 'Content-Type': 'application/json;charset=UTF-8', loginType: 'app' };
/** The request client puts the token of the moment behind "Bearer ". */
const loginHeader: Header = { ...openHeader, Authorization: 'Bearer ' };

/** The headers of a write made for an account: the signed-in one, unless another is named. */
export const userHeader = (userAuth = readUser().userOpenid): Header => ({ ...loginHeader, userAuth });

/** A client of one service root; `login: false` for calls that need none. */
export function service(host: string, { login = true } = {}): Service {
  const client = new Request({ host, header: login ? loginHeader : openHeader });
  const call =
    (method: 'GET' | 'POST' | 'PUT' | 'DELETE'): Call =>
    async (url, data = {}, options = {}) =>
      readReply(await client.request({ method, url, data, ...options, brief: false }));
  return { get: call('GET'), post: call('POST'), put: call('PUT'), delete: call('DELETE') };
}

/** Reads what a call with `brief` false gives. */
export function readReply(reply: unknown): ApiReply {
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
