// Runs as a process of its own (print.ts), and answers each message with the PDF file that it asks for.
import typst from '@myriaddreamin/typst-ts-node-compiler';
import { readdirSync, readFileSync } from 'node:fs';
import { basename, join } from 'node:path';
import { fileURLToPath } from 'node:url';
import { Worker } from 'node:worker_threads';

// A document can keep this thread busy for long. Another one waits until the service has closed its end of the standard
// input, even by being killed, and then ends the process.
const endWithService = `try { require('node:fs').readSync(0, Buffer.alloc(1)) } finally { process.kill(process.pid, 'SIGKILL') }`;
new Worker(endWithService, { eval: true }).unref();

const folder = (path) => fileURLToPath(new URL(path, import.meta.url));
const contentsOf = (path) => readdirSync(path).map((name) => [name, readFileSync(join(path, name))]);

const fontBlobs = contentsOf(folder('fonts')).flatMap(([name, font]) =>
  name.endsWith('.ttf') ? [font] : [],
);
// A template can read no other files than these, and those that a message brings.
const workspace = folder('../../public/static/sample/questions');
const compiler = typst.NodeCompiler.create({ workspace, fontArgs: [{ fontBlobs }] });
const placeOf = (name) => join(workspace, name);

/** Half of a character that takes two units is no text. JSON would keep it, and the compiler would refuse it. */
const wellFormed = (_, value) => (typeof value === 'string' ? value.toWellFormed() : value);

/** Names the place of a mistake, as in "notes.typ:14: unknown variable". */
const withPlace = ({ path, range, message }) =>
  `${basename(path)}:${range ? `${range.start.line + 1}:` : ''} ${message}`;

function typeset(template) {
  const result = compiler.compile({ mainFilePath: placeOf(`${template}.typ`) });
  const failure = result.takeError();
  return failure
    ? { problem: compiler.fetchDiagnostics(failure).map(withPlace).join('\n') }
    : { file: new Uint8Array(compiler.pdf(result.result)) };
}

process.on('message', ({ template, data, pictures = {} }) => {
  // The templates are read each time, so that a change is seen at once.
  const files = [
    ...contentsOf(folder('templates')),
    ...Object.entries(pictures),
    ['data.json', JSON.stringify(data, wellFormed)],
  ];
  for (const [name, content] of files) compiler.mapShadow(placeOf(name), Buffer.from(content));
  process.send({ ...typeset(template), memory: process.memoryUsage.rss() });
  for (const [name] of files) compiler.unmapShadow(placeOf(name));
  // Otherwise the memory would go on holding all documents.
  compiler.evictCache(10);
});
