import { expect, it } from 'vitest';
import { shrunkSize, tiles } from '@/platform/capture/pictures';
import { fineGripAt, fitted, gripAt, legible, moved, resized } from './frames';

const shown = { width: 300, height: 400 };
const frame = { x: 50, y: 50, w: 100, h: 80 };

it.each([
  [4000, 3000, { width: 390, height: 292 }],
  [1000, 3000, { width: 214, height: 644 }],
])('fits a photo of %i × %i into the room in whole pixels', (width, height, size) => {
  expect(fitted({ width, height }, { width: 390, height: 644 })).toEqual(size);
});

it.each([
  [1000, 3000, { width: 214, height: 644 }],
  [1080, 6000, { width: 390, height: 2166 }],
])('squeezes a picture of %i × %i only as far as it can be read', (width, height, size) => {
  expect(legible({ width, height }, { width: 390, height: 644 })).toEqual(size);
});

it.each([
  ['the earlier of two frames that contain it', 100, 100, { index: 0 }],
  ['a whole frame by its edge', 100, 50, { index: 0 }],
  ['the frame round it before a nearer corner of another', 160, 135, { index: 1 }],
  ['the nearer corner from outside', 192, 85, { index: 1, corner: 'top-right' }],
  ['the earlier frame between two corners', 200, 90, { index: 1, corner: 'top-right' }],
  ['a corner 25 px away', 25, 50, { index: 0, corner: 'top-left' }],
  ['nothing further away', 24, 50, undefined],
])('a finger takes %s', (_, x, y, grip) => {
  const frames = [frame, { x: 90, y: 90, w: 100, h: 100 }, { x: 210, y: 90, w: 60, h: 60 }];
  expect(gripAt(frames, { x, y })).toEqual(grip);
});

it.each([
  ['moved by its middle', 65, 65, { index: 0 }],
  ['taken by the nearest corner', 74, 52, { index: 0, corner: 'top-right', reach: { x: 6, y: -2 } }],
  ['taken from beside a corner', 95, 90, { index: 0, corner: 'bottom-right', reach: { x: -15, y: -10 } }],
])('a frame round a small figure is %s', (_, x, y, grip) => {
  expect(fineGripAt([{ x: 50, y: 50, w: 30, h: 30 }], { x, y })).toEqual(grip);
});

it('stops a moved frame at the edges', () => {
  expect(moved(frame, { x: 60, y: 60 }, { x: -90, y: 900 }, shown)).toEqual({ ...frame, x: 0, y: 320 });
});

it.each([
  ['top-right', 200, 20, { x: 50, y: 20, w: 150, h: 110 }],
  ['bottom-right', 900, 900, { x: 50, y: 50, w: 250, h: 350 }],
  ['top-left', 200, 200, { x: 200, y: 200, w: 30, h: 30 }],
  ['bottom-left', 290, 130, { x: 290, y: 50, w: 10, h: 80 }],
  ['top-left', 900, 900, { x: 299, y: 399, w: 1, h: 1 }],
  ['top-left', -40, -40, { x: 0, y: 0, w: 150, h: 130 }],
] as const)(
  'leaves a frame that can be cut when its %s corner is dragged to %i, %i',
  (corner, x, y, after) => {
    expect(resized(frame, corner, { x, y }, shown)).toEqual(after);
  },
);

it('joins cut-out parts at one width, and at a smaller one where no canvas would hold them', () => {
  const part = { width: 600, height: 400 };
  expect(tiles([part, { width: 300, height: 50 }], 1500)).toEqual({ width: 1500, heights: [1000, 250] });

  const { width, heights } = tiles(Array<typeof part>(30).fill(part), 1500);
  const height = heights.reduce((all, one) => all + one);
  expect(width * height).toBeLessThanOrEqual(16_000_000);
  expect(height).toBeLessThanOrEqual(16_384);
  expect(height / width).toBeCloseTo(20, 1);
});

it.each([
  ['a photo', { width: 3024, height: 4032 }, { width: 1500, height: 2000 }],
  ['a small picture', { width: 600, height: 800 }, { width: 600, height: 800 }],
  ['a long screenshot', { width: 1080, height: 20_000 }, { width: 884, height: 16_384 }],
])('shrinks %s only as far as its text stays legible', (_, size, shrunk) => {
  expect(shrunkSize(size, 2000)).toEqual(shrunk);
});
