// Drops the second of two taps at the same place when it was meant for what the student saw there before:
//
// - The second tap of a double tap, when the first one has changed what lies under the finger: it has closed a dialog,
//   removed a row, or turned "下一题" into "交卷". Repeated taps on a control that stays as it is all count.
// - A tap on what has only just come into view, such as a page that took long to load. Nobody has read that yet.

/** The longest time between the two taps of a double tap, in ms. */
const DOUBLE_TAP = 400;
/** For this time after its appearance, in ms, nothing takes a tap that may have been meant for what was there before. */
const UNSEEN = 350;
/** The same for a control with the attribute `data-costly`: one that pays, hands in, or deletes the account. */
const UNSEEN_COSTLY = 1000;
/** The longest distance between the two taps, in px. */
const REACH = 40;
/** The same for a costly control. Impatient taps on a wide button lie further apart. */
const REACH_COSTLY = 100;

const controls = 'button, a, label';

interface Tap {
  control: Element;
  /** The control's name, text and disabled state before it reacted to the tap. */
  said: string;
  x: number;
  y: number;
  time: number;
}

/** The last tap that was not dropped. */
let last: Tap | undefined;
/** When each element has last come into the document. A covered page leaves it, and comes again on the way back. */
const arrivals = new WeakMap<Node, number>();
let frameTimer: ReturnType<typeof setTimeout> | undefined;

function noteArrivals(changes: MutationRecord[]): void {
  // Events are dated by the same clock as the taps.
  const { timeStamp } = new Event('arrival');
  for (const { type, target, addedNodes } of changes) {
    // A button that turns into a costly one counts as a new button.
    if (type === 'attributes') arrivals.set(target, timeStamp);
    for (const node of addedNodes) arrivals.set(node, timeStamp);
  }
}

/** An element comes into view together with the innermost sheet, page or other part around it that has come last. */
function arrivalOf(element: Element): number {
  const above = element.parentElement ? arrivalOf(element.parentElement) : 0;
  return Math.max(above, arrivals.get(element) ?? 0);
}

const controlAt = (target: Element) => target.closest(controls) ?? target;

const sayingOf = (control: Element) =>
  [control.getAttribute('aria-label'), control.textContent, control.matches(':disabled')].join();

function isStray({ timeStamp, clientX, clientY }: MouseEvent, target: Element): boolean {
  if (!last) return false;
  const { control, said, x, y, time } = last;
  const [reach, unseen] = target.closest('[data-costly]') ? [REACH_COSTLY, UNSEEN_COSTLY] : [REACH, UNSEEN];
  if (Math.hypot(clientX - x, clientY - y) > reach) return false;
  const arrival = arrivalOf(controlAt(target));
  // Whoever has used another control since then has seen the new page. A tap that has hit none does not show that.
  const hasSeen = time > arrival && control.matches(controls);
  if (!hasSeen && timeStamp - arrival < unseen) return true;
  if (timeStamp - time > DOUBLE_TAP) return false;
  const isRepeated = control.contains(target);
  // The first tap has already sent the form, which may be empty by now.
  if (isRepeated && control.matches('[type="submit"]')) return true;
  const isThere = isRepeated || control.contains(document.elementFromPoint(x, y));
  return !isThere || sayingOf(control) !== said;
}

/** This listener never sees taps inside a frame. So frames take no taps for as long as a second tap may follow. */
function restFrames(): void {
  const setTaps = (pointerEvents: '' | 'none') => {
    for (const { style } of document.querySelectorAll('iframe')) style.pointerEvents = pointerEvents;
  };
  setTaps('none');
  clearTimeout(frameTimer);
  frameTimer = setTimeout(setTaps, DOUBLE_TAP, '');
}

function judge(event: MouseEvent): void {
  const { type, target, detail, timeStamp, clientX, clientY } = event;
  // A click that comes from the keyboard has no `detail`. A tap on a label also clicks its field, at the same moment.
  if (detail === 0 || timeStamp === last?.time || !(target instanceof Element)) return;
  if (isStray(event, target)) {
    event.preventDefault();
    event.stopImmediatePropagation();
  } else if (type === 'click') {
    const control = controlAt(target);
    last = { control, said: sayingOf(control), x: clientX, y: clientY, time: timeStamp };
    restFrames();
  }
}

/** Each document's entry script calls this once. Pages need not call anything. */
export function dropStraySecondTaps(): void {
  const filter = { childList: true, subtree: true, attributeFilter: ['data-costly'] };
  new MutationObserver(noteArrivals).observe(document, filter);
  // `mousedown` is dropped as well, because it would move the focus.
  for (const type of ['mousedown', 'click'] as const) window.addEventListener(type, judge, true);
}
