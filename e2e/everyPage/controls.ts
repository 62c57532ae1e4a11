// Looks at the controls of a screen as a finger finds them: by their places. Each function runs in the page, so it can
// use nothing outside its own body.

declare global {
  interface Window {
    /** How many controls `findControls` has marked. */
    markedControls?: number;
    /** How often the screen has changed since the last call of `watchReactions`. */
    reactions?: number;
    stopWatching?: () => void;
  }
}

export interface Control {
  /** The value of the control's `data-mark`, by which it is found again. */
  mark: string;
  /** Its accessible name, its text or its placeholder. */
  name: string;
  /** The same for all controls that one line of a template makes, such as the rows of a list. */
  kind: string;
  /** What lies over its centre, and which of its texts are cut off. */
  faults: string[];
}

/** A point of the window, in px. */
export interface Place {
  x: number;
  y: number;
}

/**
 * Marks the controls that have come to the screen since the last call, and returns them. After a tap, a menu or a panel
 * may lie over the rest of the page. What it covers is not at fault then.
 */
export function findControls(afterTap: boolean): Control[] {
  const controls =
    'a[href], button, input, select, textarea, [contenteditable=true], [role=button], [role=tab], [role=checkbox], ' +
    '[role=radio], [role=switch], [role=slider], [role=option]';

  function isUsable(element: Element): boolean {
    const { width, height } = element.getBoundingClientRect();
    if (width < 2 || height < 2 || element.closest('[inert], [aria-hidden=true]')) return false;
    return (
      element.checkVisibility({ visibilityProperty: true }) &&
      getComputedStyle(element).pointerEvents !== 'none'
    );
  }

  /** Whether an element lies over the page, as a menu or a dialog does, and does not scroll with it. */
  function isOnTop(element: Element): boolean {
    for (let at: Element | null = element; at; at = at.parentElement) {
      const { position, zIndex, overflowY } = getComputedStyle(at);
      if (position === 'fixed' || (position === 'absolute' && zIndex !== 'auto')) return true;
      if (overflowY === 'auto' || overflowY === 'scroll') return false;
    }
    return false;
  }

  /** Whether this element belongs to something that lies over the control's part of the page. */
  function liesOver(element: Element, control: Element): boolean {
    for (let at: Element | null = element; at && !at.contains(control); at = at.parentElement)
      if (/fixed|absolute/.test(getComputedStyle(at).position)) return true;
    return false;
  }

  /** A text that ends in "…", and one that can be scrolled, are meant to be longer than their box. */
  function mayBeLonger(text: Text, control: Element): boolean {
    for (let box = text.parentElement; box; box = box === control ? null : box.parentElement) {
      const { textOverflow, webkitLineClamp, overflowX, overflowY } = getComputedStyle(box);
      if (textOverflow === 'ellipsis' || Number(webkitLineClamp) > 0) return true;
      if (/auto|scroll/.test(overflowX + overflowY)) return true;
    }
    return false;
  }

  function labelsOf(control: Element): Text[] {
    // What has been typed is no label.
    if (control.matches('[contenteditable]')) return [];
    const walker = document.createTreeWalker(control, NodeFilter.SHOW_TEXT);
    const texts: Text[] = [];
    while (walker.nextNode()) if (walker.currentNode instanceof Text) texts.push(walker.currentNode);
    return texts
      .filter((text) => text.data.trim() && text.parentElement?.checkVisibility())
      .filter(
        (text) => !text.parentElement?.closest('.q-spoken, .katex, svg') && !mayBeLonger(text, control),
      );
  }

  function linesOf(text: Text): DOMRect[] {
    const range = document.createRange();
    range.selectNodeContents(text);
    return [...range.getClientRects()].filter(({ width }) => width > 8);
  }

  /** What lies over the control's centre or over an end of its text: nothing, or the element there. */
  function coverOf(control: Element): Element | null | undefined {
    const { left, top, width, height } = control.getClientRects()[0] ?? control.getBoundingClientRect();
    const ends = labelsOf(control)
      .flatMap(linesOf)
      .flatMap((line) => [line.left + 3, line.right - 3].map((x) => ({ x, y: line.top + line.height / 2 })));
    return (
      [{ x: left + width / 2, y: top + height / 2 }, ...ends]
        .map(({ x, y }) => document.elementFromPoint(x, y))
        // A hidden checkbox is tapped through its label.
        .find((hit) => !control.contains(hit) && !hit?.closest('label')?.contains(control))
    );
  }

  function whatCovers(control: Element): string[] {
    if (coverOf(control) === undefined) return [];
    // A person scrolls to a control of the page, but a menu has to be usable where it opens.
    if (!isOnTop(control)) control.scrollIntoView({ block: 'center', inline: 'center', behavior: 'instant' });
    const cover = coverOf(control);
    if (cover === undefined) return [];
    if (cover === null) return ['outside the screen'];
    if (afterTap && !isOnTop(control) && liesOver(cover, control)) return [];
    return [`covered by ${cover.outerHTML.slice(0, 100)}`];
  }

  /** Whether a text sticks out of the control, or of a box in it that clips its content. */
  function isCutOff(text: Text, control: Element): boolean {
    const range = document.createRange();
    range.selectNodeContents(text);
    const { left, right, top, bottom, height } = range.getBoundingClientRect();
    // The line of a text is a little higher than its letters.
    const spare = height / 4;
    for (let box = text.parentElement; box; box = box === control ? null : box.parentElement) {
      const { overflowX, overflowY } = getComputedStyle(box);
      if (box !== control && overflowX === 'visible' && overflowY === 'visible') continue;
      const edge = box.getBoundingClientRect();
      if (left < edge.left - 1 || right > edge.right + 1) return true;
      if (top < edge.top - spare || bottom > edge.bottom + spare) return true;
    }
    return false;
  }

  const cutTexts = (control: Element) =>
    labelsOf(control)
      .filter((text) => isCutOff(text, control))
      .map((text) => `cut off: ${text.data.trim()}`);

  const nameOf = (control: Element) =>
    [
      control.getAttribute('aria-label'),
      control.textContent,
      control.getAttribute('placeholder'),
      control.closest('label')?.textContent,
    ]
      .map((name) => name?.replace(/\s+/g, ' ').trim())
      .find((name) => name) ?? '';

  /** The classes and the attributes by which the build scopes a component's style sheet. */
  const templateOf = (element: Element | null) =>
    element
      ? [
          element.tagName,
          element.className,
          ...element.getAttributeNames().filter((name) => name.startsWith('data-v-')),
        ]
      : [];

  const found = [...document.querySelectorAll(controls)].filter(
    (control) => !control.hasAttribute('data-mark') && isUsable(control),
  );
  return found.map((control) => {
    window.markedControls = (window.markedControls ?? 0) + 1;
    const mark = `${performance.timeOrigin}-${window.markedControls}`;
    control.setAttribute('data-mark', mark);
    return {
      mark,
      name: nameOf(control),
      kind: [...templateOf(control), control.getAttribute('type'), ...templateOf(control.parentElement)].join(
        ' ',
      ),
      faults: [...whatCovers(control), ...cutTexts(control)],
    };
  });
}

/** Lets `findControls` return these controls again. */
export function unmark(marks: string[]): void {
  for (const mark of marks) document.querySelector(`[data-mark="${mark}"]`)?.removeAttribute('data-mark');
}

/** The place where a finger hits the marked control now, after scrolling to it if need be. */
export function placeToTap(mark: string): Place | null {
  const control = document.querySelector(`[data-mark="${mark}"]`);
  if (!control?.checkVisibility() || control.closest('[inert]')) return null;
  const centre = () => {
    const { left, top, width, height } = control.getClientRects()[0] ?? control.getBoundingClientRect();
    const [x, y] = [left + width / 2, top + height / 2];
    const hit = document.elementFromPoint(x, y);
    return control.contains(hit) || hit?.closest('label')?.contains(control) ? { x, y } : null;
  };
  const inView = centre();
  if (inView) return inView;
  control.scrollIntoView({ block: 'center', inline: 'center', behavior: 'instant' });
  return centre();
}

/** Whether a tap on the marked control rightly changes nothing: it is disabled, chosen already, or has the focus. */
export function isAtItsEnd(mark: string): boolean {
  const chosen =
    ':disabled, [aria-disabled=true] *, [aria-disabled=true], [aria-current]:not([aria-current=false]), [aria-selected=true], [aria-checked=true]';
  const control = document.querySelector(`[data-mark="${mark}"]`);
  return (
    !control ||
    control.matches(chosen) ||
    (control === document.activeElement && control.matches('input, textarea, [contenteditable]'))
  );
}

/** Counts from now on what changes on the screen: elements, texts, the scroll position and the focused field. */
export function watchReactions(): void {
  window.stopWatching?.();
  window.reactions = 0;
  const count = () => (window.reactions = (window.reactions ?? 0) + 1);
  const observer = new MutationObserver(count);
  observer.observe(document, { subtree: true, childList: true, characterData: true, attributes: true });
  const events = ['scroll', 'input', 'focusin'];
  const onEvent = ({ type, target }: Event) => {
    // A button gets the focus by every tap.
    if (type !== 'focusin' || (target instanceof Element && !target.matches('button, a'))) count();
  };
  for (const type of events) document.addEventListener(type, onEvent, true);
  window.stopWatching = () => {
    observer.disconnect();
    for (const type of events) document.removeEventListener(type, onEvent, true);
  };
}
