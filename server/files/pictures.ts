// Reads an uploaded picture and the size in its header. Like a real recognition service, it ignores EXIF rotation.
import { refuse, type Call } from '../call';

export interface SentPicture {
  bytes: Buffer;
  format: 'png' | 'jpeg';
  width: number;
  height: number;
}

export const readPicture = (bytes: Buffer): SentPicture | undefined => png(bytes) ?? jpeg(bytes);

const longestSide = 20_000;

export function sentPicture(call: Call): SentPicture {
  const bytes = Buffer.from(call.file('file') ?? refuse('请选择图片', 400));
  const picture = readPicture(bytes) ?? refuse('只能识别JPG或PNG图片', 415);
  const sides = [picture.width, picture.height];
  return sides.every((side) => side > 0 && side <= longestSide) ? picture : refuse('图片无法识别', 415);
}

function png(bytes: Buffer): SentPicture | undefined {
  if (bytes.length < 24 || bytes.toString('latin1', 1, 4) !== 'PNG') return undefined;
  return { bytes, format: 'png', width: bytes.readUInt32BE(16), height: bytes.readUInt32BE(20) };
}

/** The parts of a PNG file that its pixels need: the size, the palette, transparent colours, the pixels and the end. */
const pixelParts = ['IHDR', 'PLTE', 'tRNS', 'IDAT', 'IEND'];

/** Leaves out a PNG file's colour profile, texts and other extras, because a small one can unpack to any size. */
export function withoutExtras(png: Buffer): Buffer {
  const signature = 8;
  const kept = [png.subarray(0, signature)];
  for (let at = signature, next = at; at + 12 <= png.length; at = next) {
    next = at + 12 + png.readUInt32BE(at);
    if (pixelParts.includes(png.toString('latin1', at + 4, at + 8))) kept.push(png.subarray(at, next));
  }
  return Buffer.concat(kept);
}

/** The JPEG markers that start a baseline, an extended or a progressive frame. */
const starts = [0xffc0, 0xffc1, 0xffc2];

function jpeg(bytes: Buffer): SentPicture | undefined {
  for (let at = 2; at + 9 <= bytes.length && bytes[at] === 0xff; at += 2 + bytes.readUInt16BE(at + 2)) {
    if (starts.includes(bytes.readUInt16BE(at)))
      return { bytes, format: 'jpeg', width: bytes.readUInt16BE(at + 7), height: bytes.readUInt16BE(at + 5) };
  }
  return undefined;
}
