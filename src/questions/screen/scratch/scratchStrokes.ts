// The strokes on the scratch paper, with undo and redo. Only one finger can draw at a time.
import type { Ink, Pen, Point, Stroke } from './scratchInk';

export class ScratchStrokes {
  /** The strokes on the sheet, oldest first. */
  history: readonly Stroke[] = [];
  /** The strokes that were undone. The last one is restored first. */
  redoHistory: readonly Stroke[] = [];
  private drawing: Stroke | undefined;
  private readonly fingers = new Set<number>();

  constructor(
    private readonly style: Pen,
    private readonly ink: Ink,
  ) {}

  /** A second finger ends the stroke, and the first one can't continue it. */
  touch(finger: number, at: Point): void {
    this.endStroke();
    this.fingers.add(finger);
    if (this.fingers.size > 1) return;
    this.drawing = { style: this.style, coordinates: [at] };
    this.history = [...this.history, this.drawing];
    this.redoHistory = [];
    this.ink.end(this.drawing);
  }

  move(points: readonly Point[]): void {
    if (!this.drawing) return;
    const known = this.drawing.coordinates.length;
    this.drawing.coordinates.push(...points);
    this.ink.extend(this.drawing, known);
  }

  lift(finger: number): void {
    this.fingers.delete(finger);
    this.endStroke();
  }

  undo(): void {
    const last = this.history.at(-1);
    if (last) this.put(this.history.slice(0, -1), [...this.redoHistory, last]);
  }

  redo(): void {
    const last = this.redoHistory.at(-1);
    if (last) this.put([...this.history, last], this.redoHistory.slice(0, -1));
  }

  clear(): void {
    this.put([], []);
  }

  private put(history: readonly Stroke[], redoHistory: readonly Stroke[]): void {
    this.drawing = undefined;
    this.history = history;
    this.redoHistory = redoHistory;
    this.ink.redraw(history);
  }

  private endStroke(): void {
    if (this.drawing) this.ink.end(this.drawing);
    this.drawing = undefined;
  }
}
