// The browser's microphone. What it hears is encoded while the student speaks: afterwards a slow phone would take seconds.
import { PlatformFailure } from '../failure';
import tapAddress from './microphoneTap?worker&url';
import { sampleRate, type Sound } from './mp3';

export interface Microphone {
  /** Stops listening, and gives what was heard. */
  finish: () => Promise<Sound>;
}

/** Browsers offer none on plain http, but for localhost. */
export const hasMicrophone = (): boolean => 'mediaDevices' in navigator && 'AudioWorkletNode' in window;

/** All that it takes is given back with `over`, however far it has come by then. */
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

  // Only now: an iPhone lets sound start without a tap while its microphone is open.
  const context = new AudioContext({ sampleRate });
  untilOver(() => context.close());
  await context.audioWorklet.addModule(tapAddress);
  const tap = new AudioWorkletNode(context, 'microphone-tap', {
    channelCount: 1,
    channelCountMode: 'explicit',
  });
  tap.port.onmessage = ({ data }: MessageEvent<Float32Array>) => encoder.postMessage(data);
  // The tap is silent; a node that leads nowhere might not be run.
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
