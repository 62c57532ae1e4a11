// Repacks the kind of PNG file that a browser's canvas exports for a PDF: 8 bits for each channel, and no interlacing.
import { Turns } from '@/utils/turns';
import { promisify } from 'node:util';
import { deflate, inflate, type ZlibOptions } from 'node:zlib';
import { readPicture } from './pictures';

/** A picture as PDF files hold it. */
export interface PackedPicture {
  width: number;
  height: number;
  /** Three bytes for each pixel, which are red, green and blue, packed with zlib. */
  colours: Buffer;
  /** One byte for each pixel, from 0 for transparent to 255 for opaque, packed with zlib. */
  alpha: Buffer;
}

/** A small file can unpack into a huge picture, so its size is checked first. The screens of large tablets have this many. */
const mostPixels = 8_000_000;

/** How many bytes are decoded before the service answers others. */
const atOnce = 1_000_000;

/** A large picture needs 100 MB while it is being repacked. */
const turns = new Turns(1);

/** The colour types that are understood, which are RGB and RGB with alpha. */
const channelsOfColourType = new Map([
  [2, 3],
  [6, 4],
]);

/**
 * Returns undefined for a file that is damaged, too large, or of another kind. Packing runs in threads of its own, and
 * others are answered in between the rest.
 */
export const repackPng = (bytes: Buffer): Promise<PackedPicture | undefined> =>
  turns.take(() => repack(bytes));

async function repack(bytes: Buffer): Promise<PackedPicture | undefined> {
  const picture = readPicture(bytes);
  const [depth, colourType = 0, , , interlacing] = bytes.subarray(24, 29);
  const channels = channelsOfColourType.get(colourType);
  if (picture?.format !== 'png' || !channels || depth !== 8 || interlacing !== 0) return undefined;
  const { width, height } = picture;
  const count = width * height;
  if (count === 0 || count > mostPixels) return undefined;

  const rows = await unpack(imageData(bytes), height * (1 + width * channels));
  if (!rows) return undefined;
  const [colours, alpha] = [new Uint8Array(3 * count), new Uint8Array(count).fill(255)];
  let above = new Uint8Array(width * channels);
  for (let y = 0, decoded = 0; y < height; y++, decoded += above.length) {
    if (decoded > atOnce) {
      await new Promise(setImmediate);
      decoded = 0;
    }
    const row = unfilter(
      rows.subarray(y * (1 + above.length), (y + 1) * (1 + above.length)),
      above,
      channels,
    );
    if (!row) return undefined;
    for (let x = 0, pixel = y * width; x < width; x++, pixel++) {
      for (let part = 0; part < 3; part++) colours[3 * pixel + part] = row[channels * x + part] ?? 0;
      if (channels === 4) alpha[pixel] = row[4 * x + 3] ?? 0;
    }
    above = row;
  }
  return { width, height, colours: await pack(colours), alpha: await pack(alpha) };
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

const pack = promisify<Uint8Array, Buffer>(deflate);

/** Returns undefined unless the data has this length. */
const unpack = (packed: Buffer, length: number): Promise<Buffer | undefined> =>
  promisify<Buffer, ZlibOptions, Buffer>(inflate)(packed, { maxOutputLength: length }).then(
    (unpacked) => (unpacked.length === length ? unpacked : undefined),
    () => undefined,
  );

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

/** A row begins with the number of its filter. Returns undefined if there is no such filter. */
function unfilter(
  filtered: Buffer,
  above: Uint8Array,
  channels: number,
): Uint8Array<ArrayBuffer> | undefined {
  const predict = predictors[filtered.readUInt8()];
  if (!predict) return undefined;
  const row = new Uint8Array(above.length);
  for (let at = 0; at < row.length; at++) {
    const predicted = predict(row[at - channels] ?? 0, above[at] ?? 0, above[at - channels] ?? 0);
    row[at] = (filtered[at + 1] ?? 0) + predicted;
  }
  return row;
}
