// Safari 16.0 refuses a whole script for one piece of newer syntax. Lint sees no library, so the built files are searched.
import { readdirSync, readFileSync } from 'node:fs';
import { expect, it } from 'vitest';

const builtApp = new URL('../dist/app/', import.meta.url);

it.each([
  { syntax: 'a static block in a class', pattern: /\bstatic ?\{/ },
  { syntax: 'a lookbehind in a regular expression', pattern: /\(\?<[=!]/ },
])('ships no script with $syntax', ({ pattern }) => {
  const scripts = readdirSync(builtApp, { recursive: true, encoding: 'utf8' }).filter((name) =>
    /\.m?js$/.test(name),
  );
  expect(scripts).not.toEqual([]);
  expect(scripts.filter((name) => pattern.test(readFileSync(new URL(name, builtApp), 'utf8')))).toEqual([]);
});
