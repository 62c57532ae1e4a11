import { expect, it } from 'vitest';
import { routes } from './routes';

const count = (fits: (route: (typeof routes)[number]) => unknown) => routes.filter(fits).length;

it('declares every page once', () => {
  expect(new Set(routes.map(({ route }) => route)).size).toBe(164);
  expect(count(({ tab }) => tab)).toBe(5);
  expect(count(({ pullDown }) => pullDown)).toBe(14);
  expect(count(({ barColour }) => barColour === '#FFFFFF')).toBe(25);
  expect(count(({ title }) => title === undefined)).toBe(2);
  expect(count(({ title }) => title === '')).toBe(6);
});

it('has a file for every route, and a route for every page file', () => {
  const files = Object.keys(import.meta.glob(['./pages/**/*.vue', '!./pages/**/parts/**']));
  expect(routes.map(({ route }) => `.${route}.vue`).sort()).toEqual(files.sort());
});
