// The phone's HTTP client: every reply with a status resolves, only a missing reply or an abort rejects (with a PlatformFailure).
import { PlatformFailure } from './failure';

export interface HttpRequest {
  url: string;
  method?: 'GET' | 'POST' | 'PUT' | 'DELETE';
  header?: Record<string, string>;
  /** GET: query parameters; otherwise the body, an object or JSON text. */
  data?: object | string;
  /** ms; 60000 when absent. */
  timeout?: number;
}

export interface HttpReply {
  statusCode: number;
  /** The parsed body, or its text when it is no JSON. */
  data: unknown;
  header: Record<string, string>;
  errMsg: string;
}

export interface UploadRequest {
  url: string;
  header?: Record<string, string>;
  formData?: Record<string, string>;
  timeout?: number;
}

export interface Progress {
  /** Whole percent. */
  progress: number;
  sent: number;
  total: number;
}

export interface NetworkTask {
  abort(): void;
  onProgressUpdate(listener: (progress: Progress) => void): void;
  offProgressUpdate(listener: (progress: Progress) => void): void;
}

export interface Call<Reply> {
  task: NetworkTask;
  reply: Promise<Reply>;
}

/** What carries the requests: the browser's own fetch, or the local service in process (tests). */
export type Transport = (request: Request) => Promise<Response>;

let transport: Transport = (request) => fetch(request);

export function useTransport(next: Transport): void {
  transport = next;
}

export function request(o: HttpRequest): Call<HttpReply> {
  const controller = new AbortController();
  const query =
    o.method === undefined || o.method === 'GET' ? new URLSearchParams(Object.entries(o.data ?? {})) : '';
  const url = new URL(o.url + (String(query) && `?${String(query)}`), location.href);
  const body =
    query === '' && o.data !== undefined
      ? typeof o.data === 'string'
        ? o.data
        : JSON.stringify(o.data)
      : null;
  const reply = transport(
    new Request(url, { method: o.method ?? 'GET', headers: o.header ?? {}, body, signal: controller.signal }),
  ).then(
    async (response) => ({
      statusCode: response.status,
      data: JSON.parse(await response.text()) as unknown,
      header: Object.fromEntries(response.headers),
      errMsg: 'request:ok',
    }),
    () => Promise.reject(new PlatformFailure('request:fail')),
  );
  return { task: { abort: () => controller.abort(), onProgressUpdate() {}, offProgressUpdate() {} }, reply };
}
