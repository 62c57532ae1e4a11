import { beforeAll, describe, expect, it, vi } from 'vitest';
import { dropStraySecondTaps } from './doubleTap';

/** jsdom has no layout, so a test says what lies at the place of the first tap. */
const lay = (there: Element) => Object.assign(document, { elementFromPoint: () => there });

beforeAll(() => {
  const listen = vi.spyOn(window, 'addEventListener');
  dropStraySecondTaps();
  const listeners = [...listen.mock.calls];
  listen.mockRestore();
  // The other test files of this worker share the window.
  return () => {
    for (const [type, listener] of listeners) window.removeEventListener(type, listener, true);
    Reflect.deleteProperty(document, 'elementFromPoint');
  };
});

let now = 0;

function click(target: Element, { after = 60, aside = 0, detail = 1 } = {}): void {
  now += after;
  const event = new MouseEvent('click', { bubbles: true, cancelable: true, detail, clientX: 100 + aside });
  target.dispatchEvent(Object.defineProperty(event, 'timeStamp', { value: now }));
}

type Change = (tapped: HTMLButtonElement, neighbour: Element) => unknown;
const nothing: Change = () => {};
const move: Change = (_, neighbour) => lay(neighbour);
/** A dialog opens, and the neighbour is its button. */
const open: Change = (_, neighbour) => {
  const dialog = document.createElement('div');
  dialog.ariaModal = 'true';
  document.body.append(dialog);
  dialog.append(neighbour);
  lay(neighbour);
};

it.each<[string, Change, second: 'itself' | 'neighbour', Parameters<typeof click>[1], answered: boolean]>([
  ['stays', nothing, 'itself', {}, true],
  ['stays', nothing, 'neighbour', {}, true],
  ['moves', move, 'itself', {}, true],
  ['moves', move, 'neighbour', {}, false],
  ['moves', move, 'neighbour', { after: 401 }, true],
  ['moves', move, 'neighbour', { aside: 41 }, true],
  ['moves', move, 'neighbour', { detail: 0 }, true],
  ['opens a dialog', open, 'neighbour', { after: 1000 }, false],
  ['opens a dialog', open, 'neighbour', { after: 1000, aside: 41 }, true],
  ['opens a dialog', open, 'neighbour', { after: 1200 }, true],
  ['gets another text', (tapped) => (tapped.textContent = '交卷'), 'itself', {}, false],
  ['gets another name', (tapped) => tapped.setAttribute('aria-label', '交卷'), 'itself', {}, false],
  ['is disabled', (tapped) => (tapped.disabled = true), 'neighbour', {}, false],
  ['sends a form', (tapped) => (tapped.type = 'submit'), 'itself', {}, false],
])('judges the second tap when the tapped button %s', (_, change, second, options, isAnswered) => {
  const tapped = document.createElement('button');
  const neighbour = document.createElement('button');
  tapped.type = 'button';
  document.body.append(tapped, neighbour);
  lay(tapped);
  click(tapped, { after: 2000 });

  change(tapped, neighbour);
  const answer = vi.fn();
  tapped.onclick = neighbour.onclick = answer;
  click(second === 'itself' ? tapped : neighbour, options);
  expect(answer).toHaveBeenCalledTimes(isAnswered ? 1 : 0);
});

it('drops a series of impatient taps, until the student has paused', () => {
  const [tapped, neighbour] = [document.createElement('button'), document.createElement('button')];
  const answer = (neighbour.onclick = vi.fn());
  document.body.append(tapped);
  lay(tapped);
  click(tapped, { after: 2000 });
  open(tapped, neighbour);
  for (const after of [700, 900, 900]) click(neighbour, { after });
  expect(answer).not.toHaveBeenCalled();
  click(neighbour, { after: 1200 });
  expect(answer).toHaveBeenCalledTimes(1);
});

describe('a page', () => {
  const shell = document.createElement('div');
  shell.className = 'shell';

  /** Adds a page with one element in its body, which lies under the finger while the page shows. */
  function addPage(content: Element) {
    const page = document.createElement('div');
    page.className = 'page';
    const body = page.appendChild(document.createElement('main'));
    body.className = 'body';
    return function show(shown = content) {
      body.replaceChildren(shown);
      shell.replaceChildren(page);
      document.body.append(shell);
      lay(shown);
    };
  }

  const newButton = () => Object.assign(document.createElement('button'), { onclick: vi.fn() });

  it('takes a quick tap when the first one has led back to it', () => {
    const [below, above] = [newButton(), newButton()];
    const [showBelow, showAbove] = [addPage(below), addPage(above)];
    showBelow();
    click(below, { after: 2000 });
    showAbove();
    click(above, { after: 2000 });
    showBelow();
    click(below, { after: 500 });
    expect(below.onclick).toHaveBeenCalledTimes(2);
  });

  it('opens when its content has loaded, although its loading indicator was tapped', () => {
    const button = newButton();
    const indicator = Object.assign(document.createElement('div'), { className: 'loading' });
    const show = addPage(button);
    show(indicator);
    click(indicator, { after: 2000 });
    show();
    click(button, { after: 700 });
    expect(button.onclick).not.toHaveBeenCalled();
  });
});
