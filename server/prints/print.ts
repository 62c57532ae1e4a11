// Makes PDF files. A template (templates/) says what a kind of document looks like, and the typesetter Typst fills it
// with data. It works in a process of its own, so that the service can answer others meanwhile, and goes on when a
// document makes the typesetter crash.
import { Turns } from '@/utils/turns';
import { fork, type ChildProcess } from 'node:child_process';
import { dirname, join } from 'node:path';
import { fileURLToPath } from 'node:url';

export interface Print {
  /** The template's name, without its ending. */
  template: 'contract' | 'essay' | 'exam' | 'notes';
  /** What the template reads from "data.json". */
  data: unknown;
  /** Pictures that the template reads by these names, besides those of the questions. */
  pictures?: Record<string, Uint8Array>;
}

type Outcome = { file: Uint8Array<ArrayBuffer> } | { problem: string };

/** The built service lies in dist/server/, which is as deep as this folder. */
const script = join(dirname(fileURLToPath(import.meta.url)), '../../server/prints/typesetter.js');

/** The process is started with the first print, and again with the next one after it has stopped. */
let typesetter: ChildProcess | undefined;

function startTypesetter(): ChildProcess {
  const started = fork(script, { execArgv: [], serialization: 'advanced' });
  started.on('error', (reason) => console.error('The typesetter has failed:', reason));
  started.on('close', () => (typesetter = undefined));
  // A test run or a script may end while the process waits for work.
  started.unref();
  started.channel?.unref();
  return started;
}

const typeset = (wanted: Print) =>
  new Promise<Outcome>((resolve, reject) => {
    const worker = (typesetter ??= startTypesetter());
    const onClose = () => reject(new Error('The typesetter has stopped.'));
    worker.once('close', onClose);
    worker.once('message', (outcome: Outcome) => {
      worker.off('close', onClose);
      resolve(outcome);
    });
    worker.send(wanted);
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
