// Follows the one finger, mouse button or key that holds a button down.

interface Holder {
  /** Return false to ignore this press. No further events are reported for it then. */
  press: () => boolean;
  /** Reports the distance in px from where the press began. */
  move: (dx: number, dy: number) => void;
  release: () => void;
  /** The system has cancelled the touch. */
  cancel: () => void;
}

export type HeldButton = ReturnType<typeof heldButton>;

export function heldButton({ press, move, release, cancel }: Holder) {
  let held: { by: number | string; x: number; y: number } | undefined;

  function hold(by: number | string, x = 0, y = 0) {
    if (!held && press()) held = { by, x, y };
  }

  function letGo(by: number | string, tell: () => void) {
    if (held?.by !== by) return;
    held = undefined;
    tell();
  }

  return {
    /** Ends the press, even if the finger is still down. */
    forget: () => void (held = undefined),
    listeners: {
      pointerdown(event: PointerEvent) {
        if (event.button !== 0) return;
        // The elements around the button must not start a swipe with this finger.
        event.stopPropagation();
        // The browser captures a touch by itself, but a mouse must be captured.
        if (event.pointerType === 'mouse' && event.currentTarget instanceof Element)
          event.currentTarget.setPointerCapture(event.pointerId);
        hold(event.pointerId, event.clientX, event.clientY);
      },
      pointermove({ pointerId, clientX, clientY }: PointerEvent) {
        if (held?.by === pointerId) move(clientX - held.x, clientY - held.y);
      },
      pointerup: ({ pointerId }: PointerEvent) => letGo(pointerId, release),
      pointercancel: ({ pointerId }: PointerEvent) => letGo(pointerId, cancel),
      contextmenu: (event: Event) => event.preventDefault(),
      keydown({ key, repeat }: KeyboardEvent) {
        if (!repeat && [' ', 'Enter'].includes(key)) hold(key);
      },
      keyup: ({ key }: KeyboardEvent) => letGo(key, release),
      blur() {
        if (typeof held?.by === 'string') letGo(held.by, cancel);
      },
    },
  };
}
