// The request client. There is one for each root of the back end and set of headers. Most callers use `service`
// (service.ts), which also checks the response, or the functions for uploads (upload.ts).
import { showLoading } from '@/platform/dialogs';
import * as http from '@/platform/http';
import { storage } from '@/platform/storage';
import { record } from './read';
import { DownloadResponse, JsonResponse, Response, type RawReply } from './response';
import { apiOrigin } from './roots';
import { DownloadTaskPromise, RequestTaskPromise, UploadTaskPromise, type Executor } from './taskPromise';

export { DownloadResponse, JsonResponse, Response } from './response';
export { DownloadTaskPromise, RequestTaskPromise, UploadTaskPromise } from './taskPromise';

export type Header = Record<string, string>;

export interface RequestConfig {
  /** A path under `host`, or an absolute address. */
  url: string;
  host: string;
  method: 'GET' | 'POST' | 'PUT' | 'DELETE';
  /** The query parameters of a GET request; for other methods the body, as an object or as JSON text. */
  data: object | string;
  /** Headers given for one request replace all of the client's headers. */
  header: Header;
  /**
   * True shows the loading indicator at once, false never shows it. By default it shows after `showLoadingDelay` ms.
   */
  showLoading?: boolean;
  showLoadingDelay: number;
  loadingText: string;
  /** The time in ms after which the request is aborted. With 0 or no value, only the platform's own limit applies. */
  timeout?: number;
  before?: (config: RequestConfig) => RequestConfig | undefined;
  handler: (config: RequestConfig) => RequestTaskPromise<RawReply>;
  resolver: (raw: RawReply) => Response;
  after?: (reply: RequestTaskPromise<Response>) => RequestTaskPromise<Response> | undefined;
  validate?: boolean;
  /** Checks the response. It may throw, return another response, or return another request. */
  validator?: (reply: Response) => Response | RequestTaskPromise<unknown> | undefined;
  /** With false, the request resolves with the whole response instead of its `briefReturn`. */
  brief?: boolean;
  briefReturn: (reply: Response) => unknown;
  /** The error message for a response that has no HTTP status. */
  defaultError: string;
  /** An ordinary request has no type. */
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

  /**
   * Resolves for every HTTP status, including 500. It rejects only when no response arrives or the request is aborted.
   */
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

  /** Resolves with the `DownloadResponse`, or with the file's path when `brief` is true. */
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

/** Wraps the same request in a promise of another class. */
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

/**
 * Shows the loading indicator as configured. The returned function hides it, or cancels it if it has not appeared yet.
 */
function startLoading({ showLoading: wanted, showLoadingDelay, loadingText }: RequestConfig): () => void {
  return wanted === false
    ? () => undefined
    : showLoading(loadingText, { delay: wanted ? 0 : showLoadingDelay });
}

/**
 * A client outlives a login, so a "Bearer " header is filled with the current token for each request. The token is sent
 * only to the API host.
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
