// Drops the second tap of a double tap when the first one has changed what lies under the finger: it has closed a
// dialog, removed a row, or turned "下一题" into "交卷". Repeated taps on a control that stays as it is all count.

/** How long the second tap may take, in ms. */
const DOUBLE_TAP = 400;
/** How far it may land from the first one, in px. */
const REACH = 40;

interface Tap {
  control: Element;
  /** What the control said before it answered the tap. */
  said: string;
  x: number;
  y: number;
  time: number;
}

/** The last tap that was not dropped. */
let last: Tap | undefined;
let frameTimer: ReturnType<typeof setTimeout> | undefined;

const sayingOf = (control: Element) =>
  [control.getAttribute('aria-label'), control.textContent, control.matches(':disabled')].join();

function isStray({ timeStamp, clientX, clientY }: MouseEvent, target: Element): boolean {
  if (!last || timeStamp - last.time > DOUBLE_TAP) return false;
  const { control, said, x, y } = last;
  if (Math.hypot(clientX - x, clientY - y) > REACH) return false;
  const isRepeated = control.contains(target);
  // The form has been sent with the first tap, and may be empty by now.
  if (isRepeated && control.matches('[type="submit"]')) return true;
  const isThere = isRepeated || control.contains(document.elementFromPoint(x, y));
  return !isThere || sayingOf(control) !== said;
}

/** Taps on a web page in a frame never get here. So frames take none for as long as a second tap may follow. */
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
    last = { control, said: sayingOf(control), x: clientX, y: clientY, time: timeStamp };
    restFrames();
  }
}

/** The entry of each document calls this once. Pages have nothing to call. */
export function dropStraySecondTaps(): void {
  // A dropped tap must not move the focus either, which `mousedown` does.
  for (const type of ['mousedown', 'click'] as const) window.addEventListener(type, judge, true);
}
