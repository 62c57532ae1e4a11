// Records from the browser's microphone. The sound is encoded while the student speaks, because a slow phone would need
// seconds for it afterwards.
import { PlatformFailure } from '../failure';
import tapAddress from './microphoneTap?worker&url';
import { sampleRate, type Sound } from './mp3';

export interface Microphone {
  /** Stops the recording and resolves with its sound. */
  finish: () => Promise<Sound>;
}

/** Browsers offer a microphone only to pages on HTTPS or localhost. */
export const hasMicrophone = (): boolean => 'mediaDevices' in navigator && 'AudioWorkletNode' in window;

/**
 * When `over` is aborted, everything that has been opened so far is closed, even if the microphone is not ready yet.
 */
export async function openMicrophone(over: AbortSignal, onBroken: () => void): Promise<Microphone> {
  function untilOver(giveBack: () => unknown) {
    if (over.aborted) giveBack();
    over.throwIfAborted();
    over.addEventListener('abort', giveBack);
  }

  const encoder = new Worker(new URL('./mp3Encoder.ts', import.meta.url), { type: 'module' });
  untilOver(() => encoder.terminate());
  encoder.addEventListener('error', onBroken);

  const stream = await navigator.mediaDevices.getUserMedia({ audio: { channelCount: 1 } });
  const close = () => stream.getTracks().forEach((track) => track.stop());
  untilOver(close);
  for (const track of stream.getTracks()) track.addEventListener('ended', onBroken);

  // The context is created after the microphone has opened, because an iPhone then starts it without a tap.
  const context = new AudioContext({ sampleRate });
  untilOver(() => context.close());
  await context.audioWorklet.addModule(tapAddress);
  const tap = new AudioWorkletNode(context, 'microphone-tap', {
    channelCount: 1,
    channelCountMode: 'explicit',
  });
  tap.port.onmessage = ({ data }: MessageEvent<Float32Array>) => encoder.postMessage(data);
  // The node plays no sound, but a browser may not run a node that is connected to no output.
  context.createMediaStreamSource(stream).connect(tap).connect(context.destination);
  await context.resume();

  return {
    finish: () =>
      new Promise((resolve, reject) => {
        close();
        tap.port.onmessage = null;
        encoder.onmessage = ({ data }: MessageEvent<Sound>) => resolve(data);
        over.addEventListener('abort', () => reject(new PlatformFailure('record:fail abort')));
        encoder.postMessage('finish');
      }),
  };
}
