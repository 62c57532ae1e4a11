// Draws strokes on a canvas. While a stroke is being drawn, only its new part is painted.
//
// A phone reports the position of a finger as a series of points. The line is a curve that runs from the middle
// between two points to the middle between the next two. While the stroke grows, it therefore ends halfway to the
// newest point.

export interface Pen {
  color: string;
  /** The width in px. */
  width: number;
}

export interface Point {
  x: number;
  y: number;
}

export interface Stroke {
  style: Pen;
  coordinates: Point[];
}

export interface Ink {
  /** Paints the part that the points from this index on add. */
  extend(stroke: Stroke, first: number): void;
  /** Paints the rest of the line up to the last point. A single point becomes a dot. */
  end(stroke: Stroke): void;
  /** Clears the canvas and paints all strokes. */
  redraw(strokes: readonly Stroke[]): void;
}

type Surface = Pick<
  CanvasRenderingContext2D,
  | 'beginPath'
  | 'clearRect'
  | 'lineCap'
  | 'lineTo'
  | 'lineWidth'
  | 'moveTo'
  | 'quadraticCurveTo'
  | 'stroke'
  | 'strokeStyle'
>;

const between = (a: Point, b: Point): Point => ({ x: (a.x + b.x) / 2, y: (a.y + b.y) / 2 });

export class CanvasInk implements Ink {
  /** Nothing is painted until the canvas exists. */
  constructor(private readonly surface: () => Surface | null | undefined) {}

  extend({ style, coordinates }: Stroke, first: number): void {
    this.paint(style, (surface) => {
      for (let at = Math.max(first, 1); at < coordinates.length; at += 1) {
        const [before, corner, newest] = [coordinates[at - 2], coordinates[at - 1], coordinates[at]];
        if (!corner || !newest) continue;
        const from = before ? between(before, corner) : corner;
        const to = between(corner, newest);
        surface.moveTo(from.x, from.y);
        surface.quadraticCurveTo(corner.x, corner.y, to.x, to.y);
      }
    });
  }

  end({ style, coordinates }: Stroke): void {
    const last = coordinates.at(-1);
    const before = coordinates.at(-2);
    if (!last) return;
    const from = before ? between(before, last) : { x: last.x + 1, y: last.y };
    this.paint(style, (surface) => {
      surface.moveTo(from.x, from.y);
      surface.lineTo(last.x, last.y);
    });
  }

  redraw(strokes: readonly Stroke[]): void {
    // This area is larger than any screen.
    this.surface()?.clearRect(0, 0, 10_000, 10_000);
    for (const stroke of strokes) {
      this.extend(stroke, 0);
      this.end(stroke);
    }
  }

  private paint({ color, width }: Pen, draw: (surface: Surface) => void): void {
    const surface = this.surface();
    if (!surface) return;
    surface.lineCap = 'round';
    surface.strokeStyle = color;
    surface.lineWidth = width;
    surface.beginPath();
    draw(surface);
    surface.stroke();
  }
}
