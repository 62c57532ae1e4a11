// Classes that wrap a raw HTTP response and expose the parts that callers need.
import { openDocument } from '@/platform/files';
import { record, type Json } from './read';
import type { RequestTaskPromise } from './taskPromise';

/** A response as the platform delivers it. Its message can be in any of four fields. */
export interface RawReply {
  statusCode?: number;
  /** The parsed body. */
  data?: unknown;
  header?: Record<string, string>;
  /** The path of a downloaded file. */
  tempFilePath?: string;
  message?: string;
  errMsg?: string;
  msg?: string;
  err_msg?: string;
}

export class Response {
  readonly response: RawReply;
  content: unknown;
  request: RequestTaskPromise<unknown> | undefined;

  constructor(response: RawReply) {
    this.response = response;
    this.content = response.data;
  }

  setRequest(request: RequestTaskPromise<unknown>): this {
    this.request = request;
    return this;
  }

  getRequest(): RequestTaskPromise<unknown> | undefined {
    return this.request;
  }

  getStatusCode(): number | undefined {
    return this.response.statusCode;
  }

  getContent(): unknown {
    return this.content;
  }

  setContent(content: unknown): this {
    this.content = content;
    return this;
  }

  getHeader(): Record<string, string> | undefined {
    return this.response.header;
  }

  getError(): string | undefined {
    const { message, errMsg, msg, err_msg } = this.response;
    return message ?? errMsg ?? msg ?? err_msg;
  }
}

export class JsonResponse extends Response {
  /** The payload; an empty record where there is none. */
  data: unknown;

  constructor(response: RawReply) {
    super(response);
    this.data = this.body.data || {};
  }

  private get body(): Json {
    return record(this.content);
  }

  getCode(): unknown {
    return this.body.code;
  }

  getMessage(): unknown {
    return this.body.message;
  }

  getData(): unknown {
    return this.data;
  }

  setData(data: unknown = {}): this {
    this.data = data;
    return this;
  }

  get(key: string, fallback?: unknown): unknown {
    return record(this.data)[key] ?? fallback;
  }
}

/** The response to a download. Its content is the path of the file on the phone. */
export class DownloadResponse extends Response {
  constructor(response: RawReply) {
    super(response);
    this.content = response.tempFilePath;
  }

  getFilePath(): string | undefined {
    return this.response.tempFilePath;
  }

  openDocument(): Promise<void> {
    return openDocument(this.getFilePath() ?? '');
  }

  async previewImage(): Promise<void> {
    // A static import would put the picture viewer into the first load.
    const { previewImage } = await import('@/platform/media');
    return previewImage({ urls: [this.getFilePath() ?? ''] });
  }
}
