// Drops the second of two taps at the same place when it was meant for what the student saw there before:
//
// - The second tap of a double tap, when the first one has changed what lies under the finger: it has closed a dialog,
//   removed a row, or turned "下一题" into "交卷". Repeated taps on a control that stays as it is all count.
// - An impatient tap, when a page, sheet or dialog has opened since the first one. Nobody has read that one yet, and its
//   "确认支付" may lie under the finger.

/** The longest time between the two taps of a double tap, in ms. */
const DOUBLE_TAP = 400;
/** The longest time after which a tap still repeats the one before it because nothing seems to happen, in ms. */
const IMPATIENT_TAP = 1100;
/** The longest distance between the two taps, in px. */
const REACH = 40;

interface Tap {
  control: Element;
  /** The control's name, text and disabled state before it reacted to the tap. */
  said: string;
  x: number;
  y: number;
  time: number;
  /** When the student has last tapped here. Impatient taps that were dropped count too. */
  repeated: number;
}

/** The last tap that was not dropped. */
let last: Tap | undefined;
/**
 * The pages and dialogs that were in the document at one of the taps. A page that is covered leaves the document, and comes
 * back as the same element. So it does not count as opened when the student returns to it.
 */
const known = new WeakSet<Element>();
let frameTimer: ReturnType<typeof setTimeout> | undefined;

const sayingOf = (control: Element) =>
  [control.getAttribute('aria-label'), control.textContent, control.matches(':disabled')].join();

/** A page opens when its content has loaded. The student may have tapped its loading indicator before. */
const openPage = '.shell > .page:not(:has(> .body > .loading))';
/** Each of these covers the whole screen, and so also the place of the last tap. */
const pagesAndDialogs = () => [...document.querySelectorAll(`${openPage}, [aria-modal="true"]`)];

function isStray({ timeStamp, clientX, clientY }: MouseEvent, target: Element): boolean {
  if (!last || timeStamp - last.repeated > IMPATIENT_TAP) return false;
  const { control, said, x, y, time } = last;
  if (Math.hypot(clientX - x, clientY - y) > REACH) return false;
  if (pagesAndDialogs().some((element) => !known.has(element))) {
    last.repeated = timeStamp;
    return true;
  }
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
    const control = target.closest('button, a, label') ?? target;
    for (const element of pagesAndDialogs()) known.add(element);
    last = { control, said: sayingOf(control), x: clientX, y: clientY, time: timeStamp, repeated: timeStamp };
    restFrames();
  }
}

/** Each document's entry script calls this once. Pages need not call anything. */
export function dropStraySecondTaps(): void {
  // `mousedown` is dropped as well, because it would move the focus.
  for (const type of ['mousedown', 'click'] as const) window.addEventListener(type, judge, true);
}
