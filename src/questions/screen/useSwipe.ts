// A finger, or the mouse, that pulls an element sideways. Up and down stay with the browser, which scrolls.
import type { Ref } from 'vue';

/** px before a movement counts as one: a tap is never quite still. */
const slop = 8;
/** At the edge of the screen begins the phone's own gesture for going back. */
const edge = 20;
/** ms within which a short pull is enough. */
const flick = 300;

interface SwipeHost {
  isAllowed: () => boolean;
  hasNeighbour: (by: 1 | -1) => boolean;
  start: () => void;
  /** To the next one, to the one before, or back to where it was. */
  end: (by: 1 | -1 | 0) => void;
}

interface Pull {
  pointer: number;
  x: number;
  y: number;
  time: number;
  /** How far the element had still to go when the finger came. */
  offset: number;
  isSideways: boolean;
}

/** The finger that turned the page does not also press what it came to lie on. */
function swallow(event: Event) {
  event.stopPropagation();
  event.preventDefault();
}

/** Returns the listeners for the element's frame. */
export function useSwipe(element: Ref<HTMLElement | null>, host: SwipeHost) {
  let pull: Pull | undefined;

  /** Takes the element where the finger finds it, also on its way. */
  function begin(frame: HTMLElement, from: Pull) {
    const left = () => element.value?.getBoundingClientRect().left ?? 0;
    const seen = left();
    element.value?.style.setProperty('transition', 'none');
    from.offset = seen - left();
    from.isSideways = true;
    frame.setPointerCapture(from.pointer);
    frame.addEventListener('click', swallow, { capture: true });
    host.start();
  }

  function pointerdown(event: PointerEvent) {
    const { isPrimary, button, pointerType, pointerId, clientX, clientY, timeStamp } = event;
    if (!isPrimary || button !== 0 || !host.isAllowed()) return;
    if (pointerType === 'touch' && clientX < edge) return;
    pull = { pointer: pointerId, x: clientX, y: clientY, time: timeStamp, offset: 0, isSideways: false };
  }

  function pointermove({ pointerId, clientX, clientY, currentTarget }: PointerEvent) {
    if (pull?.pointer !== pointerId || !(currentTarget instanceof HTMLElement)) return;
    const aside = clientX - pull.x;
    const down = clientY - pull.y;
    if (!pull.isSideways) {
      if (Math.hypot(aside, down) < slop) return;
      if (Math.abs(down) > Math.abs(aside)) {
        pull = undefined;
        return;
      }
      begin(currentTarget, pull);
    }
    const isBeyondEnd = !host.hasNeighbour(aside < 0 ? 1 : -1);
    const moved = pull.offset + (isBeyondEnd ? aside / 3 : aside);
    element.value?.style.setProperty('translate', `${moved}px`);
  }

  function release({ pointerId, clientX, timeStamp, type, currentTarget }: PointerEvent) {
    if (pull?.pointer !== pointerId) return;
    const { isSideways, x, time } = pull;
    pull = undefined;
    if (!isSideways) return;
    const aside = clientX - x;
    const isFar = Math.abs(aside) > (element.value?.offsetWidth ?? 0) / 3;
    const goesOn = type === 'pointerup' && (isFar || timeStamp - time < flick);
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
    /** The browser would see a fling, and take the next tap for its stop. */
    touchmove(event: TouchEvent) {
      if (pull?.isSideways && event.cancelable) event.preventDefault();
    },
    dragstart: (event: DragEvent) => event.preventDefault(),
  };
}
