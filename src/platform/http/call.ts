// Runs one request, upload or download. It ends with its reply, an abort or its time-out, whichever comes first.
import { pause } from '@/utils/pause';
import { NoResponse, PlatformFailure } from '../failure';
import { device } from '../simulated/device';

export interface Progress {
  /** In whole percent. */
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

export type TellProgress = (done: number, total: number) => void;

let isClosing = false;
addEventListener('pagehide', () => (isClosing = true));
addEventListener('pageshow', () => (isClosing = false));

/**
 * When the browser closes or reloads the app, it breaks off the requests that are under way. The app could still store that
 * as their outcome, so it is told only if the browser shows it again.
 */
async function unlessClosing(failure: unknown): Promise<never> {
  if (isClosing) await new Promise((resolve) => addEventListener('pageshow', resolve, { once: true }));
  throw failure;
}

export function startCall<Reply>(
  operation: string,
  timeout = 60_000,
  run: (signal: AbortSignal, tellProgress: TellProgress) => Promise<Reply>,
): Call<Reply> {
  const controller = new AbortController();
  const listeners = new Set<(progress: Progress) => void>();
  const tellProgress: TellProgress = (sent, total) => {
    // A compressed download delivers more bytes than its Content-Length announces.
    const progress = total ? Math.min(100, Math.floor((sent / total) * 100)) : 0;
    for (const listener of listeners) listener({ progress, sent, total });
  };

  const reply = new Promise<Reply>((resolve, reject) => {
    // Only a request may have changed records when its reply is missing. An upload or a download has simply failed.
    const mayArrive = operation === 'request' && device().network !== 'none' && navigator.onLine;
    const Failure = mayArrive ? NoResponse : PlatformFailure;
    const fail = (reason = '') => reject(new Failure(`${operation}:fail${reason}`));
    const timer = setTimeout(() => {
      fail(' timeout');
      controller.abort();
    }, timeout);
    // The reply must be rejected here, because a transport may ignore the signal, as the one of the page tests does.
    controller.signal.addEventListener('abort', () => fail(' abort'));
    void reachNetwork(controller.signal)
      .then(() => run(controller.signal, tellProgress))
      .catch(unlessClosing)
      .then(resolve, (error: unknown) => (error instanceof PlatformFailure ? reject(error) : fail()))
      .finally(() => clearTimeout(timer));
  });

  return {
    task: {
      abort: () => controller.abort(),
      onProgressUpdate: (listener) => listeners.add(listener),
      offProgressUpdate: (listener) => listeners.delete(listener),
    },
    reply,
  };
}

/** Rejects or waits if the simulated phone has no network or a slow one. */
async function reachNetwork(signal: AbortSignal): Promise<void> {
  const { network } = device();
  if (network === 'none') throw new Error('no network');
  if (network === 'slow') await pause(2000);
  signal.throwIfAborted();
}
