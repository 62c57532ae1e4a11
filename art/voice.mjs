// Makes the recording of the sample voice message, three seconds of a chime: run `node art/voice.mjs` after a change.
import { Mp3Encoder } from '@breezystack/lamejs';
import { writeFile } from 'node:fs/promises';

const rate = 16_000;
const notes = [523, 659, 784];
const samples = Int16Array.from({ length: notes.length * rate }, (_, at) => {
  const time = (at % rate) / rate;
  return 9000 * Math.exp(-4 * time) * Math.sin(2 * Math.PI * notes[Math.floor(at / rate)] * time);
});

const encoder = new Mp3Encoder(1, rate, 24);
const parts = [encoder.encodeBuffer(samples), encoder.flush()].map((part) => Buffer.from(part));
await writeFile(new URL('../public/static/sample/voice.mp3', import.meta.url), Buffer.concat(parts));
