// Records the student's voice as an mp3 file of one channel at 16 kHz. A recording lasts one minute at most.
import { checkPermission } from '../device';
import { PlatformFailure } from '../failure';
import { addFile } from '../files';
import { device, recordCall } from '../simulated/device';
import { hasMicrophone, openMicrophone, type Microphone } from './microphone';
import { sampleMicrophone } from './sampleMicrophone';

export interface Take {
  /** The path of the file, for `platform/files`. */
  path: string;
  /** The length in ms. */
  duration: number;
}

export interface Recording {
  /** Resolves when the recording has begun. Rejects when the student or the phone does not allow it. */
  opened: Promise<void>;
  stop: () => Promise<Take>;
  /** Closes the microphone, even while it is still opening, and drops the recording. */
  cancel: () => void;
}

/**
 * Throws when the browser offers no microphone. `onBroken` is called when the phone takes an open microphone away, for
 * example for a call.
 */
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
