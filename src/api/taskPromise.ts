// The promise of a running request. Every promise derived from it also holds the network task, so the last promise of a
// chain can abort the request.
import type { NetworkTask, Progress } from '@/platform/http';
import type { RequestConfig } from './request';

export type Executor<T> = (
  resolve: (value: T | PromiseLike<T>) => void,
  reject: (reason: unknown) => void,
) => NetworkTask | undefined;

export class RequestTaskPromise<T> extends Promise<T> {
  task: NetworkTask | undefined;
  config: Partial<RequestConfig> = {};

  /** The executor may return the network task that it started. */
  constructor(executor?: Executor<T>) {
    let task: NetworkTask | undefined;
    super((resolve, reject) => {
      task = executor?.(resolve, reject);
    });
    this.task = task;
  }

  /** `follow` creates the derived promises. The intermediate promises that the engine creates stay plain ones. */
  static override get [Symbol.species](): PromiseConstructor {
    return Promise;
  }

  override then<A = T, B = never>(
    done?: ((value: T) => A | PromiseLike<A>) | null,
    failed?: ((reason: unknown) => B | PromiseLike<B>) | null,
  ): RequestTaskPromise<A | B> {
    return this.follow(super.then(done, failed));
  }

  override catch<B = never>(
    failed?: ((reason: unknown) => B | PromiseLike<B>) | null,
  ): RequestTaskPromise<T | B> {
    return this.then(undefined, failed);
  }

  override finally(settled?: (() => void) | null): RequestTaskPromise<T> {
    return this.follow(super.finally(settled));
  }

  private follow<V>(next: Promise<V>): RequestTaskPromise<V> {
    return new RequestTaskPromise<V>((resolve) => {
      resolve(next);
      return this.task;
    }).setConfig(this.config);
  }

  setTask(task: NetworkTask | undefined): this {
    this.task = task;
    return this;
  }

  getTask(): NetworkTask | undefined {
    return this.task;
  }

  setConfig(config: Partial<RequestConfig> = {}): this {
    this.config = config;
    return this;
  }

  getConfig(): Partial<RequestConfig> {
    return this.config;
  }

  merge(other: RequestTaskPromise<unknown>): this {
    return this.setTask(other.task).setConfig(other.config);
  }

  abort(): this {
    this.task?.abort();
    return this;
  }
}

export class UploadTaskPromise<T> extends RequestTaskPromise<T> {
  onProgressUpdate(listener: (progress: Progress) => void): this {
    this.task?.onProgressUpdate(listener);
    return this;
  }

  offProgressUpdate(listener: (progress: Progress) => void): this {
    this.task?.offProgressUpdate(listener);
    return this;
  }
}

export class DownloadTaskPromise<T> extends UploadTaskPromise<T> {}
