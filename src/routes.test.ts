/*
 * Compares the route table with the page files outside `parts` folders; a route listed twice fails
 * too.
 */
import { expect, it } from 'vitest';
import { routes } from './routes';

it('has a file for every route, and one route for every page file', () => {
  const files = Object.keys(import.meta.glob(['./pages/**/*.vue', '!./pages/**/parts/**']));
  expect(routes.map(({ route }) => `.${route}.vue`).sort()).toEqual(files.sort());
});
