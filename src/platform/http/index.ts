// The phone's HTTP client. A call resolves with every reply that has a status, even an error. It rejects with a
// PlatformFailure only if there is no reply: after an abort, a time-out or a network failure.
import { addFile, fileName, readFile } from '../files';
import { startCall, type Call, type TellProgress } from './call';
import { sendWithProgress } from './upload';

export type { Call, NetworkTask, Progress } from './call';

export interface HttpRequest {
  url: string;
  method?: 'GET' | 'POST' | 'PUT' | 'DELETE';
  header?: Record<string, string>;
  /** The query parameters of a GET request; for other methods the body, as an object or as JSON text. */
  data?: object | string;
  /** The time in ms after which the request is aborted; 60000 by default. */
  timeout?: number;
}

export interface HttpReply {
  statusCode: number;
  /** The parsed body, or its text if it is not JSON. */
  data: unknown;
  header: Record<string, string>;
  errMsg: string;
}

interface UploadRequest {
  url: string;
  header?: Record<string, string>;
  formData?: Record<string, string>;
  timeout?: number;
}

/** One file of an upload: the name of its form field and its path on the phone. */
export interface UploadFile {
  name: string;
  filePath: string;
}

interface DownloadRequest {
  url: string;
  header?: Record<string, string>;
  timeout?: number;
}

interface DownloadReply {
  statusCode: number;
  /** The path of the downloaded file, which exists until the app restarts. */
  tempFilePath: string;
  header: Record<string, string>;
  errMsg: string;
}

/** Sends a request. This is the browser's `fetch`, or in page tests a call of the local service in the same process. */
type Transport = (request: Request) => Promise<Response>;

let transport: Transport | undefined;

export function useTransport(next: Transport): void {
  transport = next;
}

const send: Transport = (request) => (transport ?? fetch)(request);

export function request(o: HttpRequest): Call<HttpReply> {
  return startCall('request', o.timeout, async (signal) => {
    const { method = 'GET', data } = o;
    const url = new URL(o.url, location.href);
    const headers = new Headers(o.header);
    if (method === 'GET') addQuery(url, data);
    const body = method === 'GET' || data === undefined ? null : writeBody(headers, data);
    return outlivingPage(body, async (keepalive) =>
      read('request', await send(new Request(url, { method, headers, body, signal, keepalive }))),
    );
  });
}

/** Browsers refuse a request with `keepalive` if the bodies of all those under way exceed this number of bytes. */
const mostKeptAlive = 64 * 1024;
let keptAlive = 0;

/**
 * The page is hidden before it is closed, reloaded or left for another address. Safari then breaks off what is still being
 * sent, unless the request has `keepalive`.
 */
async function outlivingPage<Reply>(
  body: string | null,
  run: (keepalive: boolean) => Promise<Reply>,
): Promise<Reply> {
  if (!body || document.visibilityState === 'visible') return run(false);
  const { size } = new Blob([body]);
  if (keptAlive + size > mostKeptAlive) return run(false);
  keptAlive += size;
  try {
    return await run(true);
  } finally {
    keptAlive -= size;
  }
}

export function upload(o: UploadRequest & UploadFile): Call<HttpReply> {
  return uploadMulti({ ...o, files: [o] });
}

export function uploadMulti(o: UploadRequest & { files: UploadFile[] }): Call<HttpReply> {
  return startCall('uploadFile', o.timeout, async (signal, onProgress) => {
    const headers = new Headers(o.header);
    // The browser sets this header itself, because it contains the boundary between the parts of the form.
    headers.delete('Content-Type');
    const body = new FormData();
    for (const [name, value] of Object.entries(o.formData ?? {})) body.append(name, value);
    for (const { name, filePath } of o.files) body.append(name, await readFile(filePath), fileName(filePath));
    const outgoing = { url: new URL(o.url, location.href), headers, body, signal };
    const response = transport
      ? await transport(new Request(outgoing.url, { ...outgoing, method: 'POST' }))
      : await sendWithProgress(outgoing, onProgress);
    return read('uploadFile', response);
  });
}

export function download(o: DownloadRequest): Call<DownloadReply> {
  return startCall('downloadFile', o.timeout, async (signal, onProgress) => {
    const url = new URL(o.url, location.href);
    const response = await send(new Request(url, { headers: o.header ?? {}, signal }));
    const type = response.headers.get('Content-Type') ?? '';
    const file = new File(await chunks(response, onProgress), lastSegment(url), { type });
    return { ...outcome('downloadFile', response), tempFilePath: addFile(file) };
  });
}

type Argument = string | number | boolean | object | null | undefined;

/** Leaves out undefined and null, and writes objects and lists as JSON. */
function addQuery(url: URL, data: object | string = {}): void {
  const members = typeof data === 'string' ? (JSON.parse(data || '{}') as object) : data;
  for (const [name, value] of Object.entries(members) as [string, Argument][]) {
    if (value === undefined || value === null) continue;
    url.searchParams.append(name, typeof value === 'object' ? JSON.stringify(value) : String(value));
  }
}

function writeBody(headers: Headers, data: object | string): string {
  if (!headers.has('Content-Type')) headers.set('Content-Type', 'application/json;charset=UTF-8');
  return typeof data === 'string' ? data : JSON.stringify(data);
}

async function read(operation: string, response: Response): Promise<HttpReply> {
  const text = await response.text();
  return { ...outcome(operation, response), data: parsed(text) };
}

function parsed(text: string): unknown {
  try {
    return JSON.parse(text);
  } catch {
    return text;
  }
}

function lastSegment(url: URL): string {
  const segment = fileName(url.pathname);
  try {
    return decodeURIComponent(segment);
  } catch {
    return segment;
  }
}

const outcome = (operation: string, response: Response) => ({
  statusCode: response.status,
  header: Object.fromEntries(response.headers),
  errMsg: `${operation}:ok`,
});

async function chunks(response: Response, tellProgress: TellProgress): Promise<BlobPart[]> {
  const total = Number(response.headers.get('Content-Length'));
  const reader = response.body?.getReader();
  const received: BlobPart[] = [];
  let size = 0;
  for (let next = await reader?.read(); next && !next.done; next = await reader?.read()) {
    received.push(next.value);
    size += next.value.byteLength;
    tellProgress(size, total);
  }
  return received;
}
