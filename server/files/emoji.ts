// The outlines of emoji, for PDF files, because the fonts that every PDF viewer has contain none. They are read from the
// font Noto Emoji, which draws each emoji in one colour. Its license is in notoEmoji.txt.
import { inflateSync } from 'node:zlib';
import font from './notoEmoji.woff?inline';

const file = Buffer.from(font.slice(font.indexOf(',') + 1), 'base64');

/** One of the font's tables. The directory at the start of the file gives its place, its packed length and its length. */
function table(name: string): Buffer {
  const entry = file.indexOf(name, 44, 'latin1');
  const [start, packed, length] = [4, 8, 12].map((at) => file.readUInt32BE(entry + at));
  const content = file.subarray(start, (start ?? 0) + (packed ?? 0));
  return packed === length ? content : inflateSync(content);
}

const [characters, places, outlines] = [table('cmap'), table('loca'), table('glyf')];

/** The kind of character list that also covers characters beyond U+FFFF, which are nearly all emoji. */
const FULL_UNICODE = 0x3_000a;

/** The number of each character's glyph. The font lists them in ranges, within which both are consecutive. */
function readGlyphs(): Map<string, number> {
  const lists = Array.from({ length: characters.readUInt16BE(2) }, (_, index) => 4 + 8 * index);
  const full = lists.find((at) => characters.readUInt32BE(at) === FULL_UNICODE) ?? 0;
  const start = characters.readUInt32BE(full + 4);
  const found = new Map<string, number>();
  for (let range = 0; range < characters.readUInt32BE(start + 12); range++) {
    const at = start + 16 + 12 * range;
    const first = characters.readUInt32BE(at);
    for (let code = first; code <= characters.readUInt32BE(at + 4); code++)
      found.set(String.fromCodePoint(code), characters.readUInt32BE(at + 8) + code - first);
  }
  return found;
}

const glyphs = readGlyphs();

/** The font also has digits, for the keys of a phone, and these signs. A PDF writes them all as text. */
const textSigns = '©™♀♂↔↖↗↘↙';

export const isEmoji = (character: string): boolean =>
  character > '~' && !textSigns.includes(character) && glyphs.has(character);

interface Point {
  x: number;
  y: number;
  /** Whether the outline passes through the point. Otherwise the point only bends the curve between its neighbours. */
  isOnLine: boolean;
}

/** The closed lines of a glyph. */
function contoursOf(glyph: number): Point[][] {
  const start = places.readUInt32BE(4 * glyph);
  const count = outlines.readInt16BE(start);
  return count < 0 ? composedContours(start + 10) : ownContours(start + 10, count);
}

/** Some emoji are composed of other glyphs, each of which is moved to its place. */
function composedContours(at: number): Point[][] {
  const flags = outlines.readUInt16BE(at);
  const [hasLongOffsets, hasMore] = [(flags & 0x01) !== 0, (flags & 0x20) !== 0];
  const size = hasLongOffsets ? 2 : 1;
  const [right, up] = [at + 4, at + 4 + size].map((place) => outlines.readIntBE(place, size));
  const moved = contoursOf(outlines.readUInt16BE(at + 2)).map((contour) =>
    contour.map((point) => ({ ...point, x: point.x + (right ?? 0), y: point.y + (up ?? 0) })),
  );
  return hasMore ? [...moved, ...composedContours(at + 4 + 2 * size)] : moved;
}

function ownContours(start: number, count: number): Point[][] {
  const ends = Array.from({ length: count }, (_, index) => outlines.readUInt16BE(start + 2 * index) + 1);
  // The instructions for small screens come before the points.
  let at = start + 2 * count;
  at += 2 + outlines.readUInt16BE(at);

  const flags: number[] = [];
  while (flags.length < (ends.at(-1) ?? 0)) {
    const flag = outlines.readUInt8(at++);
    const repeats = flag & 0x08 ? outlines.readUInt8(at++) : 0;
    for (let time = 0; time <= repeats; time++) flags.push(flag);
  }

  /** Each coordinate is stored as the step from the last one: in one byte and a sign, in two bytes, or not at all. */
  function coordinates(isShort: number, isPositiveOrSame: number): number[] {
    let value = 0;
    return flags.map((flag) => {
      if (flag & isShort) value += outlines.readUInt8(at++) * (flag & isPositiveOrSame ? 1 : -1);
      else if (!(flag & isPositiveOrSame)) {
        value += outlines.readInt16BE(at);
        at += 2;
      }
      return value;
    });
  }
  const [xs, ys] = [coordinates(0x02, 0x10), coordinates(0x04, 0x20)];
  const points = flags.map((flag, index) => ({
    x: xs[index] ?? 0,
    y: ys[index] ?? 0,
    isOnLine: (flag & 0x01) !== 0,
  }));
  return ends.map((end, index) => points.slice(ends[index - 1] ?? 0, end));
}

const between = (a: Point, b: Point, share: number): Point => ({
  x: a.x + share * (b.x - a.x),
  y: a.y + share * (b.y - a.y),
  isOnLine: true,
});

/** Between two points that bend the curve, the outline passes through the middle. */
const withMiddles = (contour: Point[]): Point[] =>
  contour.flatMap((point, index) => {
    const before = contour.at(index - 1) ?? point;
    return point.isOnLine || before.isOnLine ? [point] : [between(before, point, 0.5), point];
  });

/** The font bends a curve with one point, and a PDF with two. */
function pathOf(contour: Point[]): string {
  const points = withMiddles(contour);
  const first = points.findIndex(({ isOnLine }) => isOnLine);
  const closed = [...points.slice(first), ...points.slice(0, first + 1)];
  const place = ({ x, y }: Point) => `${Math.round(x)} ${Math.round(y)}`;
  return closed
    .flatMap((point, index) => {
      const [before, after] = [closed[index - 1], closed[index + 1]];
      if (!before) return `${place(point)} m`;
      if (point.isOnLine) return before.isOnLine ? `${place(point)} l` : [];
      const bends = [between(before, point, 2 / 3), between(after ?? point, point, 2 / 3)];
      return `${[...bends, after ?? point].map(place).join(' ')} c`;
    })
    .join('\n');
}

/** The width of every emoji, in the font's units. */
export const emojiWidth = 2600;

/** The drawing commands that fill an emoji's outline. */
export const drawEmoji = (character: string): string =>
  [...contoursOf(glyphs.get(character) ?? 0).map(pathOf), 'f'].join('\n');
