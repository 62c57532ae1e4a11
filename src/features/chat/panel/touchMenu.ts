// The long press that opens a message's menu, and the place of that menu. All lengths are in px.

export interface Point {
  x: number;
  y: number;
}

const LONG_PRESS = 450;
const SLOP = 12;

/** The listeners for an element's `v-on`. A right click and the keyboard's menu key count as a long press. */
export function longPress(open: (at: Point) => void) {
  let start: Point = { x: 0, y: 0 };
  let timer: ReturnType<typeof setTimeout> | undefined;
  let hasOpened = false;

  const stop = () => clearTimeout(timer);

  function fire(at: Point): void {
    stop();
    hasOpened = true;
    open(at);
  }

  return {
    pointerdown({ clientX, clientY }: PointerEvent) {
      stop();
      hasOpened = false;
      start = { x: clientX, y: clientY };
      timer = setTimeout(fire, LONG_PRESS, start);
    },
    pointermove({ clientX, clientY }: PointerEvent) {
      if (Math.hypot(clientX - start.x, clientY - start.y) > SLOP) stop();
    },
    pointerup: stop,
    pointercancel: stop,
    pointerleave: stop,
    contextmenu(event: MouseEvent) {
      event.preventDefault();
      fire({ x: event.clientX, y: event.clientY });
    },
    // Lifting the finger after a long press is not a tap. A click from the keyboard has no `detail`.
    clickCapture(event: MouseEvent) {
      if (hasOpened && event.detail > 0) event.stopPropagation();
    },
  };
}

const within = (least: number, value: number, most: number) => Math.min(Math.max(value, least), most);

/** The menu opens below the finger if there is room above `bottom`, where the input bar begins. */
export function menuPlace({ x, y }: Point, windowWidth: number, bottom: number) {
  const width = 0.4 * windowWidth;
  const height = Math.max(44, (76 / 750) * windowWidth);
  const arrow = (20 / 750) * windowWidth;
  const left = within(16, x - width / 2, windowWidth - width - 16);
  const isAbove = bottom - y < height + 10 + 0.71 * arrow;
  const top = within(60, isAbove ? y - 10 - height : y + 10, bottom - height - 8);
  const arrowLeft = within(10, x - left - arrow / 2, width - arrow - 10);
  return { left, top, width, height, arrowLeft, isAbove };
}
