import { expect, it } from 'vitest';
import { richContent } from './richContent';

it.each([
  ['', '${', ''],
  ['', '\\(', ''],
  ['', '\\[{}', ''],
  ['', '<!--', ''],
  ['<', 'aa', ''],
  ['<p style="width:', '11', '!">'],
])('reads %j with 50,000 times %j and %j at once', (before, part, after) => {
  const began = performance.now();
  richContent(before + part.repeat(50_000) + after, false);
  // Read again from every opener, each of these takes many seconds.
  expect(performance.now() - began).toBeLessThan(2000);
});
