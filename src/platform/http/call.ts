// A running call to the network: it ends with its reply, an abort or its time-out, whichever comes first.
import { pause } from '@/utils/pause';
import { NoResponse, PlatformFailure } from '../failure';
import { device } from '../simulated/device';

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

export type TellProgress = (done: number, total: number) => void;

export function startCall<Reply>(
  operation: string,
  timeout = 60_000,
  run: (signal: AbortSignal, tellProgress: TellProgress) => Promise<Reply>,
): Call<Reply> {
  const controller = new AbortController();
  const listeners = new Set<(progress: Progress) => void>();
  const tellProgress: TellProgress = (sent, total) => {
    // A compressed download brings more than its length says.
    const progress = total ? Math.min(100, Math.floor((sent / total) * 100)) : 0;
    for (const listener of listeners) listener({ progress, sent, total });
  };

  const reply = new Promise<Reply>((resolve, reject) => {
    // Only a request changes records. An upload or a download that broke off has simply failed.
    const mayArrive = operation === 'request' && device().network !== 'none' && navigator.onLine;
    const Failure = mayArrive ? NoResponse : PlatformFailure;
    const fail = (reason = '') => reject(new Failure(`${operation}:fail${reason}`));
    const timer = setTimeout(() => {
      fail(' timeout');
      controller.abort();
    }, timeout);
    // Not every transport hears the signal: the local service in process does not.
    controller.signal.addEventListener('abort', () => fail(' abort'));
    void reachNetwork(controller.signal)
      .then(() => run(controller.signal, tellProgress))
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

/** The simulated phone may have no network, or a slow one. */
async function reachNetwork(signal: AbortSignal): Promise<void> {
  const { network } = device();
  if (network === 'none') throw new Error('no network');
  if (network === 'slow') await pause(2000);
  signal.throwIfAborted();
}
