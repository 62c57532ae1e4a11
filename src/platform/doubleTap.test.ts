/*
 * Checks which second taps get through to a button once `dropStraySecondTaps` listens, by counting
 * the calls of the button's `onclick`. The real listener and observer work on jsdom's window,
 * while `now` replaces the clock and `lay` the layout. The clock and the last accepted tap carry
 * over from one case to the next. So each case lets 2000 ms pass before its first tap, which is
 * longer than all time limits of `doubleTap.ts`.
 */
import { beforeAll, beforeEach, expect, it, vi } from 'vitest';
import { dropStraySecondTaps } from './doubleTap';

/** jsdom has no layout, so a test says what lies at the place of the first tap. */
const lay = (there: Element) => Object.assign(document, { elementFromPoint: () => there });

/** The clock that dates the events, in ms. */
let now = 0;

beforeAll(() => {
  // The spies still call the real methods. They record what is registered, because
  // `dropStraySecondTaps` returns nothing with which it could be undone.
  const listen = vi.spyOn(window, 'addEventListener');
  const observe = vi.spyOn(MutationObserver.prototype, 'observe');
  dropStraySecondTaps();
  const listeners = [...listen.mock.calls];
  const observers = [...observe.mock.contexts];
  listen.mockRestore();
  observe.mockRestore();
  // The other test files of this worker share the window.
  return () => {
    // The listeners were added for the capture phase, so without the same `true` they would not be
    // found and would stay.
    for (const [type, listener] of listeners) window.removeEventListener(type, listener, true);
    for (const observer of observers) if (observer instanceof MutationObserver) observer.disconnect();
    Reflect.deleteProperty(document, 'elementFromPoint');
  };
});

beforeEach(() => {
  // The taps and the event that `noteArrivals` creates both read this getter, so arrivals and taps
  // are dated by one clock.
  vi.spyOn(Event.prototype, 'timeStamp', 'get').mockImplementation(() => now);
});

/** Lets time pass after a change of the document, which is noticed before. */
async function pass(time: number): Promise<void> {
  // A mutation observer reports in a microtask. If `now` advanced first, an arrival would be dated
  // at the end of the wait instead of its start.
  await Promise.resolve();
  now += time;
}

function click(target: Element, { aside = 0, detail = 1 } = {}): void {
  target.dispatchEvent(
    new MouseEvent('click', { bubbles: true, cancelable: true, detail, clientX: 100 + aside }),
  );
}

/** Adds a button that counts its taps. */
function addButton(parent: Element = document.body) {
  const button = Object.assign(document.createElement('button'), { type: 'button', onclick: vi.fn() });
  parent.append(button);
  return button;
}

type Button = ReturnType<typeof addButton>;
type Change = (tapped: Button, neighbour: Button) => unknown;
const nothing: Change = () => {};
const move: Change = (_, neighbour) => lay(neighbour);

// The second tap comes 60 ms after the first unless `after` says otherwise. The values 401 and 41
// lie just beyond the limits of 400 ms and 40 px, and a `detail` of 0 marks a click from the
// keyboard, which is not judged.
it.each<
  [
    string,
    Change,
    second: 'itself' | 'neighbour',
    { after?: number; aside?: number; detail?: number },
    answered: boolean,
  ]
>([
  ['stays', nothing, 'itself', {}, true],
  ['stays', nothing, 'neighbour', {}, true],
  ['moves', move, 'itself', {}, true],
  ['moves', move, 'neighbour', {}, false],
  ['moves', move, 'neighbour', { after: 401 }, true],
  ['moves', move, 'neighbour', { aside: 41 }, true],
  ['moves', move, 'neighbour', { detail: 0 }, true],
  ['gets another text', (tapped) => (tapped.textContent = '交卷'), 'itself', {}, false],
  ['gets another name', (tapped) => tapped.setAttribute('aria-label', '交卷'), 'itself', {}, false],
  ['is disabled', (tapped) => (tapped.disabled = true), 'neighbour', {}, false],
  ['sends a form', (tapped) => (tapped.type = 'submit'), 'itself', {}, false],
])(
  'judges the second tap when the tapped button %s',
  async (_, change, second, { after = 60, ...options }, isAnswered) => {
    const [tapped, neighbour] = [addButton(), addButton()];
    lay(tapped);
    await pass(2000);
    click(tapped);
    change(tapped, neighbour);
    await pass(after);
    const target = second === 'itself' ? tapped : neighbour;
    // The first tap has already been counted if the target is the tapped button itself.
    target.onclick.mockClear();
    click(target, options);
    expect(target.onclick).toHaveBeenCalledTimes(isAnswered ? 1 : 0);
  },
);

/** A dialog with a button opens under the finger. */
function openDialog(isCostly: boolean): Button {
  const dialog = document.createElement('div');
  const button = addButton(dialog);
  button.toggleAttribute('data-costly', isCostly);
  // The observer reports just the added `div`, not the button inside it. The button's arrival is
  // found through its parent.
  document.body.append(dialog);
  lay(button);
  return button;
}

// With `opens` at 1100, the first tap is too old for a double tap, so the dialog's age decides:
// 349 ms is too early and 351 ms is late enough, or 999 and 1001 for a costly button.
it.each([
  { costly: false, aside: 0, opens: 1100, dropped: [30, 349], answered: 351 },
  { costly: false, aside: 41, opens: 1100, dropped: [], answered: 30 },
  { costly: true, aside: 99, opens: 1100, dropped: [30, 600, 999], answered: 1001 },
  { costly: true, aside: 101, opens: 1100, dropped: [], answered: 30 },
  { costly: false, aside: 0, opens: 50, dropped: [10, 349], answered: 600 },
])(
  'counts from the moment at which a dialog has opened, however often it was tapped: $answered ms, costly $costly',
  async ({ costly, aside, opens, dropped, answered }) => {
    const tapped = addButton();
    lay(tapped);
    await pass(2000);
    click(tapped);
    await pass(opens);
    const button = openDialog(costly);
    const opened = now;
    for (const time of dropped) {
      // The times count from the opening, so this waits for the rest: after the tap at 30 ms, the
      // one at 600 needs another 570.
      await pass(opened + time - now);
      click(button, { aside });
      expect(button.onclick).not.toHaveBeenCalled();
      // A tap that misses the button changes nothing.
      if (button.parentElement) click(button.parentElement, { aside });
    }
    await pass(opened + answered - now);
    click(button, { aside });
    expect(button.onclick).toHaveBeenCalledTimes(1);
  },
);

it('treats a button that turns into a costly one as a new button', async () => {
  const button = addButton();
  lay(button);
  await pass(2000);
  click(button);
  await pass(10);
  button.toggleAttribute('data-costly', true);
  // The button counts as new from the change on, so 900 ms is still below the limit of 1000, and
  // the 200 ms that follow exceed it.
  await pass(900);
  click(button);
  expect(button.onclick).toHaveBeenCalledTimes(1);
  await pass(200);
  click(button);
  expect(button.onclick).toHaveBeenCalledTimes(2);
});
