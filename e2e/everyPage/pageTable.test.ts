import { expect, it } from 'vitest';
import { routes } from '../../src/routes';
import { pageTable } from './pageTable';

it('has an entry for every route', () => {
  expect(Object.keys(pageTable).sort()).toEqual(routes.map(({ route }) => route).sort());
});
