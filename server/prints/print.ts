// Makes PDF files. A template (templates/) says what a kind of document looks like, and the typesetter Typst fills it
// with data. It works in processes of its own, so that the service can answer others meanwhile, and goes on when a
// document makes the typesetter crash.
import { Turns } from '@/utils/turns';
import { fork, type ChildProcess } from 'node:child_process';
import { dirname, join } from 'node:path';
import { fileURLToPath } from 'node:url';
import { FairTurns } from '../fairTurns';

export interface Print {
  /** The account or the network address of whoever waits for the file. Each gets one file at a time. */
  askedBy: string;
  /** The template's name, without its ending. */
  template: 'contract' | 'essay' | 'exam' | 'notes';
  /** What the template reads from "data.json". */
  data: unknown;
  /** Pictures that the template reads by these names, besides those of the questions. */
  pictures?: Record<string, Uint8Array>;
}

/** The typesetter also says how much memory its process has, in bytes. */
type Outcome = { memory: number } & ({ file: Uint8Array<ArrayBuffer> } | { problem: string });

/** The built service lies in dist/server/, which is as deep as this folder. */
const script = join(dirname(fileURLToPath(import.meta.url)), '../../server/prints/typesetter.js');

/** The longest essay of ordinary text takes a second or two. The app waits for a response for 60 seconds. */
const mostMs = 20_000;

/** In bytes. The process usually has 270 MB, but keeps some of what an unusual document needed. */
const mostMemory = 600 * 1024 ** 2;

/** Those whose document has reached the time limit. */
const slowOnes = new Set<string>();

/** A process that makes one document at a time. It starts with the first one, and again with the next after it has ended. */
class Typesetter {
  private running: ChildProcess | undefined;
  private readonly turns = new Turns(1);

  take(wanted: Print): Promise<Outcome> {
    return this.turns.take(() => this.typeset(wanted));
  }

  private start(): ChildProcess {
    // The process ends when its standard input is closed, and so with the service, however that ends.
    const started = fork(script, {
      execArgv: [],
      serialization: 'advanced',
      stdio: ['pipe', 'inherit', 'inherit', 'ipc'],
    });
    started.on('error', (reason) => console.error('The typesetter has failed:', reason));
    started.on('close', () => (this.running = undefined));
    // A test run or a script may end while the process waits for work.
    started.unref();
    started.channel?.unref();
    return started;
  }

  private typeset(wanted: Print): Promise<Outcome> {
    return new Promise((resolve, reject) => {
      const worker = (this.running ??= this.start());
      const timer = setTimeout(() => {
        slowOnes.add(wanted.askedBy);
        worker.kill('SIGKILL');
      }, mostMs);
      const onClose = () => {
        clearTimeout(timer);
        reject(new Error('The typesetter has crashed or taken too long.'));
      };
      worker.once('close', onClose);
      worker.once('message', (outcome: Outcome) => {
        clearTimeout(timer);
        worker.off('close', onClose);
        if (outcome.memory <= mostMemory) return resolve(outcome);
        worker.once('close', () => resolve(outcome));
        worker.kill('SIGKILL');
      });
      worker.send(wanted);
    });
  }
}

const [forEssays, forSlowOnes, forOthers] = [new Typesetter(), new Typesetter(), new Typesetter()];

/**
 * Only what students type can take until the time limit, so contracts and exams never wait for an essay. Somebody who has
 * reached the limit may try again and again, and then keeps nobody else's essay waiting.
 */
function typesetterFor({ template, askedBy }: Print): Typesetter {
  if (template !== 'essay') return forOthers;
  return slowOnes.has(askedBy) ? forSlowOnes : forEssays;
}

const everybody = new FairTurns(Infinity);

/** The template could not draw its data, such as a damaged picture. */
export class TemplateFailure extends Error {}

export async function print(wanted: Print): Promise<Uint8Array<ArrayBuffer>> {
  const outcome = await everybody.take(wanted.askedBy, () => typesetterFor(wanted).take(wanted));
  if ('problem' in outcome) throw new TemplateFailure(outcome.problem);
  return outcome.file;
}
