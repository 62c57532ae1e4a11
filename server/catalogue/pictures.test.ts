// Most of the catalogue's pictures have addresses that are put together, so they are checked as values.
import { existsSync } from 'node:fs';
import { expect, it } from 'vitest';

it('has every picture that the catalogue names', () => {
  const catalogue = import.meta.glob(['./**/*.ts', '!**/*.test.ts'], { eager: true });
  const addresses = JSON.stringify(catalogue).match(/\/static\/[\w/-]+\.\w+/g) ?? [];
  expect(addresses.length).toBeGreaterThan(0);
  expect(addresses.filter((address) => !existsSync(`public${address}`))).toEqual([]);
});
