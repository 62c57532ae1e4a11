// Compares the requests in the app's sources with the handlers of the local service, in both directions.
//
// The app builds many paths from pieces, so the comparison works on string literals. It does not see methods and roots;
// `openApp` covers those, because it fails a page test whose request finds no handler. An unused handler goes unnoticed
// if the app has all the pieces of its path for other requests.
import { createService } from '@server/service';
import { readdirSync, readFileSync } from 'node:fs';
import { expect, it } from 'vitest';

const placeholder = '*';

/** Returns the literals of a file that could be a path or a piece of one, without their root and their query. */
function literalsOf(file: string): string[] {
  let source = readFileSync(`src/${file}`, 'utf8').replace(/^\s*(\/\/|\/\*|\*|import ).*/gm, '');
  // A constant that begins several paths is written into them, so that it cannot pair up with another file's pieces.
  for (const [declaration, name = '', value = ''] of source.matchAll(/^const (\w+) = '(\/api\/.*)';/gm))
    if (source.includes(`\${${name}}`))
      source = source.replace(declaration, '').replaceAll(`\${${name}}`, value);

  const plain = [...source.matchAll(/'([\w/]+)['?]/g)].map(([, text = '']) => text);
  const templates = [...source.matchAll(/`([^`\n]*\/[^`\n]*)`/g)].map(([, text = '']) =>
    text
      .replace(/^\$\{((system|plan|exam|store)Url|(settings\.)?apiOrigin)\}(\/outside)?/, '')
      .replace(/\$\{.*?\}/g, placeholder)
      .replace(/\?.*/, ''),
  );
  return [...plain, ...templates];
}

const literals = readdirSync('src', { recursive: true, encoding: 'utf8' })
  .filter((file) => /(?<!\.test)\.(ts|vue)$/.test(file))
  .flatMap(literalsOf);

const service = createService();
// The addresses of files are left out, because the app receives them in responses.
const handled = service.routes
  .filter(({ method, path }) => method !== 'ALL' && !/^(?!.*\/api\/).*(\.pdf|:name|:file|:key)$/.test(path))
  .map(({ path }) => path.replace(/^\/\w+/, ''));
service.close();

const sockets = ['/api/noToken/queWebsocket', '/api/noToken/aiSupervisorChat'];

it('has a handler for every path that the app names', () => {
  const isHandled = (literal: string) => {
    // A literal may be only the start of a path, and a number in it may be a parameter.
    const pattern = literal.replaceAll(placeholder, '.+').replace(/\/(\d+)\b/g, '/($1|:\\w+)');
    const start = new RegExp(`^${pattern}(/|$)`);
    return handled.some((path) => start.test(path));
  };
  const requested = literals.filter(
    (literal) => /^\/(api|user|weChatPay|aliPayApp)\//.test(literal) && !sockets.includes(literal),
  );

  expect(requested.filter((literal) => !isHandled(literal))).toEqual([]);
});

it('has no handler for a path that the pieces in the app cannot make', () => {
  const namesIn = (path: string) => path.split('/').filter((segment) => /^[a-z]/i.test(segment));
  const pieces = new Set(
    literals.flatMap((text) => text.split(placeholder)).map((piece) => namesIn(piece).join('/')),
  );
  const canMake = (names: string[]): boolean =>
    names.length === 0 ||
    names.some((_, last) => pieces.has(names.slice(0, last + 1).join('/')) && canMake(names.slice(last + 1)));

  expect(handled.filter((path) => !canMake(namesIn(path)))).toEqual([]);
});
