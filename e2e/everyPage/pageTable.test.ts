import { expect, it, vi } from 'vitest';
import { routes } from '../../src/routes';
import { pageTable } from './pageTable';

// The journeys' Vitest reads no Vue files, and the routes import this one.
vi.mock('../../src/pages/index/index.vue', () => ({ default: {} }));

it('has an entry for every route', () => {
  expect(Object.keys(pageTable).sort()).toEqual(routes.map(({ route }) => route).sort());
});
