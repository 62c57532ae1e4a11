// Refuses circles of imports. Two modules that need each other's values work only as long as neither uses them while it
// loads, so an innocent change can break both.
import { existsSync, readdirSync, readFileSync } from 'node:fs';
import { join } from 'node:path';
import { expect, it } from 'vitest';

/** The modules whose values a module imports. Imports of types don't exist at run time. */
function importsOf(file: string): string[] {
  const source = readFileSync(file, 'utf8');
  return [...source.matchAll(/^(?:import|export) (?!type )(?:[^;']*? from )?'([^']+)'/gm)].flatMap(
    ([, name = '']) => {
      const path = name.replace(/^@\//, 'src/').replace(/^@server\//, 'server/');
      const target = name.startsWith('.') ? join(file, '..', path) : path;
      return (
        [target, `${target}.ts`, `${target}/index.ts`].find(
          (one) => /\.(ts|vue)$/.test(one) && existsSync(one),
        ) ?? []
      );
    },
  );
}

it('has no modules that import each other in a circle', () => {
  const followed = new Set<string>();
  const circles: string[] = [];
  function follow(file: string, path: string[]): void {
    if (path.includes(file)) circles.push([...path.slice(path.indexOf(file)), file].join(' → '));
    if (followed.has(file)) return;
    followed.add(file);
    for (const next of importsOf(file)) follow(next, [...path, file]);
  }
  for (const root of ['src', 'server'])
    for (const name of readdirSync(root, { recursive: true, encoding: 'utf8' }))
      if (/(?<!\.test)\.(ts|vue)$/.test(name)) follow(join(root, name), []);

  expect(circles).toEqual([]);
});
