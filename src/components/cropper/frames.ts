// The geometry of crop frames and of dragging them. All values are in px of the picture as it is displayed.
import type { Frame, Size } from '@/platform/capture/pictures';

export interface Point {
  x: number;
  y: number;
}

/** The corners, in the order in which they are hit-tested. */
export const corners = ['top-left', 'top-right', 'bottom-left', 'bottom-right'] as const;
type Corner = (typeof corners)[number];

/** What a finger is dragging: a corner of a frame or, without a corner, the whole frame. */
export interface Grip {
  index: number;
  corner?: Corner;
  /**
   * The offset from the finger to the corner, which is kept during the drag. Without it, the corner jumps to the
   * finger.
   */
  reach?: Point;
}

const cornerZone = 25;
const leastSide = 30;

/** A narrower picture is too small to read. */
const legibleWidth = 180;

/** Scales the picture to fit the available space, in whole pixels. */
export function fitted(picture: Size, room: Size): Size {
  const ratio = picture.width / picture.height;
  const [width, height] =
    room.width / ratio > room.height ? [room.height * ratio, room.height] : [room.width, room.width / ratio];
  return { width: Math.max(1, Math.trunc(width)), height: Math.max(1, Math.trunc(height)) };
}

/** Like `fitted`, but a long screenshot takes up the full width and scrolls, because nobody could read it squeezed. */
export function legible(picture: Size, room: Size): Size {
  const inRoom = fitted(picture, room);
  return inRoom.width < legibleWidth ? fitted(picture, { ...room, height: Infinity }) : inRoom;
}

/** Converts a frame to the picture's own pixels. Each axis has its own scale, because both sizes were rounded. */
export function inPicture({ x, y, w, h }: Frame, shown: Size, picture: Size): Frame {
  const [across, down] = [picture.width / shown.width, picture.height / shown.height];
  return { x: x * across, y: y * down, w: w * across, h: h * down };
}

export const distance = (one: Point, other: Point): number => Math.hypot(one.x - other.x, one.y - other.y);

export const centre = ({ x, y, w, h }: Frame): Point => ({ x: x + w / 2, y: y + h / 2 });

const cornerPoint = ({ x, y, w, h }: Frame, corner: Corner): Point => ({
  x: corner.endsWith('left') ? x : x + w,
  y: corner.startsWith('top') ? y : y + h,
});

const contains = ({ x, y, w, h }: Frame, at: Point) =>
  at.x >= x && at.x <= x + w && at.y >= y && at.y <= y + h;

/** The first frame that contains the point, else the one with the nearest corner. */
function frameAt(frames: Frame[], at: Point): number {
  let found = frames.findIndex((frame) => contains(frame, at));
  if (found >= 0) return found;
  let nearest = Infinity;
  for (const [index, frame] of frames.entries()) {
    const offered = corners
      .map((corner) => distance(cornerPoint(frame, corner), at))
      .find((away) => away <= cornerZone && away < nearest);
    if (offered !== undefined) [found, nearest] = [index, offered];
  }
  return found;
}

export function gripAt(frames: Frame[], at: Point): Grip | undefined {
  const index = frameAt(frames, at);
  const frame = frames[index];
  return (
    frame && { index, corner: corners.find((one) => distance(cornerPoint(frame, one), at) <= cornerZone) }
  );
}

/**
 * The hit test for frames that may be smaller than a fingertip. The nearest corner is grabbed without a jump, and the
 * middle moves the whole frame.
 */
export function fineGripAt(frames: Frame[], at: Point): Grip | undefined {
  const index = frameAt(frames, at);
  const frame = frames[index];
  if (!frame) return undefined;
  const middle = centre(frame);
  const corner = `${at.y < middle.y ? 'top' : 'bottom'}-${at.x < middle.x ? 'left' : 'right'}` as const;
  const point = cornerPoint(frame, corner);
  if (distance(point, at) > Math.min(cornerZone, distance(middle, at))) return { index };
  return { index, corner, reach: { x: point.x - at.x, y: point.y - at.y } };
}

const between = (least: number, value: number, most: number) => Math.max(least, Math.min(value, most));

export const moved = (frame: Frame, from: Point, to: Point, shown: Size): Frame => ({
  ...frame,
  x: between(0, frame.x + to.x - from.x, shown.width - frame.w),
  y: between(0, frame.y + to.y - from.y, shown.height - frame.h),
});

/** Moves a corner to the finger, within the bounds of the picture. */
export function resized(frame: Frame, corner: Corner, finger: Point, shown: Size): Frame {
  const [x, w] = stretched(frame.x, frame.w, corner.endsWith('left'), finger.x, shown.width);
  const [y, h] = stretched(frame.y, frame.h, corner.startsWith('top'), finger.y, shown.height);
  return { x, y, w, h };
}

function stretched(start: number, length: number, atStart: boolean, finger: number, limit: number) {
  const from = between(0, atStart ? finger : start, limit - 1);
  const to = atStart ? start + length : finger;
  return [from, Math.min(Math.max(to - from, leastSide), limit - from)] as const;
}
