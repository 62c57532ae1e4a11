// A missing picture fails no request in a page test, so the addresses below /static/ are checked here.
import { createService } from '@server/service';
import { existsSync, readdirSync, readFileSync } from 'node:fs';
import { expect, it } from 'vitest';

/** An address that is put together from pieces has no file extension before its first placeholder, and is skipped. */
function missingIn(text: string): string[] {
  const addresses = new Set(text.match(/\/static\/[\w/-]+\.\w+/g));
  expect(addresses.size).toBeGreaterThan(0);
  return [...addresses].filter((address) => !existsSync(`public${address}`));
}

it('has every file that the sources name', () => {
  const sources = ['src', 'server'].flatMap((folder) =>
    readdirSync(folder, { recursive: true, encoding: 'utf8' })
      .filter((file) => /(?<!\.test)\.(ts|vue|css)$/.test(file))
      .map((file) => readFileSync(`${folder}/${file}`, 'utf8')),
  );

  expect(missingIn(sources.join('\n'))).toEqual([]);
});

it('has every file that the samples and the catalogue name', () => {
  const service = createService();
  const stored = [...service.store.all().values()].map((records) => records.where());
  service.close();
  const fixed = import.meta.glob(['../server/{samples,catalogue}/**/*.ts', '!**/*.test.ts'], { eager: true });

  expect(missingIn(JSON.stringify([stored, fixed]))).toEqual([]);
});
