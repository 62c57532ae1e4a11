// The request client: one for each service root and set of headers. Most callers want `service` (service.ts), which
// reads the reply as well, or `uploadFile` (upload.ts).
import { showLoading } from '@/platform/dialogs';
import * as http from '@/platform/http';
import { storage } from '@/platform/storage';
import { record } from './read';
import { DownloadResponse, JsonResponse, Response, type RawReply } from './response';
import { apiOrigin } from './roots';
import { DownloadTaskPromise, RequestTaskPromise, UploadTaskPromise, type Executor } from './taskPromise';

export { DownloadResponse, JsonResponse, Response, type RawReply } from './response';
export { DownloadTaskPromise, RequestTaskPromise, UploadTaskPromise } from './taskPromise';

export type Header = Record<string, string>;

export interface RequestConfig {
  /** A path under `host`, or an absolute address. */
  url: string;
  host: string;
  method: 'GET' | 'POST' | 'PUT' | 'DELETE';
  /** GET: query parameters; otherwise the body, an object or JSON text. */
  data: object | string;
  /** Replaces the client's headers whole when a call gives it. */
  header: Header;
  /** True: the indicator shows at once; false: never; absent: after `showLoadingDelay` ms. */
  showLoading?: boolean;
  showLoadingDelay: number;
  loadingText: string;
  /** ms after which the call is aborted; 0 or absent: only the phone's own limit holds. */
  timeout?: number;
  before?: (config: RequestConfig) => RequestConfig | undefined;
  handler: (config: RequestConfig) => RequestTaskPromise<RawReply>;
  resolver: (raw: RawReply) => Response;
  after?: (reply: RequestTaskPromise<Response>) => RequestTaskPromise<Response> | undefined;
  validate?: boolean;
  /** May throw, replace the reply, or answer with another call. */
  validator?: (reply: Response) => Response | RequestTaskPromise<unknown> | undefined;
  /** False: the call gives the reply itself instead of `briefReturn` of it. */
  brief?: boolean;
  briefReturn: (reply: Response) => unknown;
  /** The message when a reply has no HTTP status. */
  defaultError: string;
  /** Absent for plain calls. */
  type?: 'upload' | 'uploadMulti' | 'download';
  /** An upload's file on the phone and its form field. */
  filePath: string;
  name: string;
  files: http.UploadFile[];
  /** Further form fields of an upload. */
  formData: Record<string, string>;
}

export type RequestOptions = Partial<RequestConfig>;

export class Request {
  readonly defaults: RequestConfig;

  constructor({ host = '', header = {} }: { host?: string; header?: Header } = {}) {
    this.defaults = {
      url: '',
      host,
      method: 'GET',
      data: {},
      header,
      showLoadingDelay: 800,
      loadingText: '加载中...',
      handler: send,
      resolver: (raw) => new JsonResponse(raw),
      briefReturn: (reply) => record(reply.content).data,
      defaultError: '网络异常，请稍后重试',
      filePath: '',
      name: '',
      files: [],
      formData: {},
    };
  }

  /** Every reply with an HTTP status resolves, 500 included; only a missing reply or an abort rejects. */
  request(options: RequestOptions): RequestTaskPromise<unknown> {
    let config: RequestConfig = { ...this.defaults, ...options };
    if (!config.url) throw new Error('缺少参数：url');
    if (!config.url.startsWith('http')) config.url = config.host + config.url;

    const endLoading = startLoading(config);
    let call: RequestTaskPromise<RawReply>;
    try {
      config = config.before?.(config) ?? config;
      call = config.handler(withCurrentLogin(config)).setConfig(config);
    } catch (error) {
      endLoading();
      throw error;
    }
    const abort = () => void call.abort();
    const timeout = config.timeout ? setTimeout(abort, config.timeout) : undefined;

    const reply = call
      .finally(() => {
        clearTimeout(timeout);
        endLoading();
      })
      .then((raw) => {
        if (!raw.statusCode) throw new Error(config.defaultError);
        return config.resolver(raw).setRequest(call);
      });
    return (config.after?.(reply) ?? reply).then((received) => outcome(received, config));
  }

  get(url: string, data: object = {}, options: RequestOptions = {}): RequestTaskPromise<unknown> {
    return this.request({ method: 'GET', url, data, ...options });
  }

  post(url: string, data: object | string = {}, options: RequestOptions = {}): RequestTaskPromise<unknown> {
    return this.request({ method: 'POST', url, data, ...options });
  }

  put(url: string, data: object | string = {}, options: RequestOptions = {}): RequestTaskPromise<unknown> {
    return this.request({ method: 'PUT', url, data, ...options });
  }

  delete(url: string, data: object | string = {}, options: RequestOptions = {}): RequestTaskPromise<unknown> {
    return this.request({ method: 'DELETE', url, data, ...options });
  }

  upload(
    url: string,
    filePath: string,
    name: string,
    formData: Record<string, string> = {},
    options: RequestOptions = {},
  ): UploadTaskPromise<unknown> {
    const handler = ({ url, header, filePath, name, formData }: RequestConfig) =>
      running(http.upload({ url, header, filePath, name, formData }));
    const sent = { type: 'upload', url, filePath, name, formData, handler } as const;
    return retyped(UploadTaskPromise, this.request({ ...sent, ...options }));
  }

  uploadMulti(
    url: string,
    files: http.UploadFile[],
    formData: Record<string, string> = {},
    options: RequestOptions = {},
  ): UploadTaskPromise<unknown> {
    const handler = ({ url, header, files, formData }: RequestConfig) =>
      running(http.uploadMulti({ url, header, files, formData }));
    const sent = { type: 'uploadMulti', url, files, formData, handler } as const;
    return retyped(UploadTaskPromise, this.request({ ...sent, ...options }));
  }

  /** Gives the `DownloadResponse`, or with `brief` true the path of the file. */
  download(url: string, options: RequestOptions = {}): DownloadTaskPromise<unknown> {
    const call = this.request({
      type: 'download',
      url,
      brief: false,
      handler: (config) => running(http.download({ url: config.url })),
      resolver: (raw) => new DownloadResponse(raw),
      validator: (reply) => {
        if (!reply.content) throw new Error('文件下载失败');
        return undefined;
      },
      briefReturn: (reply) => reply.content,
      ...options,
    });
    return retyped(DownloadTaskPromise, call);
  }
}

/** The same call as a promise of another kind. */
function retyped<Kind extends RequestTaskPromise<unknown>>(
  kind: new (executor: Executor<unknown>) => Kind,
  call: RequestTaskPromise<unknown>,
): Kind {
  const start: Executor<unknown> = (resolve) => {
    resolve(call);
    return call.task;
  };
  return new kind(start).setConfig(call.config);
}

const send = ({ url, method, header, data }: RequestConfig): RequestTaskPromise<RawReply> =>
  running(http.request({ url, method, header, data }));

function running({ task, reply }: http.Call<RawReply>): RequestTaskPromise<RawReply> {
  return new RequestTaskPromise((resolve, reject) => {
    reply.then(resolve, reject);
    return task;
  });
}

/** Shows the indicator as the config wants it; the returned function ends it, shown or not. */
function startLoading({ showLoading: wanted, showLoadingDelay, loadingText }: RequestConfig): () => void {
  if (wanted === false) return () => undefined;
  if (wanted) return showLoading(loadingText);
  let hide: (() => void) | undefined;
  const timer = setTimeout(() => (hide = showLoading(loadingText)), showLoadingDelay);
  return () => {
    clearTimeout(timer);
    hide?.();
  };
}

/**
 * Clients live longer than a login, so "Bearer " stands for the token of the moment, whatever follows it. Only the
 * API host is told the token.
 */
function withCurrentLogin(config: RequestConfig): RequestConfig {
  const { Authorization, ...header } = config.header;
  if (!Authorization?.startsWith('Bearer ')) return config;
  if (new URL(config.url).origin !== apiOrigin) return { ...config, header };
  return { ...config, header: { ...header, Authorization: `Bearer ${storage.get('token') ?? ''}` } };
}

function outcome(reply: Response, config: RequestConfig): unknown {
  const verdict = config.validate ? config.validator?.(reply) : undefined;
  if (verdict instanceof RequestTaskPromise) return verdict;
  const judged = verdict ?? reply;
  return config.brief === false ? judged : config.briefReturn(judged);
}

/** A client without a host, for absolute addresses. */
export default new Request();
