// Follows the one finger, mouse button or key that holds a button down.

interface Holder {
  /** False: this press is not taken, and nothing more is told of it. */
  press: () => boolean;
  /** px from where it came down. */
  move: (dx: number, dy: number) => void;
  release: () => void;
  /** The phone has taken the finger for something else. */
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
    /** The press is over, though the finger may still be down. */
    forget: () => void (held = undefined),
    listeners: {
      pointerdown(event: PointerEvent) {
        if (event.button !== 0) return;
        // What lies around the button must not begin to swipe with this finger.
        event.stopPropagation();
        // A finger stays with its button by itself.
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
