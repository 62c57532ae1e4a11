// The microphone. A take is an mp3 of one channel at 16 kHz, a minute at most.
import { checkPermission } from '../device';
import { PlatformFailure } from '../failure';
import { addFile } from '../files';
import { device, recordCall } from '../simulated/device';
import { hasMicrophone, openMicrophone, type Microphone } from './microphone';
import { sampleMicrophone } from './sampleMicrophone';

export interface Take {
  /** One of platform/files. */
  path: string;
  /** ms */
  duration: number;
}

export interface Recording {
  /** From now on it listens. Rejects when the student or the phone does not allow it. */
  opened: Promise<void>;
  stop: () => Promise<Take>;
  /** Frees the microphone, also one that is still to open; nothing is kept. */
  cancel: () => void;
}

/** Throws where the browser offers no microphone. `onBroken`: an open one is gone, taken by a phone call say. */
export function record(onBroken: () => void): Recording {
  if (device().microphone === 'real' && !hasMicrophone())
    throw new PlatformFailure('record:fail unsupported');
  const over = new AbortController();
  over.signal.addEventListener('abort', () => recordCall('record', 'closed'));
  const cancel = () => over.abort();
  const microphone = open(over.signal, () => !over.signal.aborted && onBroken());
  microphone.catch(cancel);

  return {
    opened: microphone.then(() => undefined),
    async stop() {
      try {
        const { mp3, duration } = await (await microphone).finish();
        return { path: addFile(new File(mp3, 'voice.mp3', { type: 'audio/mpeg' })), duration };
      } finally {
        cancel();
      }
    },
    cancel,
  };
}

async function open(over: AbortSignal, onBroken: () => void): Promise<Microphone> {
  const isAllowed = (await checkPermission('record')) === 1;
  over.throwIfAborted();
  const { microphone } = device();
  if (!isAllowed || microphone === 'failing') throw new PlatformFailure('record:fail');
  recordCall('record', 'opened');
  return microphone === 'sample' ? sampleMicrophone() : openMicrophone(over, onBroken);
}
