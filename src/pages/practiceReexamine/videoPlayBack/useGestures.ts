// Recognises the gestures on the video: a tap, a double tap, and slides that change the position, the brightness or
// the volume.
import { systemInfo } from '@/platform/device';
import { useTimer } from './useTimer';

export type SlideKind = 'currentTime' | 'luminance' | 'volume';

interface GestureHost {
  isLocked: () => boolean;
  /** Returns the current position, brightness or volume as a share from 0 to 1. */
  level: (kind: SlideKind) => number;
  slideBegan: (kind: SlideKind) => void;
  slid: (kind: SlideKind, level: number) => void;
  slideEnded: (kind: SlideKind) => void;
  tapped: () => void;
  tappedTwice: () => void;
}

/**
 * The distance in px that a finger may move during a tap, and the lengths of the slides that go from 0 to the maximum.
 */
const slop = 20;
const span = { aside: 500, up: 250 };
/** The time in ms in which a second tap makes a double tap. */
const secondTap = 250;

export const within = (value: number, most: number): number => Math.max(0, Math.min(most, value));

function kindOf(startX: number, dx: number, dy: number): SlideKind | undefined {
  if (Math.abs(dy) > slop) return startX < systemInfo().windowWidth / 2 ? 'luminance' : 'volume';
  return Math.abs(dx) > slop ? 'currentTime' : undefined;
}

/** Returns the event listeners for the layer above the video. */
export function useGestures(host: GestureHost) {
  let finger: { id: number; x: number; y: number; slide?: { kind: SlideKind; from: number } } | undefined;
  let taps = 0;
  const tapTimer = useTimer();

  function countTap() {
    if (++taps > 1) return;
    tapTimer.start(secondTap, () => {
      if (taps === 1) host.tapped();
      else host.tappedTwice();
      taps = 0;
    });
  }

  function lift({ pointerId, type }: PointerEvent) {
    if (finger?.id !== pointerId) return;
    if (finger.slide) host.slideEnded(finger.slide.kind);
    else if (type === 'pointerup') countTap();
    finger = undefined;
  }

  return {
    pointerdown({ pointerId, pointerType, button, clientX, clientY, currentTarget }: PointerEvent) {
      if (finger || button !== 0 || host.isLocked()) return;
      if (pointerType === 'mouse' && currentTarget instanceof Element)
        currentTarget.setPointerCapture(pointerId);
      finger = { id: pointerId, x: clientX, y: clientY };
    },
    pointermove({ pointerId, clientX, clientY }: PointerEvent) {
      if (finger?.id !== pointerId) return;
      const [dx, dy] = [clientX - finger.x, clientY - finger.y];
      if (finger.slide) {
        const { kind, from } = finger.slide;
        return host.slid(kind, within(from + (kind === 'currentTime' ? dx / span.aside : -dy / span.up), 1));
      }
      const kind = kindOf(finger.x, dx, dy);
      if (!kind) return;
      finger.slide = { kind, from: host.level(kind) };
      host.slideBegan(kind);
    },
    pointerup: lift,
    pointercancel: lift,
    /** Without this, the browser would take a quick slide for scrolling and use the next tap to stop it. */
    touchmove: (event: TouchEvent) => event.cancelable && event.preventDefault(),
    /** This keeps a slide from the left edge from closing the page. */
    touchstart: (event: TouchEvent) => event.stopPropagation(),
  };
}
