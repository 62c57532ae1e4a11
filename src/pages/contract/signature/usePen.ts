// Draws the strokes of a finger or a mouse on the signature pad's canvas.
import { systemInfo } from '@/platform/device';
import { ref, type Ref } from 'vue';

interface Point {
  x: number;
  y: number;
}

const lineWidth = 4;

// The offsets are measured in the canvas's own coordinates, so they are right on a rotated pad too.
const pointOf = ({ offsetX, offsetY }: PointerEvent): Point => ({ x: offsetX, y: offsetY });

export function usePen(canvas: Readonly<Ref<HTMLCanvasElement | null>>) {
  const hasStrokes = ref(false);
  let stroke: { pointerId: number; last: Point } | undefined;

  // On iOS, fewer pixels and fewer segments keep the drawing quick and the picture small.
  const { platform, pixelRatio } = systemInfo();
  const ratio = Math.min(pixelRatio || 1, platform === 'ios' ? 2 : Infinity);
  const shortestMove = platform === 'ios' ? 2 : 0;

  /** Empties the pad and gives its drawing surface the size at which the pad is shown now. */
  function clear(): void {
    hasStrokes.value = false;
    if (!canvas.value) return;
    canvas.value.width = Math.round(canvas.value.clientWidth * ratio);
    canvas.value.height = Math.round(canvas.value.clientHeight * ratio);
  }

  function drawSegment(from: Point, to: Point): void {
    const pad = canvas.value;
    const context = pad?.getContext('2d');
    if (!pad || !context) return;
    // The pad may have changed its size since the first stroke, for example when the phone was turned.
    context.setTransform(pad.width / pad.clientWidth, 0, 0, pad.height / pad.clientHeight, 0, 0);
    Object.assign(context, { lineWidth, lineCap: 'round', lineJoin: 'round' });
    context.beginPath();
    context.moveTo(from.x, from.y);
    context.lineTo(to.x, to.y);
    context.stroke();
    hasStrokes.value = true;
  }

  function extend(event: PointerEvent, shortest: number): void {
    if (stroke?.pointerId !== event.pointerId) return;
    const point = pointOf(event);
    const distance = Math.hypot(point.x - stroke.last.x, point.y - stroke.last.y);
    if (distance === 0 || distance < shortest) return;
    drawSegment(stroke.last, point);
    stroke.last = point;
  }

  function end({ pointerId }: PointerEvent): void {
    if (stroke?.pointerId === pointerId) stroke = undefined;
  }

  const listeners = {
    pointerdown(event: PointerEvent): void {
      // A second finger, or the ball of the hand, must not take over the stroke.
      if (!event.isPrimary || event.button !== 0) return;
      if (!hasStrokes.value) clear();
      canvas.value?.setPointerCapture(event.pointerId);
      stroke = { pointerId: event.pointerId, last: pointOf(event) };
    },
    pointermove: (event: PointerEvent) => extend(event, shortestMove),
    pointerup(event: PointerEvent): void {
      extend(event, 0);
      end(event);
    },
    pointercancel: end,
  };

  return { hasStrokes, clear, listeners };
}
