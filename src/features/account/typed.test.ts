/*
 * Runs each typed sample through cleaning, then checks whether the expected cleaned text passes as
 * a phone number.
 */
import { expect, it } from 'vitest';
import { cleanNumber, isPhone } from './typed';

// The prefix 86 goes only before eleven digits starting with 1, so "862345" stays whole; `\d`
// matches ASCII digits only, which rejects "٠".
it.each([
  ['１３８ ００００ ０００１', '13800000001', true],
  ['138-0000-0001\u200b', '13800000001', true],
  ['\ufeff138\u00a00000\u30000001\t', '13800000001', true],
  ['+86 138-0000-0001', '13800000001', true],
  ['\u202a+8613800000001\u202c', '13800000001', true],
  ['008613800000001', '13800000001', true],
  ['+113800000001', '+113800000001', false],
  ['862345', '862345', false],
  ['23800000001', '23800000001', false],
  ['1380000000', '1380000000', false],
  ['138000000012', '138000000012', false],
  ['138٠0000001', '138٠0000001', false],
])('reads %j as %s, a phone number: %s', (typed, cleaned, valid) => {
  expect(cleanNumber(typed)).toBe(cleaned);
  expect(isPhone(cleaned)).toBe(valid);
});
