// Lets the mouse do what a finger does on a phone: drag strips that scroll sideways, and the wheels for dates and
// regions. The mouse's own wheel turns those as well. The app loads this module only in the phone frame of a computer.
import { slip } from './slip';
import { swallow } from './useSwipe';

/** The mouse's wheel turns a picker's wheel by one row each time it has scrolled this many px. */
const pxForRow = 40;

/** A strip that is let go while it moves glides on for this time in ms. */
const glide = 200;
/** After a rest of this many ms, the strip no longer moves. */
const rest = 50;

/** What the mouse has taken hold of. Each function gets the event and the one before it. */
interface Grip {
  drag: (to: PointerEvent, from: PointerEvent) => void;
  release: (at: PointerEvent, from: PointerEvent) => void;
}

const wheelAt = (target: EventTarget | null) =>
  target instanceof Element ? target.closest('.van-picker-column') : null;

/** Vant's wheels listen to touches only. These do not bubble, because everything else follows the mouse by itself. */
function holdWheel(wheel: Element, press: PointerEvent): Grip {
  const touch = (type: string, { clientX, clientY }: PointerEvent) =>
    wheel.dispatchEvent(Object.assign(new Event(type), { touches: [{ clientX, clientY }] }));
  touch('touchstart', press);
  return { drag: (to) => touch('touchmove', to), release: (at) => touch('touchend', at) };
}

/** What has a scroll bar can be scrolled with that, and its text can be selected. */
function isStrip(element: Element): boolean {
  const { overflowX, scrollbarWidth } = getComputedStyle(element);
  return element.scrollWidth > element.clientWidth + 1 && overflowX === 'auto' && scrollbarWidth === 'none';
}

function stripAt(target: Element | null): Element | null {
  return !target || isStrip(target) ? target : stripAt(target.parentElement);
}

function holdStrip(strip: HTMLElement): Grip {
  /** In px per ms. */
  let speed = 0;
  return {
    drag(to, from) {
      const aside = from.clientX - to.clientX;
      speed = aside / (to.timeStamp - from.timeStamp);
      // Otherwise the strip would snap back after each small step.
      strip.style.scrollSnapType = 'none';
      strip.scrollBy(aside, from.clientY - to.clientY);
    },
    release(at, from) {
      strip.style.scrollSnapType = '';
      // The strip starts to snap when its layout is read, and then glides there instead of jumping.
      strip.style.scrollBehavior = 'smooth';
      strip.getBoundingClientRect();
      if (at.timeStamp - from.timeStamp < rest) strip.scrollBy(speed * glide, 0);
      strip.style.scrollBehavior = '';
    },
  };
}

function gripAt(press: PointerEvent): Grip | undefined {
  const wheel = wheelAt(press.target);
  if (wheel) return holdWheel(wheel, press);
  const strip = press.target instanceof Element && stripAt(press.target);
  return strip instanceof HTMLElement ? holdStrip(strip) : undefined;
}

function press(event: PointerEvent): void {
  const grip = event.pointerType === 'mouse' && event.button === 0 && gripAt(event);
  if (!grip) return;
  const over = new AbortController();
  const options = { capture: true, signal: over.signal };
  let last = event;

  const follow = (move: PointerEvent) => {
    const isDragged = last !== event;
    if (move.buttons === 0) {
      grip.release(move, last);
      if (isDragged) document.addEventListener('click', swallow, options);
      // The click that belongs to this press comes right after it.
      setTimeout(() => over.abort());
    } else if (isDragged || Math.hypot(move.clientX - event.clientX, move.clientY - event.clientY) >= slip) {
      grip.drag(move, last);
      last = move;
    }
  };
  for (const type of ['pointermove', 'pointerup', 'pointercancel'] as const)
    document.addEventListener(type, follow, options);
  // The browser's own drags: of a picture, a link or a selection.
  for (const type of ['dragstart', 'selectstart']) document.addEventListener(type, swallow, options);
}

let scrolled = 0;

function turnWheel(event: WheelEvent): void {
  const row = wheelAt(event.target)?.querySelector('.van-picker-column__item--selected');
  if (!row) return;
  event.preventDefault();
  scrolled += event.deltaY;
  if (Math.abs(scrolled) < pxForRow) return;
  const next = scrolled > 0 ? row.nextElementSibling : row.previousElementSibling;
  scrolled = 0;
  if (next instanceof HTMLElement) next.click();
}

document.addEventListener('pointerdown', press, true);
document.addEventListener('wheel', turnWheel, { passive: false });
