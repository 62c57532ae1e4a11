// Decodes the kind of PNG file that a browser's canvas exports: 8 bits for each channel, and no interlacing.
import { inflateSync } from 'node:zlib';
import { readPicture } from './pictures';

export interface Pixels {
  width: number;
  height: number;
  /** Three bytes for each pixel: red, green and blue. */
  colours: Uint8Array;
  /** One byte for each pixel, from 0 for transparent to 255 for opaque. */
  alpha: Uint8Array;
}

/** A small file can unpack into a huge picture, so its size is checked first. A large tablet stays below this. */
const mostPixels = 8_000_000;

/** The colour types that are understood, which are RGB and RGB with alpha. */
const channelsOfColourType = new Map([
  [2, 3],
  [6, 4],
]);

/** Returns undefined for a file that is damaged, too large, or of another kind. */
export function decodePng(bytes: Buffer): Pixels | undefined {
  const picture = readPicture(bytes);
  const [depth, colourType = 0, , , interlacing] = bytes.subarray(24, 29);
  const channels = channelsOfColourType.get(colourType);
  if (picture?.format !== 'png' || !channels || depth !== 8 || interlacing !== 0) return undefined;
  const { width, height } = picture;
  const count = width * height;
  if (count === 0 || count > mostPixels) return undefined;

  const rows = inflateExactly(imageData(bytes), height * (1 + width * channels));
  const samples = rows && unfilter(rows, width * channels, channels);
  if (!samples) return undefined;

  const [colours, alpha] = [new Uint8Array(3 * count), new Uint8Array(count).fill(255)];
  for (let pixel = 0; pixel < count; pixel++) {
    for (let part = 0; part < 3; part++) colours[3 * pixel + part] = samples[channels * pixel + part] ?? 0;
    if (channels === 4) alpha[pixel] = samples[4 * pixel + 3] ?? 0;
  }
  return { width, height, colours, alpha };
}

/** Joins the file's IDAT chunks. A chunk consists of its length, its type, its data and a checksum. */
function imageData(bytes: Buffer): Buffer {
  const parts: Buffer[] = [];
  for (let at = 8; at + 12 <= bytes.length; at += 12 + bytes.readUInt32BE(at)) {
    if (bytes.toString('latin1', at + 4, at + 8) === 'IDAT')
      parts.push(bytes.subarray(at + 8, at + 8 + bytes.readUInt32BE(at)));
  }
  return Buffer.concat(parts);
}

function inflateExactly(packed: Buffer, length: number): Buffer | undefined {
  try {
    const unpacked = inflateSync(packed, { maxOutputLength: length });
    return unpacked.length === length ? unpacked : undefined;
  } catch {
    return undefined;
  }
}

function paeth(left: number, above: number, corner: number): number {
  const toLeft = Math.abs(above - corner);
  const toAbove = Math.abs(left - corner);
  const toCorner = Math.abs(left + above - 2 * corner);
  if (toLeft <= toAbove && toLeft <= toCorner) return left;
  return toAbove <= toCorner ? above : corner;
}

/** The five row filters. Each predicts a byte from its neighbours, and the file stores only the difference. */
const predictors: (typeof paeth)[] = [
  () => 0,
  (left) => left,
  (_, above) => above,
  (left, above) => (left + above) >> 1,
  paeth,
];

/** Every row begins with the number of its filter. */
function unfilter(rows: Buffer, rowLength: number, channels: number): Uint8Array | undefined {
  const height = rows.length / (rowLength + 1);
  const samples = new Uint8Array(height * rowLength);
  let above = new Uint8Array(rowLength);
  for (let y = 0; y < height; y++) {
    const start = y * (rowLength + 1);
    const predict = predictors[rows.readUInt8(start)];
    if (!predict) return undefined;
    const row = samples.subarray(y * rowLength, (y + 1) * rowLength);
    for (let at = 0; at < rowLength; at++) {
      const predicted = predict(row[at - channels] ?? 0, above[at] ?? 0, above[at - channels] ?? 0);
      row[at] = (rows[start + 1 + at] ?? 0) + predicted;
    }
    above = row;
  }
  return samples;
}
