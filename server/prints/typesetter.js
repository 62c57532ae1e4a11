// Runs as a process of its own (print.ts), and answers each message with the PDF file that it asks for.
import typst from '@myriaddreamin/typst-ts-node-compiler';
import { readdirSync, readFileSync } from 'node:fs';
import { join } from 'node:path';
import { fileURLToPath } from 'node:url';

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

function typeset(template) {
  const result = compiler.compile({ mainFilePath: placeOf(`${template}.typ`) });
  const problems = result.takeError()?.shortDiagnostics;
  return problems
    ? { problem: JSON.stringify(problems) }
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
  // The service may have ended meanwhile.
  process.send(typeset(template), (failure) => failure && process.exit());
  for (const [name] of files) compiler.unmapShadow(placeOf(name));
  // Otherwise the memory would go on holding all documents.
  compiler.evictCache(10);
});
