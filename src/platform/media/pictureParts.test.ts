/*
 * Checks tops and heights of the parts, with and without lines at a cut.
 */
import { expect, it } from 'vitest';
import { partsOf } from './pictureParts';

// 8002 px need three parts, with cuts rounded to 2667 and 5335. For 6000 px the cut at 3000 would
// cross the first line, so it moves up to 2980.
it.each([
  [4000, [], [[0, 4000]]],
  [
    8002,
    [],
    [
      [0, 2667],
      [2667, 2668],
      [5335, 2667],
    ],
  ],
  [
    6000,
    [
      { top: 2980.5, bottom: 3004 },
      { top: 3004, bottom: 3028 },
    ],
    [
      [0, 2980],
      [2980, 3020],
    ],
  ],
])('divides an element of %i px between the lines %j', (height, lines, parts) => {
  expect(partsOf(height, lines).map((part) => [part.top, part.height])).toEqual(parts);
});
