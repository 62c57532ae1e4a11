// Makes PDF files. A template (templates/) says what a kind of document looks like, and the typesetter Typst fills it
// with data. It works in a thread of its own, so that the service can answer others meanwhile.
import { Turns } from '@/utils/turns';
import { createRequire } from 'node:module';
import { dirname, join } from 'node:path';
import { fileURLToPath, pathToFileURL } from 'node:url';
import { Worker } from 'node:worker_threads';
import script from './typesetter.js?raw';

export interface Print {
  /** The template's name, without its ending. */
  template: 'contract' | 'essay' | 'exam' | 'notes';
  /** What the template reads from "data.json". */
  data: unknown;
  /** Pictures that the template reads by these names, besides those of the questions. */
  pictures?: Record<string, Uint8Array>;
}

type Outcome = { file: Uint8Array<ArrayBuffer> } | { problem: string };

const templates = import.meta.glob<string>('./templates/*.typ', {
  query: '?raw',
  import: 'default',
  eager: true,
});

/** The built service lies in dist/server/, which is as deep as this folder. */
const inProject = (path: string) => join(dirname(fileURLToPath(import.meta.url)), '../..', path);

const compiler = createRequire(import.meta.url).resolve('@myriaddreamin/typst-ts-node-compiler');

/** The thread is started with the first print, and again with the next one after it has stopped. */
let typesetter: Worker | undefined;

function startTypesetter(): Worker {
  const worker = new Worker(new URL(`data:text/javascript,${encodeURIComponent(script)}`), {
    workerData: {
      compiler: pathToFileURL(compiler).href,
      fonts: inProject('server/prints/fonts'),
      // A template can read no other files than these.
      pictures: inProject('public/static/sample/questions'),
      templates,
    },
  });
  worker.on('error', (reason) => console.error('The typesetter has failed:', reason));
  worker.on('exit', () => (typesetter = undefined));
  // A test run or a script may end while the thread waits for work.
  worker.unref();
  return worker;
}

const typeset = (wanted: Print) =>
  new Promise<Outcome>((resolve, reject) => {
    const worker = (typesetter ??= startTypesetter());
    const onExit = () => reject(new Error('The typesetter has stopped.'));
    worker.once('exit', onExit);
    worker.once('message', (outcome: Outcome) => {
      worker.off('exit', onExit);
      resolve(outcome);
    });
    worker.postMessage(wanted);
  });

/** The template could not draw its data, such as a damaged picture. */
export class TemplateFailure extends Error {}

const turns = new Turns(1);

export async function print(wanted: Print): Promise<Uint8Array<ArrayBuffer>> {
  const outcome = await turns.take(() => typeset(wanted));
  if ('problem' in outcome)
    throw new TemplateFailure(`The template "${wanted.template}" failed: ${outcome.problem}`);
  return outcome.file;
}
