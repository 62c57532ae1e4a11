// The client that features use to call the back end. A request resolves with the response's data or throws a `Refusal`.
//
//   const exam = service(examUrl);
//   const papers = list(await exam.get('/api/exam/paper/list', { major }));
//   await exam.post('/api/exam/queFeedback/add', feedback, { owner: userOpenid, accepts: isNewId });
import { toast } from '@/platform/dialogs';
import { storage } from '@/platform/storage';
import { settings } from '@/settings';
import { flag, number, record, text } from './read';
import { LOGIN_EXPIRED, loginEndedText, Refusal } from './refusal';
import { Request, Response, type Header } from './request';
import { forgetLogin, hasLoginEnded, isSignedIn, readUser } from './user';

/** The response format of all four services. A `code` of 200 means success. */
export interface ApiReply {
  /** The HTTP status. */
  status: number;
  code: number;
  data: unknown;
  msg: string;
  /** The service sets this to false for some failures. It is true when the response leaves it out. */
  success: boolean;
  /** The whole parsed body, for the few responses that have another format. */
  body: unknown;
}

interface CallOptions {
  /**
   * The account for which the request is made. It is sent in the "userAuth" header, and the request is never sent under
   * another account's login.
   */
  owner?: string;
  /** Shows the "加载中..." indicator when the response is slow. Use it for a tap that gives no other feedback. */
  indicator?: boolean;
  /** The time in ms after which the request is aborted. */
  timeout?: number;
  /** Further headers. */
  header?: Header;
}

interface AskOptions extends CallOptions {
  /** Some requests report a failure with code 200. Data that this function rejects counts as a refusal too. */
  accepts?: (data: unknown) => boolean;
}

/** A write is confirmed by a positive number: the id of the new record, or the number of changed records. */
export const isNewId = (data: unknown): boolean => number(data) > 0;

type Method = 'get' | 'post' | 'put' | 'delete';
type Ask = (path: string, data?: object, options?: AskOptions) => Promise<unknown>;

export interface Service extends Record<Method, Ask> {
  /** Resolves with the whole response whatever its code, for a caller that checks the code itself. */
  reply: (method: Method, path: string, data?: object, options?: CallOptions) => Promise<ApiReply>;
}

const methods = { get: 'GET', post: 'POST', put: 'PUT', delete: 'DELETE' } as const;
const openHeader: Header = { 'Content-Type': 'application/json;charset=UTF-8', loginType: 'app' };
/** The request client appends the current token to "Bearer ". */
const loginHeader: Header = { ...openHeader, Authorization: 'Bearer ' };

/**
 * What the phone's clock shows. The service corrects with it the times that a fast clock has put into requests. A back end on
 * another host might refuse every request for a header that it does not expect.
 */
const clockHeader = (): Header => (settings.apiOrigin ? {} : { phoneTime: String(Date.now()) });

/** Creates a client for one service root. Pass `login: false` for requests that need no token. */
export function service(host: string, { login = true } = {}): Service {
  const client = new Request({ host });

  const reply: Service['reply'] = (method, url, data = {}, { owner, indicator, timeout, header } = {}) =>
    hear(owner, () =>
      client.request({
        method: methods[method],
        url,
        data,
        header: {
          ...(login ? loginHeader : openHeader),
          ...clockHeader(),
          ...(owner && { userAuth: owner }),
          ...header,
        },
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

/** Returns the data of a successful response, and throws a `Refusal` for any other. */
export function dataOf(reply: ApiReply, accepts?: AskOptions['accepts']): unknown {
  if (reply.code !== 200 || accepts?.(reply.data) === false) throw new Refusal(reply.msg, reply);
  return reply.data;
}

/**
 * Sends a request with `brief` set to false and reads its response. The first request to learn that the login has ended
 * clears the login and tells the student.
 */
export async function hear(owner: string | undefined, send: () => Promise<unknown>): Promise<ApiReply> {
  if (owner !== undefined && !isSignedIn()) throw new Refusal(noLoginText(), { code: LOGIN_EXPIRED });
  if (owner !== undefined && owner !== readUser().userOpenid) throw new Error('登录账号已变化，请重新进入');

  const token = storage.get('token');
  const reply = readReply(await send());
  if (reply.code !== LOGIN_EXPIRED) return reply;
  // A late response concerns the token that its request carried, and must not end a newer login.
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
