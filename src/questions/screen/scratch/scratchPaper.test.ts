/*
 * Tests the strokes together with the real `CanvasInk`, then the sheet as a component. The canvas
 * is replaced by a surface that writes its lines down as text, so what was painted while a finger
 * moved can be compared with what a redraw paints. The last test follows one full-screen sheet
 * from opening to unmounting, since the status bar is changed for that time.
 */
import { render, screen, within } from '@testing-library/vue';
import userEvent from '@testing-library/user-event';
import { describe, expect, it } from 'vitest';
import { setStatusBarStyle, statusBarStyle } from '@/platform/device';
import { CanvasInk, type Point } from './scratchInk';
import ScratchPaper from './ScratchPaper.vue';
import { ScratchStrokes } from './scratchStrokes';

/** A canvas that records its curves: the start, the corner and the end of each. */
function listeningSurface() {
  // Where the last `moveTo` went. That is enough for a start, because the ink moves before every
  // line and curve it draws.
  let at = '';
  const surface = {
    lines: [] as string[],
    lineCap: 'butt' as const,
    lineWidth: 1,
    strokeStyle: '',
    beginPath() {},
    stroke() {},
    // Forgets the lines, so that `lines` holds just what would still be seen on the canvas.
    clearRect: () => void (surface.lines = []),
    moveTo: (x: number, y: number) => void (at = `${x},${y}`),
    lineTo: (x: number, y: number) => void surface.lines.push(`${at} to ${x},${y}`),
    quadraticCurveTo: (cornerX: number, cornerY: number, x: number, y: number) =>
      void surface.lines.push(`${at} round ${cornerX},${cornerY} to ${x},${y}`),
  };
  return surface;
}

function newSheet() {
  const surface = listeningSurface();
  const strokes = new ScratchStrokes({ color: '#000', width: 4 }, new CanvasInk(() => surface));
  return { surface, strokes };
}

const p = (x: number, y = 0): Point => ({ x, y });

describe('strokes', () => {
  // A letter draws a stroke, the other words call the method of that name. In 'a b undo c redo'
  // the undo sets b aside, c empties what was set aside, and the redo finds nothing: 'a c' is
  // left.
  it.each([
    ['a b undo undo redo redo', 'a b', 'come back in their order'],
    ['a b undo c redo', 'a c', 'are gone for good once another one was drawn'],
    ['undo redo a redo', 'a', 'are not missed on an empty sheet'],
    ['a b undo clear undo redo', '', 'do not come back after the sheet was cleared'],
  ])('%s: %s: they %s', (acts, left) => {
    const { strokes } = newSheet();
    for (const act of acts.split(' ')) {
      if (act === 'undo' || act === 'redo' || act === 'clear') strokes[act]();
      else {
        // The letter is kept as the x of the first point, 97 for 'a', and is read back from there
        // below.
        strokes.touch(1, p(act.charCodeAt(0)));
        strokes.lift(1);
      }
    }
    const names = strokes.history.map(({ coordinates: [start] }) => String.fromCharCode(start?.x ?? 0));
    expect(names.join(' ')).toBe(left);
  });

  it('end with a second finger and do not go on when that is lifted', () => {
    const { strokes } = newSheet();
    strokes.touch(1, p(1));
    strokes.move([p(2)]);
    // This ends the stroke and starts none, since two fingers are down. The points 3 and 4 are
    // dropped, also after the second finger has left.
    strokes.touch(2, p(50));
    strokes.move([p(3)]);
    strokes.lift(2);
    strokes.move([p(4)]);
    strokes.lift(1);
    expect(strokes.history.map(({ coordinates }) => coordinates)).toEqual([[p(1), p(2)]]);
  });

  it('look the same while they grow and when all is drawn again', () => {
    const { surface, strokes } = newSheet();
    strokes.touch(1, p(0));
    // A touch paints a dot, 1 px long, at once. `splice` takes it out of the record, because a
    // redraw of the longer stroke has no such dot.
    expect(surface.lines.splice(0)).toEqual(['1,0 to 0,0']);
    strokes.move([p(10)]);
    strokes.move([p(20, 10), p(20, 20)]);
    strokes.lift(1);
    const grown = [...surface.lines];
    // The points are 0,0, 10,0, 20,10 and 20,20. A curve ends in the middle of two of them, such
    // as 15,5 between 10,0 and 20,10, and the next one starts there. `lift` adds the last straight
    // half.
    expect(grown).toEqual([
      '0,0 round 0,0 to 5,0',
      '5,0 round 10,0 to 15,5',
      '15,5 round 20,10 to 20,15',
      '20,15 to 20,20',
    ]);
    strokes.undo();
    expect(surface.lines).toEqual([]);
    strokes.redo();
    expect(surface.lines).toEqual(grown);
  });
});

it('asks before it clears a full-screen sheet, closes on Escape, and gives the status bar back', async () => {
  // Differs from the 'light' that the sheet sets, so that giving it back can be seen.
  setStatusBarStyle('dark');
  const paper = render(ScratchPaper, { props: { fitContainer: true } });
  const user = userEvent.setup();
  const clear = () => user.click(screen.getByRole('button', { name: '清空' }));
  expect(statusBarStyle()).toBe('light');
  // The sheet is still empty, so no question comes up.
  await clear();
  expect(screen.queryByText('清空草稿')).toBeNull();

  const canvas = paper.container.querySelector('canvas') ?? undefined;
  // A short touch leaves a dot, and the hint on the empty sheet disappears.
  await user.pointer({ keys: '[TouchA]', target: canvas });
  expect(screen.queryByText('在此自由演算')).toBeNull();
  await clear();
  await user.click(screen.getByRole('button', { name: '取消' }));
  expect(screen.queryByText('在此自由演算')).toBeNull();
  await clear();
  // The sheet and the dialog both have a button '清空', so the search is limited to the dialog.
  const question = within(screen.getByRole('dialog', { name: '清空草稿' }));
  await user.click(question.getByRole('button', { name: '清空' }));
  expect(screen.getByText('在此自由演算')).toBeTruthy();

  // The button is disabled now, so the focus has left the sheet.
  await user.keyboard('{Escape}');
  expect(paper.emitted('closeCanva')).toEqual([[true]]);
  paper.unmount();
  expect(statusBarStyle()).toBe('dark');
});
