// An audio worklet: it runs on the browser's audio thread and sends the microphone's samples to the page.

// TypeScript's DOM types lack the globals of that thread.
declare const AudioWorkletProcessor: new () => { port: MessagePort };
declare function registerProcessor(name: string, processor: unknown): void;

registerProcessor(
  'microphone-tap',
  class extends AudioWorkletProcessor {
    process([channels]: Float32Array[][]): boolean {
      if (channels?.[0]) this.port.postMessage(channels[0]);
      return true;
    }
  },
);

export {};
