// Runs as a thread of its own (print.ts), and answers each message with the PDF file that it asks for.
import { readdirSync, readFileSync } from 'node:fs';
import { basename, join } from 'node:path';
import { parentPort, workerData } from 'node:worker_threads';

const { fonts, pictures, templates } = workerData;
const { NodeCompiler } = (await import(workerData.compiler)).default;

const fontBlobs = readdirSync(fonts)
  .filter((name) => name.endsWith('.ttf'))
  .map((name) => readFileSync(join(fonts, name)));
const compiler = NodeCompiler.create({ workspace: pictures, fontArgs: [{ fontBlobs }] });
const placeOf = (name) => join(pictures, name);
for (const [path, source] of Object.entries(templates)) compiler.addSource(placeOf(basename(path)), source);

/** Half of a character that takes two units is no text. JSON would keep it, and the compiler would refuse it. */
const wellFormed = (_, value) => (typeof value === 'string' ? value.toWellFormed() : value);

function typeset(template) {
  const result = compiler.compile({ mainFilePath: placeOf(`${template}.typ`) });
  const problems = result.takeError()?.shortDiagnostics;
  return problems
    ? { problem: JSON.stringify(problems) }
    : { file: new Uint8Array(compiler.pdf(result.result)) };
}

parentPort.on('message', ({ template, data, pictures = {} }) => {
  const files = { ...pictures, 'data.json': Buffer.from(JSON.stringify(data, wellFormed)) };
  for (const [name, content] of Object.entries(files))
    compiler.mapShadow(placeOf(name), Buffer.from(content));
  const outcome = typeset(template);
  parentPort.postMessage(outcome, outcome.file ? [outcome.file.buffer] : []);
  for (const name of Object.keys(files)) compiler.unmapShadow(placeOf(name));
  // Otherwise the memory would go on holding all documents.
  compiler.evictCache(10);
});
