/*
 * Plays pointer gestures on SwipeRow and checks which of them open or close a row, and which
 * clicks still reach its content. `touch` performs a whole gesture on the row with the given
 * label, and the tests then read the row's shift from the inline transform of the button's parent.
 */
import { fireEvent, render, screen } from '@testing-library/vue';
import { expect, it, vi } from 'vitest';
import { h } from 'vue';
import SwipeRow from './SwipeRow.vue';

function twoRows() {
  const onClick = vi.fn();
  const row = (label: string) => h(SwipeRow, { label }, () => h('button', { onClick }, label));
  render(() => [row('甲'), row('乙')]);
  return onClick;
}

/** Each step is how far the finger is to the left of its start, and below it. A browser may click at the end. */
async function touch(row: string, ...steps: [left: number, down: number][]) {
  const target = screen.getByText(row);
  await fireEvent.pointerDown(target, { isPrimary: true, clientX: 300, clientY: 100 });
  for (const [left, down] of steps)
    await fireEvent.pointerMove(target, { isPrimary: true, clientX: 300 - left, clientY: 100 + down });
  await fireEvent.pointerUp(target, { isPrimary: true });
  // A click from a pointer has a `detail` of at least 1, while one from the keyboard has 0.
  await fireEvent.click(target, { detail: 1 });
}

/**
 * An open row with one button is shifted by 120 px, so half of that, 60 px, is the limit that the
 * first two cases below enclose.
 */
const isOpen = (row: string) => screen.getByText(row).parentElement?.style.transform === 'translateX(-120px)';

it.each<[string, [number, number][], boolean]>([
  ['59 px', [[59, 0]], false],
  ['60 px', [[60, 0]], true],
  [
    'a swipe that sinks later',
    [
      [15, 2],
      [90, 70],
    ],
    true,
  ],
  [
    'a swipe taken back',
    [
      [100, 0],
      [10, 0],
    ],
    false,
  ],
  ['a slanting move', [[100, 60]], false],
  [
    'a scroll that curves aside',
    [
      [2, 12],
      [150, 20],
    ],
    false,
  ],
])('opens only for a flat swipe of half its button: %s', async (_, steps, opens) => {
  twoRows();
  await touch('甲', ...steps);
  expect(isOpen('甲')).toBe(opens);
});

it('is closed by a touch anywhere; neither the swipe nor the closing tap is a tap on its content', async () => {
  const onClick = twoRows();
  await touch('甲', [80, 0]);
  await touch('乙', [80, 0]);
  expect([isOpen('甲'), isOpen('乙')]).toEqual([false, true]);
  // Without steps this is a plain tap. It closes the row, and its click must not reach the button.
  await touch('乙');
  expect([isOpen('乙'), onClick.mock.calls.length]).toEqual([false, 0]);
  // A finger that slips by 5 px still taps, and the row is closed by now, so this click counts.
  await touch('乙', [4, 3]);
  expect(onClick).toHaveBeenCalledOnce();
});

it('opens an editable row from a third of its two buttons on, and ignores a tap just after a swipe', async () => {
  vi.useFakeTimers();
  const onClick = vi.fn();
  render(() => h(SwipeRow, { label: '甲', editable: true }, () => h('button', { onClick }, '甲')));
  const shift = () => screen.getByText('甲').parentElement?.style.transform;
  // Two buttons take 152 px, a third of which is about 51. So 40 px leave the row closed and 55 px
  // open it.
  await touch('甲', [40, 0]);
  await touch('甲');
  await touch('甲', [20, 30]);
  expect([shift(), onClick.mock.calls.length]).toEqual(['', 0]);
  await touch('甲', [55, 40]);
  expect(shift()).toBe('translateX(-152px)');
  await fireEvent.keyDown(screen.getByText('甲'), { key: 'ArrowRight' });
  // Fake time moves only here, so the earlier tap came right after its swipe, and this one comes
  // 220 ms later.
  vi.advanceTimersByTime(220);
  await touch('甲');
  expect([shift(), onClick.mock.calls.length]).toEqual(['', 1]);
});
