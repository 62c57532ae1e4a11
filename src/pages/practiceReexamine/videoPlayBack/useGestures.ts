// What a finger on the picture means: a tap, two taps, or a slide that seeks or sets brightness or volume.
import { systemInfo } from '@/platform/device';
import { useTimer } from './useTimer';

export type SlideKind = 'currentTime' | 'luminance' | 'volume';

interface GestureHost {
  isLocked: () => boolean;
  /** Each is a share from 0 to 1: of the video's length, of full brightness, of full volume. */
  level: (kind: SlideKind) => number;
  slideBegan: (kind: SlideKind) => void;
  slid: (kind: SlideKind, level: number) => void;
  slideEnded: (kind: SlideKind) => void;
  tapped: () => void;
  tappedTwice: () => void;
}

/** px: what a tap may slip, and the slides that lead from nothing to all. */
const slop = 20;
const span = { aside: 500, up: 250 };
/** ms */
const secondTap = 250;

export const within = (value: number, most: number): number => Math.max(0, Math.min(most, value));

function kindOf(startX: number, dx: number, dy: number): SlideKind | undefined {
  if (Math.abs(dy) > slop) return startX < systemInfo().windowWidth / 2 ? 'luminance' : 'volume';
  return Math.abs(dx) > slop ? 'currentTime' : undefined;
}

/** Returns the listeners for what lies over the picture. */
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
    /** The browser would see a fling, and take the next tap for its stop. */
    touchmove: (event: TouchEvent) => event.cancelable && event.preventDefault(),
    /** A slide from the left edge seeks, and does not close the page. */
    touchstart: (event: TouchEvent) => event.stopPropagation(),
  };
}
