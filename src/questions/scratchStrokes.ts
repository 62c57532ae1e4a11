// What is drawn on the scratch paper: strokes that can be taken back and brought again, and how they look.

export interface Pen {
  color: string;
  /** px */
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

export class ScratchStrokes {
  /** Oldest first. */
  history: readonly Stroke[] = [];
  /** What was taken back, the latest last. */
  redoHistory: readonly Stroke[] = [];
  private drawing: Stroke | undefined;

  constructor(private readonly style: Pen) {}

  start(at: Point): Stroke {
    const stroke = { style: this.style, coordinates: [at] };
    this.history = [...this.history, stroke];
    this.redoHistory = [];
    this.drawing = stroke;
    return stroke;
  }

  /** Gives the stroke that goes on; undefined while none is being drawn. */
  extend(points: readonly Point[]): Stroke | undefined {
    this.drawing?.coordinates.push(...points);
    return this.drawing;
  }

  /** Gives the stroke that has ended with this. */
  end(): Stroke | undefined {
    const ended = this.drawing;
    this.drawing = undefined;
    return ended;
  }

  undo(): void {
    const last = this.history.at(-1);
    if (!last) return;
    this.end();
    this.history = this.history.slice(0, -1);
    this.redoHistory = [...this.redoHistory, last];
  }

  redo(): void {
    const last = this.redoHistory.at(-1);
    if (!last) return;
    this.end();
    this.redoHistory = this.redoHistory.slice(0, -1);
    this.history = [...this.history, last];
  }

  clear(): void {
    this.end();
    this.history = [];
    this.redoHistory = [];
  }
}

type Surface = CanvasRenderingContext2D;

const between = (a: Point, b: Point): Point => ({ x: (a.x + b.x) / 2, y: (a.y + b.y) / 2 });

function ink(surface: Surface, { color, width }: Pen): void {
  surface.lineCap = 'round';
  surface.strokeStyle = color;
  surface.lineWidth = width;
}

/**
 * Paints what the points from this place on add. A finger is told in corners: the line bends round each of them, from the
 * middle before it to the middle behind it, so it always ends halfway to the newest point.
 */
export function paintSince(surface: Surface, { style, coordinates }: Stroke, first: number): void {
  ink(surface, style);
  surface.beginPath();
  for (let at = Math.max(first, 1); at < coordinates.length; at += 1) {
    const [before, corner, newest] = [coordinates[at - 2], coordinates[at - 1], coordinates[at]];
    if (!corner || !newest) continue;
    const from = before ? between(before, corner) : corner;
    const to = between(corner, newest);
    surface.moveTo(from.x, from.y);
    surface.quadraticCurveTo(corner.x, corner.y, to.x, to.y);
  }
  surface.stroke();
}

/** Paints the rest of the way to the newest point; a single point is a dot. */
export function paintEnd(surface: Surface, { style, coordinates }: Stroke): void {
  const [before, last] = coordinates.length > 1 ? coordinates.slice(-2) : [undefined, coordinates[0]];
  if (!last) return;
  const from = before ? between(before, last) : { x: last.x + 1, y: last.y };
  ink(surface, style);
  surface.beginPath();
  surface.moveTo(from.x, from.y);
  surface.lineTo(last.x, last.y);
  surface.stroke();
}
