// The slides follow a swipe by themselves. These listeners only notice a swipe that finds no question to go to.
import type { SupervisorPractice } from './supervisorPractice';

/** A swipe is longer than 100 px and less than 25° off the horizontal. To the left, it asks for the next question. */
function swipeDirection(dx: number, dy: number): 1 | -1 | undefined {
  const angle = Math.abs((Math.atan2(dy, dx) * 180) / Math.PI);
  if (Math.abs(dx) <= 100 || (angle >= 25 && angle <= 155)) return undefined;
  return dx < 0 ? 1 : -1;
}

export function edgeSwipe(session: SupervisorPractice) {
  let start: { x: number; y: number; index: number } | undefined;
  return {
    touchstart({ changedTouches: [touch] }: TouchEvent) {
      start = touch && { x: touch.clientX, y: touch.clientY, index: session.queIndex };
    },
    touchend({ changedTouches: [touch] }: TouchEvent) {
      if (!touch || start?.index !== session.queIndex) return;
      const by = swipeDirection(touch.clientX - start.x, touch.clientY - start.y);
      if (by && session.neighbour(by) === undefined) session.swipeBeyond(by);
    },
  };
}
