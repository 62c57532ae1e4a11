// Lets a finger or the mouse drag an element sideways. Vertical movements are left to the browser, which scrolls.
import type { Ref } from 'vue';
import { slip } from './slip';

/** The direction is decided after this many px, before the browser claims the gesture. */
const slop = 8;
/** A touch within this many px of the left edge belongs to the phone's gesture for going back. */
const edge = 20;
/** A short drag also counts if it covers this distance in px within this time in ms. */
const flick = { time: 300, distance: 40 };

interface SwipeHost {
  isAllowed: () => boolean;
  hasNeighbour: (by: 1 | -1) => boolean;
  start: () => void;
  /** Receives 1 for the next item, -1 for the previous one, and 0 if the element returns to its place. */
  end: (by: 1 | -1 | 0) => void;
}

interface Pull {
  pointer: number;
  x: number;
  y: number;
  time: number;
  /** How far the element was from its resting place when the drag began. */
  offset: number;
  phase: 'down' | 'sideways' | 'pulling';
}

/** Cancels the click that ends a drag, so that the element under the finger is not tapped. */
export function swallow(event: Event) {
  event.stopPropagation();
  event.preventDefault();
}

/** Whether the finger lies on something, a wide table say, that has more to show in this direction. */
function scrollsAside(part: EventTarget | null, frame: HTMLElement, aside: number): boolean {
  if (!(part instanceof Element) || part === frame) return false;
  const room = aside < 0 ? part.scrollWidth - part.clientWidth - part.scrollLeft : part.scrollLeft;
  const scrolls = room > 1 && ['auto', 'scroll'].includes(getComputedStyle(part).overflowX);
  return scrolls || scrollsAside(part.parentElement, frame, aside);
}

/** Returns the listeners for the element's frame. */
export function useSwipe(element: Ref<HTMLElement | null>, host: SwipeHost) {
  let pull: Pull | undefined;

  /** Starts the drag from the element's current position, even in the middle of an animation. */
  function begin(frame: HTMLElement, from: Pull) {
    const left = () => element.value?.getBoundingClientRect().left ?? 0;
    const seen = left();
    element.value?.style.setProperty('transition', 'none');
    from.offset = seen - left();
    from.phase = 'pulling';
    frame.setPointerCapture(from.pointer);
    frame.addEventListener('click', swallow, { capture: true });
    host.start();
  }

  function pointerdown(event: PointerEvent) {
    const { isPrimary, button, pointerType, pointerId, clientX, clientY, timeStamp } = event;
    if (!isPrimary || button !== 0 || !host.isAllowed()) return;
    if (pointerType === 'touch' && clientX < edge) return;
    pull = { pointer: pointerId, x: clientX, y: clientY, time: timeStamp, offset: 0, phase: 'down' };
  }

  function pointermove({ pointerId, clientX, clientY, target, currentTarget }: PointerEvent) {
    if (pull?.pointer !== pointerId || !(currentTarget instanceof HTMLElement)) return;
    const aside = clientX - pull.x;
    const down = clientY - pull.y;
    if (pull.phase === 'down') {
      if (Math.hypot(aside, down) < slop) return;
      if (Math.abs(down) > Math.abs(aside) || scrollsAside(target, currentTarget, aside)) {
        pull = undefined;
        return;
      }
      pull.phase = 'sideways';
    }
    if (pull.phase === 'sideways') {
      if (Math.abs(aside) < slip) return;
      begin(currentTarget, pull);
    }
    const isBeyondEnd = !host.hasNeighbour(aside < 0 ? 1 : -1);
    const moved = pull.offset + (isBeyondEnd ? aside / 3 : aside);
    element.value?.style.setProperty('translate', `${moved}px`);
  }

  function release({ pointerId, clientX, timeStamp, type, currentTarget }: PointerEvent) {
    if (pull?.pointer !== pointerId) return;
    const { phase, x, time } = pull;
    pull = undefined;
    if (phase !== 'pulling') return;
    const aside = clientX - x;
    const isFar = Math.abs(aside) > (element.value?.offsetWidth ?? 0) / 3;
    const isFlick = timeStamp - time < flick.time && Math.abs(aside) >= flick.distance;
    const goesOn = type === 'pointerup' && (isFar || isFlick);
    element.value?.style.removeProperty('transition');
    element.value?.style.removeProperty('translate');
    host.end(goesOn ? (aside < 0 ? 1 : -1) : 0);
    // The click that belongs to this gesture comes right after it.
    setTimeout(() => currentTarget?.removeEventListener('click', swallow, { capture: true }));
  }

  return {
    pointerdown,
    pointermove,
    pointerup: release,
    pointercancel: release,
    /** Otherwise the browser would treat the drag as a fling, and spend the next tap on stopping it. */
    touchmove(event: TouchEvent) {
      if (pull && pull.phase !== 'down' && event.cancelable) event.preventDefault();
    },
    dragstart: (event: DragEvent) => event.preventDefault(),
  };
}
