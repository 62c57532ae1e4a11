/*
 * Checks how the readers built with `shape` treat bad input: every field falls back to its empty
 * value, and only a value of the wrong type is logged.
 */
import { expect, it, vi } from 'vitest';
import { flag, listOf, number, shape, text } from './read';

const readOrder = shape({
  payAmount: number,
  remark: text,
  isPaid: flag,
  goods: listOf(shape({ name: text })),
});

it('logs a field of the wrong type once, and leaves out fields that are missing or empty', () => {
  const logged = vi.spyOn(console, 'error').mockReturnValue();
  const empty = { payAmount: 0, remark: '', isPaid: false, goods: [] };
  expect(readOrder(null)).toEqual(empty);
  expect(readOrder({ payAmount: '', remark: null, isPaid: '0', goods: null })).toEqual(empty);
  // Outside a shape no field name is set, so even these malformed values go unlogged.
  expect([number('twelve'), text({})]).toEqual([0, '']);
  expect(logged).not.toHaveBeenCalled();

  // The second round meets the same three faults and logs none of them again.
  for (let time = 0; time < 2; time += 1)
    expect(readOrder({ payAmount: '12 yuan', remark: {}, goods: [{ name: ['A'] }] })).toEqual({
      ...empty,
      goods: [{ name: '' }],
    });
  expect(logged.mock.calls).toEqual([
    ['The field "payAmount" should be a number, not this string.'],
    ['The field "remark" should be a text, not this object.'],
    ['The field "name" should be a text, not this list.'],
  ]);
});
